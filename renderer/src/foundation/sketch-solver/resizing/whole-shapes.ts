import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import {
  ORIGIN_POINT_ID,
  type Sketch,
  type SketchDimension,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

import { difference, type Equation } from "../problem/equations.ts";
import { PointGroups } from "../problem/point-groups.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPoint, Unknown } from "../problem/unknowns.ts";

import { spannedGroups } from "./spanned-groups.ts";

/** Curves that are joined at points, or a point alone. */
export interface WholeShape {
  readonly points: readonly SolverPoint[];
  /** Of its circles. */
  readonly radii: readonly Unknown[];
  /** With these it can only move: it neither turns nor changes its form. */
  readonly equations: readonly Equation[];
  /** It gets a size of its own. */
  readonly isResized: boolean;
  /** Others are turned about it, or mirrored at it. */
  readonly isPivot: boolean;
}

const isHelper = (entity: SketchEntity): boolean => entity.kind !== "point" && entity.construction === true;

/** The shapes of a sketch that is to get these sizes. */
export function wholeShapes(
  sketch: Sketch,
  geometry: SolverGeometry,
  resized: readonly SketchDimension[],
): readonly WholeShape[] {
  const { unknowns } = geometry;
  const keep = (from: Unknown, to: Unknown): Equation =>
    difference(from, to, unknowns.addConstant(unknowns.valueOf(to) - unknowns.valueOf(from)));

  const groups = new PointGroups();
  groups.join([ORIGIN_POINT_ID]);
  for (const { id, kind } of sketch.entities) if (kind === "point") groups.join([id]);
  for (const { kind, refs } of sketch.constraints) if (kind === "coincident") groups.join(refs);
  const drawn = new Set([ORIGIN_POINT_ID]);
  const isDrawn = (id: string): boolean => [...groups.of(id)].some((member) => drawn.has(member));
  const kept = sketch.entities
    .toSorted((a, b) => Number(isHelper(a)) - Number(isHelper(b)))
    .map((entity) => {
      const [first = entity.id, ...others] = entityPointIds(entity);
      const equations: Equation[] = [];
      for (const id of others) {
        const way = geometry.lineBetween(first, id);
        // A construction line between two shapes measures them, as those of patterns do.
        if (!way || groups.of(first).has(id) || (isHelper(entity) && isDrawn(first) && isDrawn(id))) continue;
        equations.push(keep(way.a.x, way.b.x), keep(way.a.y, way.b.y));
        groups.join([first, id]);
      }
      if (!isHelper(entity)) for (const id of [first, ...others]) drawn.add(id);
      const radius = entity.kind === "circle" ? geometry.circle(entity.id)?.radius : undefined;
      if (radius !== undefined) equations.push(keep(unknowns.addConstant(0), radius));
      return { first, equations, radii: radius === undefined ? [] : [radius] };
    });

  joinCorners(sketch, groups);

  const pivots = new Set(
    sketch.constraints
      .filter(({ kind }) => kind === "rotate" || kind === "symmetric")
      .flatMap(({ refs: [, , pivot = ""] }) => geometry.point(pivot) ?? geometry.line(pivot)?.a ?? []),
  );
  const spanned = spannedGroups(sketch, groups, resized);
  const shapes = new Map<ReadonlySet<string>, { equations: Equation[]; radii: Unknown[] }>();
  for (const { first, equations, radii } of kept) {
    const group = groups.of(first);
    const shape = shapes.get(group) ?? { equations: [], radii: [] };
    shape.equations.push(...equations);
    shape.radii.push(...radii);
    shapes.set(group, shape);
  }
  return [...shapes].map(([group, { equations, radii }]) => {
    const points = [...group].flatMap((id) => geometry.point(id) ?? []);
    const isPivot = points.some((point) => pivots.has(point));
    return { equations, radii, points, isResized: spanned.has(group), isPivot };
  });
}

/** The corner that a fillet cuts off stays where the lines of a shape would meet, so it belongs to that. */
function joinCorners({ entities, constraints }: Sketch, groups: PointGroups): void {
  const ends = new Map(entities.map((entity) => [entity.id, entityPointIds(entity)]));
  const curvesAt = new Map<string, string[]>();
  for (const { kind, refs } of constraints) {
    const [point = "", curve = ""] = refs;
    if (kind === "pointOnObject") curvesAt.set(point, [...(curvesAt.get(point) ?? []), curve]);
  }
  for (const [point, curves] of curvesAt) {
    const shapes = new Set(curves.flatMap((curve) => ends.get(curve)?.slice(0, 1) ?? []).map((end) => groups.of(end)));
    const [end] = curves.flatMap((curve) => ends.get(curve) ?? []);
    if (curves.length > 1 && shapes.size === 1 && end !== undefined) groups.join([point, end]);
  }
}
