import { cross2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList, groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import { curveTangent } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { entityCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  pointOf,
  type ArcEntity,
  type CurveEntity,
  type LineEntity,
  type Sketch,
} from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { PointGroups } from "../problem/point-groups.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { WholeShape } from "./whole-shapes.ts";

/**
 * Drawn arcs about one centre that meet other curves at edges: the head of a handle, or a bite in a plate. They make half
 * a circle or more, or are one of several about it. A side that is only curved has no centre that anybody would look for.
 */
export interface RoundHead {
  readonly center: SolverPoint;
  readonly edges: readonly Edge[];
  /** The axis across the one side that a bite or a bulge is in: it belongs to that, where a head has a handle. */
  readonly acrossSide: "x" | "y" | undefined;
}

/** Where others meet a head, or would do without a rounded corner between them. */
interface Edge {
  readonly point: SolverPoint;
  readonly lines: readonly LineEntity[];
  /** The axes along which level and upright lines there are apart from others. */
  readonly across: readonly ("x" | "y")[];
}

const AXES = ["x", "y"] as const;

/** Those of these shapes. */
export function roundHeads(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly RoundHead[] {
  const points = new Set(shapes.flatMap((shape) => shape.points));
  const { curvesAt, entities } = sketchIndex(sketch);
  const [pointsOn, curvesThrough] = [new Map<string, string[]>(), new Map<string, CurveEntity[]>()];
  const joined = new PointGroups();
  for (const { kind, refs } of sketch.constraints) {
    const [point = "", id = ""] = refs;
    if (kind === "coincident") joined.join(refs);
    const curve = kind === "pointOnObject" ? entities.get(id) : undefined;
    if (!curve || curve.kind === "point") continue;
    addToList(pointsOn, id, point);
    addToList(curvesThrough, point, curve);
  }
  const directionOf = (entity: CurveEntity, point: string): Vec2 => {
    const [curve, place] = [entityCurve(entities, entity), pointOf(entities, point)];
    return curve && place ? curveTangent(curve, curveParameterOf(curve, place)) : [Number.NaN, Number.NaN];
  };
  const edgeAt = (arc: ArcEntity, id: string): readonly Edge[] => {
    const together = [...joined.of(id)];
    const ending = together.flatMap((end) => curvesAt(end).filter((curve) => entityEndpoints(curve)?.includes(end)));
    const others = [...ending, ...(curvesThrough.get(id) ?? [])].filter(
      (curve) => !curve.construction && !(curve.kind === "arc" && curve.center === arc.center),
    );
    const way = directionOf(arc, id);
    const isEdge = others.every((other) => Math.abs(cross2(way, directionOf(other, id))) > SAME_VALUE);
    if (others.length === 0 || !isEdge) return [];
    const lines = others.flatMap((other) => (other.kind === "line" ? [other] : []));
    const across = AXES.filter((_, axis) =>
      lines.some((line) => Math.abs(directionOf(line, id)[axis] ?? 1) < SAME_VALUE),
    );
    return together.flatMap((end) => geometry.point(end) ?? []).map((point) => ({ point, lines, across }));
  };
  /** In radians, as far as the corners that were rounded. */
  const sweepOf = (arc: ArcEntity): number => {
    const curve = entityCurve(entities, arc);
    if (curve?.kind !== "arc") return 0;
    const corners = (pointsOn.get(arc.id) ?? []).map((id) => curveParameterOf(curve, pointOf(entities, id) ?? curve.c));
    const ends = [0, 1, ...corners];
    return (Math.max(...ends) - Math.min(...ends)) * Math.abs(curve.sweep);
  };

  const arcs = sketch.entities.flatMap((entity) => (entity.kind === "arc" && !entity.construction ? [entity] : []));
  return [...groupBy(arcs, (arc) => arc.center)].flatMap(([id, own]) => {
    const center = geometry.point(id);
    const edges = own.flatMap((arc) =>
      [arc.start, arc.end, ...(pointsOn.get(arc.id) ?? [])].flatMap((end) => edgeAt(arc, end)),
    );
    const sweep = own.reduce((sum, arc) => sum + sweepOf(arc), 0);
    const about = curvesAt(id).filter((curve) => isRoundEntity(curve) && curve.center === id && !curve.construction);
    if (!center || !points.has(center) || edges.length === 0 || (sweep < Math.PI - SAME_VALUE && about.length === 1))
      return [];
    const isBetweenLines = new Set(edges.flatMap(({ lines }) => lines)).size > 1;
    const acrossSide = AXES.find((axis) => {
      const places = edges.map(({ point, across }) => (across.includes(axis) ? start(point[axis]) : Number.NaN));
      return isBetweenLines && Math.max(...places) - Math.min(...places) < SAME_VALUE;
    });
    return [{ center, edges, acrossSide }];
  });
}

/** From the centre to the edges with lines. */
export const spokesOf = ({ center, edges }: RoundHead): readonly SolverLine[] =>
  edges.flatMap(({ point, lines }) => (lines.length > 0 ? [{ a: center, b: point }] : []));
