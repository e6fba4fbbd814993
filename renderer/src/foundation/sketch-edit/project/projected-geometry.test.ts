/*
 * Follows projected curves through their life: added to a sketch, held still by the solver, moved
 * after their source, and at last unlinked. Most cases share one sketch, made once from an
 * unrelated circle and a five-curve outline. They name its entities by the ids that the composer
 * hands out, so a change to the outline or to the order in which points are added shifts ids such
 * as p11 and p16. The last case stands apart and fits raw edges to a plane.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { addCircle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH, type ProjectionSource, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";

import type { EdgePolyline } from "./edge-polyline.ts";
import { fittedCurvePoints, projectedCurvePointIds, type FittedCurve } from "./fit-edge.ts";
import { followProjectedSources } from "./follow-source.ts";
import {
  addProjectedGeometry,
  fitProjectedCurves,
  projectionOf,
  unlinkProjectedGeometry,
} from "./projected-geometry.ts";

const source: ProjectionSource = {
  kind: "face",
  ref: {
    bodyId: "body:a",
    key: "f",
    signature: { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
  },
};

const edge = (...points: readonly Vec3[]): EdgePolyline => ({ curve: "line", points });

/** The outline of a face: a line, an arc, and a wavy way back; and a round hole. */
const outline: readonly FittedCurve[] = [
  { kind: "line", a: [0, 0], b: [10, 0] },
  { kind: "arc", c: [10, 5], start: [10, 1e-7], end: [10, 10] },
  {
    kind: "spline",
    points: [
      [10, 10],
      [6, 8],
      [3, 9],
      [0, 0],
    ],
    closed: false,
  },
  { kind: "circle", c: [7, 5], r: 1 },
  {
    kind: "spline",
    points: [
      [2, 2],
      [4, 2],
      [3, 4],
      [2, 2],
    ],
    closed: true,
  },
];

/** What is there already where the outline begins, and is no part of it. */
const { sketch } = addCircle(EMPTY_SKETCH, [0, 0], 3);
/**
 * The circle comes first and takes p1 and c1, so the outline's own points start at p2. Should
 * nothing be added, the empty sketch stands in and the cases below fail.
 */
const projected = addProjectedGeometry(sketch, source, outline)?.sketch ?? EMPTY_SKETCH;

it("joins the curves of an outline with one another, but with nothing else", () => {
  expect(validateSketch(projected)).toBeUndefined();
  const [projection] = projected.projections ?? [];
  const curves = projected.entities.filter(
    (entity): entity is Exclude<SketchEntity, { kind: "point" }> => entity.kind !== "point",
  );
  // The first curve is the circle that was there before, hence the slice. No curve here carries an
  // edge key, so the record has no `edges` either.
  expect(projection).toEqual({ id: "j1", source, entities: curves.slice(1).map(({ id }) => id) });
  // The line starts at (0, 0), right on p1, yet gets a new point p2. The arc starts 1e-7 from the
  // line's end, within the 1e-6 that counts as one point, so both use p3; the spline then closes
  // the outline from p5 back to p2.
  expect(curves).toMatchObject([
    { center: "p1" },
    { a: "p2", b: "p3", construction: true },
    { start: "p3", end: "p5" },
    { points: ["p5", expect.anything(), expect.anything(), "p2"] },
    { radius: 1 },
    { points: ["p11", "p12", "p13", "p11"] },
  ]);
  expect(addProjectedGeometry(sketch, source, [])).toBeUndefined();
});

it("keeps its points in the order in which the fit gives them, by which they follow", () => {
  const entities = new Map(projected.entities.map((entity) => [entity.id, entity]));
  const [projection] = projected.projections ?? [];
  for (const [i, curve] of outline.entries()) {
    const entity = entities.get(projection?.entities[i] ?? "");
    const positions = (entity ? projectedCurvePointIds(entity) : []).map((id) => {
      const point = entities.get(id);
      return point?.kind === "point" ? [point.x, point.y] : [];
    });
    // Not exact, because a shared end keeps the place of the curve that came first: the arc's
    // start is stored at y = 0, not 1e-7.
    const near = fittedCurvePoints(curve).map((position) => position.map((value) => expect.closeTo(value, 5)));
    expect(positions).toEqual(near);
  }
});

it("can't be moved by the solver", async () => {
  const fixed = await sketchSolver.solve({ sketch: projected });
  const free = await sketchSolver.solve({ sketch });
  // Equal degrees of freedom show that the projected curves add none of their own.
  expect(fixed).toMatchObject({ status: "ok", dof: free.dof, sketch: projected });
});

it("follows its source, and only while it is projected", () => {
  const moved = projected.entities.map((entity): SketchEntity => {
    if (entity.kind === "point") return { ...entity, x: entity.x + 1 };
    return entity.kind === "circle" ? { ...entity, radius: 2 } : entity;
  });
  // The moved entities include p1 and c1 too, but these are not projected and must stay where they
  // were.
  const followed = followProjectedSources(projected, moved);
  expect(followed.entities.slice(0, 2)).toEqual(sketch.entities);
  expect(followed.entities.slice(2)).toEqual(moved.slice(2));
  // The clone has equal values in new objects, so only a comparison by value can answer the very
  // same sketch.
  expect(followProjectedSources(projected, structuredClone(projected.entities))).toBe(projected);
  const unlinked = unlinkProjectedGeometry(projected, ["j1"])?.sketch ?? EMPTY_SKETCH;
  expect(followProjectedSources(unlinked, moved)).toBe(unlinked);
});

it("is left to itself when its projection, a curve or a point of it is named", () => {
  // Ends are shared only within one call, so the same line projected again gets its own points p16
  // and p17, and the curve l2.
  const twice = addProjectedGeometry(projected, source, outline.slice(0, 1))?.sketch ?? EMPTY_SKETCH;
  for (const id of ["j2", "l2", "p16"]) {
    const edit = unlinkProjectedGeometry(twice, [id]);
    // Only the record j2 goes; the line and its points stay in the sketch.
    expect(edit?.sketch).toEqual({ ...twice, projections: projected.projections });
    expect(edit?.select).toEqual(["l2"]);
  }
  expect(unlinkProjectedGeometry(twice, ["p1", "c1"])).toBeUndefined();
  expect(projectionOf(twice, "p11")?.id).toBe("j1");
  expect(unlinkProjectedGeometry(projected, ["p2"])?.sketch).not.toHaveProperty("projections");
});

it("leaves out edges that are seen end-on", () => {
  const frame = principalPlaneFrame("XY", 0);
  // The first edge runs along z, straight through the plane, and shrinks to the point (1, 2). The
  // second only loses its z.
  const edges = [edge([1, 2, 3], [1, 2, 9]), edge([1, 2, 3], [4, 2, 3])];
  expect(fitProjectedCurves(edges, frame)).toEqual([{ kind: "line", a: [1, 2], b: [4, 2] }]);
});
