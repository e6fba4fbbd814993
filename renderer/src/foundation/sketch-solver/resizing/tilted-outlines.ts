import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { standsAlone } from "./shape-order.ts";
import type { WholeShape } from "./whole-shapes.ts";

/**
 * The outlines whose sides all slant and are held at their angles, such as slanting rectangles, each with the point that is
 * to stay. Held at the left and below they would slide along their sides.
 */
export function tiltedOutlines(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  all: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): ReadonlyMap<WholeShape, SolverPoint> {
  const atAngles = new Set(
    sketch.constraints.flatMap(({ kind, refs }) => (kind === "perpendicular" || kind === "parallel" ? refs : [])),
  );
  const [held, free] = [new Set<SolverPoint>(), new Set<SolverPoint>()];
  for (const entity of sketch.entities) {
    const line = entity.kind === "line" && !entity.construction ? geometry.line(entity.id) : undefined;
    if (!line) continue;
    const { a, b } = line;
    const isSlanting = (["x", "y"] as const).every((axis) => Math.abs(start(a[axis]) - start(b[axis])) > SAME_VALUE);
    (isSlanting && atAngles.has(entity.id) ? held : free).add(a);
  }
  const isTilted = ({ points }: WholeShape): boolean =>
    points.some((point) => held.has(point)) && !points.some((point) => free.has(point));
  const outlines = all.filter(isTilted);
  const asDrawn = sketch.entities.flatMap(({ id }) => geometry.point(id) ?? []);
  return new Map(
    shapes.filter(isTilted).flatMap((shape) => {
      // It grows away from where it was begun, but the same way as others in it or around it.
      const staying = standsAlone(shape, outlines, start)
        ? asDrawn.find((point) => shape.points.includes(point))
        : shape.points.toSorted((a, b) => start(a.y) - start(b.y))[0];
      return staying ? [[shape, staying] as const] : [];
    }),
  );
}
