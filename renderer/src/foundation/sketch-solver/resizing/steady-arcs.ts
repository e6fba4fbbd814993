import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { halfway } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/**
 * Keeps the radii of arcs: who makes a plate higher doesn't mean the round bite in its edge. The small ones count most, as
 * a curved slot that gets another radius is to stay as wide as its ends are. Its sides follow from its middle.
 */
export function steadyArcs(
  { entities }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly SolverPrimitives[] {
  const points = new Set(shapes.flatMap((shape) => shape.points));
  const halves: SolverPrimitives[] = [];
  const radii = new Set<Unknown>();
  const sides = new Set<Unknown>();
  const arcs = entities.flatMap((entity) => (entity.kind === "arc" ? [entity] : []));
  const middles = new Set(arcs.flatMap(({ construction, center }) => (construction ? [center] : [])));
  for (const { id, construction, center, start: from, end } of arcs) {
    const [circle, chord] = [geometry.circle(id), geometry.lineBetween(from, end)];
    if (!circle || !chord || !points.has(circle.center)) continue;
    radii.add(circle.radius);
    if (!construction && middles.has(center)) sides.add(circle.radius);
    const { a, b } = chord;
    // Nothing is shorter than the radius of half a circle, so that alone would place its centre only roughly.
    const isHalf = (["x", "y"] as const).every(
      (axis) => Math.abs(start(a[axis]) + start(b[axis]) - 2 * start(circle.center[axis])) < SAME_VALUE,
    );
    if (isHalf) halves.push({ equations: [halfway(a.x, b.x, circle.center.x), halfway(a.y, b.y, circle.center.y)] });
  }
  const { unknowns } = geometry;
  return [
    ...halves,
    ...[...radii]
      .toSorted((a, b) => Number(sides.has(a)) - Number(sides.has(b)) || start(a) - start(b))
      .map((radius) => ({ equal: [[radius, unknowns.addConstant(start(radius))] as const] })),
  ];
}

/** Keeps the ends of a curved side between straight ones opposite each other: a plate gets shorter by as much at both. */
export function levelChords(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly SolverPrimitives[] {
  const { curvesAt } = sketchIndex(sketch);
  const points = new Set(shapes.flatMap((shape) => shape.points));
  return sketch.entities.flatMap((entity) => {
    if (entity.kind !== "arc" || entity.construction) return [];
    const isBetweenLines = [entity.start, entity.end].every((end) => curvesAt(end).some(({ kind }) => kind === "line"));
    const chord = isBetweenLines ? geometry.lineBetween(entity.start, entity.end) : undefined;
    if (!chord || !points.has(chord.a)) return [];
    const pairs = [[chord.a.x, chord.b.x] as const, [chord.a.y, chord.b.y] as const];
    return pairs
      .filter(([one, other]) => Math.abs(start(one) - start(other)) < SAME_VALUE)
      .map((pair) => ({ equal: [pair] }));
  });
}

/** The coordinates of the line or arc between two arcs' centres, about which a slot gets wider. */
export function centerLines(
  { entities }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
): readonly (readonly Unknown[])[] {
  const points = new Set(shapes.flatMap((shape) => shape.points));
  const centers = new Set(entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  return entities.flatMap((entity) => {
    if ((entity.kind !== "line" && entity.kind !== "arc") || !entity.construction) return [];
    if (!entityEndpoints(entity)?.every((end) => centers.has(end))) return [];
    const places = entityPointIds(entity).flatMap((id) => geometry.point(id) ?? []);
    return places.some((place) => points.has(place)) ? places.flatMap(({ x, y }) => [[x], [y]]) : [];
  });
}

/** The coordinates of holes about which an arc runs, as in the ends of a lever. */
export function holesInArcs(
  { entities }: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
): readonly (readonly Unknown[])[] {
  const points = new Set(shapes.flatMap((shape) => shape.points));
  const centers = new Set(entities.flatMap((entity) => (entity.kind === "arc" ? [entity.center] : [])));
  return entities.flatMap((entity) => {
    if (entity.kind !== "circle" || entity.construction || !centers.has(entity.center)) return [];
    const center = geometry.point(entity.center);
    return center && points.has(center) ? [[center.x], [center.y]] : [];
  });
}
