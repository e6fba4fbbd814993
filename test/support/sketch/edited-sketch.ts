import { expect } from "vitest";

import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";

import { sketchSolver } from "./sketch-solver.ts";
import { writtenSketch, type WrittenSketch } from "./written-sketch.ts";

/** Away from the origin and aslant: faults hide where things are upright. */
export const aslant = (point: Vec2): Vec2 => add2(rotate2(point, 0.37), [13.7, -8.3]);

export const aslantSketch = (written: WrittenSketch): Sketch =>
  writtenSketch({
    ...written,
    points: Object.fromEntries(Object.entries(written.points).map(([id, point]) => [id, aslant(point)])),
  });

/** Whether a drawn curve passes through the point. */
export const isDrawnAt = (sketch: Sketch, point: Vec2): boolean =>
  sketchCurves(sketch).some(({ curve }) => closestPointOnCurve(curve, point).distance < 1e-6);

async function solve(sketch: Sketch, freedom: number): Promise<Sketch> {
  const result = await sketchSolver.solve({ sketch });
  expect(result).toMatchObject({ status: "ok", dof: freedom });
  return result.sketch;
}

/**
 * Expects an edited sketch to be in place already, to be free in so many ways, and to take other values for each of its
 * dimensions. `check` sees every sketch that this gives.
 */
export async function expectToHold(sketch: Sketch, freedom: number, check?: (solved: Sketch) => void): Promise<void> {
  expect(validateSketch(sketch)).toBeUndefined();
  const solved = await solve(sketch, freedom);
  const [before, after] = [entityMap(sketch), entityMap(solved)];
  const moved = sketch.entities.map(({ id }) => dist2(pointOf(before, id) ?? [0, 0], pointOf(after, id) ?? [0, 0]));
  expect(Math.max(...moved)).toBeLessThan(1e-6);
  check?.(solved);
  const changes = sketch.dimensions.flatMap(({ id }) => [1.3, 0.7].map((factor) => withDimension(solved, id, factor)));
  for (const changed of await Promise.all(changes.map((change) => solve(change, freedom)))) check?.(changed);
}

const withDimension = (sketch: Sketch, id: string, factor: number): Sketch => ({
  ...sketch,
  dimensions: sketch.dimensions.map((dimension) =>
    dimension.id === id ? { ...dimension, value: dimension.value * factor } : dimension,
  ),
});
