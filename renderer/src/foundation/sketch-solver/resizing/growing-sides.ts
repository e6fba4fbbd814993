import { addToList, groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { LineEntity, Sketch, SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverLine, SolverPoint, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { ResizeAttempts } from "./resize-attempts.ts";
import { spokesOf, type RoundHead } from "./round-heads.ts";
import { standsAlone } from "./shape-order.ts";
import type { WholeShape } from "./whole-shapes.ts";

export const AXES = ["x", "y"] as const;

/**
 * The coordinates of outlines side by side: as many of the first ones as can be are to stay. They run from the corner
 * where the outline was begun, so that it grows away from there. Where others lie in it or around it they run from the
 * left and from below, since all of these have to grow the same way. One that was drawn about an axis stays whole or
 * grows both ways. The ends of rounded and bevelled corners come later, since another size of these moves them, and the
 * centres of curved sides last. Slanting outlines would lose their angles.
 */
export function growingSides(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  all: readonly WholeShape[],
  { start, staying, asItIs }: Pick<ResizeAttempts, "start" | "staying" | "asItIs">,
  heads: readonly RoundHead[],
): readonly SolverPrimitives[] {
  const { atCorners, slanting } = curvesOf(sketch, geometry, start);
  const [cornerEnds, slantingEnds] = [pointsOf(atCorners, geometry), pointsOf(slanting, geometry)];
  const bareCenters = bareCentersOf(sketch, geometry);
  const centers = new Map(heads.map((head) => [head.center, head]));
  const edges = new Map(heads.flatMap((head) => head.edges.map((edge) => [edge.point, edge])));
  /** Where heads meet a handle they slide along its sides, so that it keeps its width. Bites go along with their plate. */
  const rankAtHeads = (point: SolverPoint, axis: "x" | "y"): number => {
    const head = centers.get(point);
    if (head) return head.acrossSide ? 2 : 0;
    if (edges.get(point)?.across.includes(axis)) return 1;
    return edges.has(point) || cornerEnds.has(point) ? 3 : 0;
  };
  const asDrawn = sketch.entities.flatMap(({ id }) => geometry.point(id) ?? []);
  return shapes.flatMap((shape) => {
    const { points } = shape;
    if (points.some((point) => slantingEnds.has(point))) return [];
    const begin = standsAlone(shape, all, start) ? asDrawn.find((point) => points.includes(point)) : undefined;
    const growsBack = (axis: "x" | "y"): boolean =>
      begin !== undefined && points.every((point) => start(point[axis]) - start(begin[axis]) < SAME_VALUE);
    const sidesOf = (some: readonly SolverPoint[], axis: "x" | "y"): readonly SolverPrimitives[] => {
      if (isCentered(points, axis, start)) return [staying(some.map((point) => point[axis]))];
      const sides = groupBy(some, (point) => Math.round(start(point[axis]) / SAME_VALUE));
      const ordered = [...sides].toSorted(([a], [b]) => (growsBack(axis) ? b - a : a - b));
      return ordered.map(([, side]) => staying(side.map((point) => point[axis])));
    };
    const own = heads.filter(({ center }) => points.includes(center));
    if (own.length > 0) {
      const ranked = (axes: readonly ("x" | "y")[], ranks: readonly number[]) =>
        ranks.flatMap((rank) =>
          axes.flatMap((axis) => {
            const some = points.filter((point) => rankAtHeads(point, axis) === rank);
            return sidesOf(some, axis);
          }),
        );
      // A bite moves along its side without changing its form, but doesn't take the side along.
      const bites = own.filter(({ acrossSide }) => acrossSide !== undefined);
      const across = AXES.filter((axis) => bites.some(({ acrossSide }) => acrossSide === axis));
      const along = AXES.filter((axis) => !across.includes(axis));
      const forms = bites.map((bite) => ({
        equations: spokesOf(bite).flatMap((spoke) => asItIs(spoke).equations ?? []),
      }));
      return [...ranked(across, [0, 1]), ...forms, ...ranked(along, [0, 1]), ...ranked(AXES, [2, 3])];
    }
    const corners = points.filter((point) => !cornerEnds.has(point));
    const ends = points.filter((point) => cornerEnds.has(point) && !bareCenters.has(point));
    const bare = points.filter((point) => bareCenters.has(point));
    // Where a centre stayed behind, its arc could become the rest of the circle.
    const spokes = bare.flatMap((center) => bareCenters.get(center) ?? []);
    // An arc from corner to corner is a whole side, and goes along before another side gives way.
    const isOutermost = (corner: SolverPoint): boolean =>
      AXES.every((axis) => {
        const places = [...corners, ...ends].map((point) => start(point[axis]));
        return [Math.min(...places), Math.max(...places)].some(
          (end) => Math.abs(end - start(corner[axis])) < SAME_VALUE,
        );
      });
    return [
      ...spokes.filter((spoke) => isOutermost(spoke.b)).map(asItIs),
      ...AXES.flatMap((axis) => {
        const inOrder = isCentered(points, axis, start) ? [[...corners, ...ends], corners] : [corners, ends];
        return inOrder.flatMap((some) => sidesOf(some, axis));
      }),
      ...spokes.map(asItIs),
      ...AXES.flatMap((axis) => (isCentered(points, axis, start) ? [] : sidesOf(bare, axis))),
    ];
  });
}

export function isCentered(
  points: readonly SolverPoint[],
  axis: "x" | "y",
  start: (unknown: Unknown) => number,
): boolean {
  const places = points.map((point) => start(point[axis]));
  return Math.abs(Math.min(...places) + Math.max(...places)) < SAME_VALUE;
}

/**
 * The centres of arcs that no other curve has, with the way to where the arc starts: nobody looks for that of a side that
 * is only curved.
 */
export function bareCentersOf(sketch: Sketch, geometry: SolverGeometry): ReadonlyMap<SolverPoint, SolverLine> {
  const { curvesAt } = sketchIndex(sketch);
  return new Map(
    sketch.entities.flatMap((entity) => {
      if (entity.kind !== "arc" || curvesAt(entity.center).length > 1) return [];
      const spoke = geometry.lineBetween(entity.center, entity.start);
      return spoke ? [[spoke.a, spoke] as const] : [];
    }),
  );
}

/** The drawn level and upright lines of these shapes, which may have no constraint that says so: offset ones have none. */
export function levelLines(
  sketch: Sketch,
  geometry: SolverGeometry,
  shapes: readonly WholeShape[],
  start: (unknown: Unknown) => number,
): readonly (readonly [Unknown, Unknown])[] {
  const slanting = slantingPoints(sketch, geometry, start);
  const upright = shapes.filter((shape) => !shape.points.some((point) => slanting.has(point)));
  const points = new Set(upright.flatMap((shape) => shape.points));
  return sketch.entities.flatMap((entity) => {
    const line = entity.kind === "line" && !entity.construction ? geometry.line(entity.id) : undefined;
    if (!line || !points.has(line.a)) return [];
    const pairs = [[line.a.x, line.b.x] as const, [line.a.y, line.b.y] as const];
    return pairs.filter(([a, b]) => Math.abs(start(a) - start(b)) < SAME_VALUE);
  });
}

/** The ends of drawn curves that are neither level nor upright, and round or bevel no corner. */
export const slantingPoints = (
  sketch: Sketch,
  geometry: SolverGeometry,
  start: (unknown: Unknown) => number,
): ReadonlySet<SolverPoint> => pointsOf(curvesOf(sketch, geometry, start).slanting, geometry);

const pointsOf = (some: readonly SketchEntity[], geometry: SolverGeometry): ReadonlySet<SolverPoint> =>
  new Set(some.flatMap(entityPointIds).flatMap((id) => geometry.point(id) ?? []));

/** The drawn curves that are neither level nor upright, those that round or bevel a corner apart from the others. */
function curvesOf({ entities }: Sketch, geometry: SolverGeometry, start: (unknown: Unknown) => number) {
  const atCorners: SketchEntity[] = [];
  const slanting: SketchEntity[] = [];
  const helpers = new Map<string, string[]>();
  for (const entity of entities) {
    if (entity.kind !== "line" || !entity.construction) continue;
    addToList(helpers, entity.a, entity.b);
    addToList(helpers, entity.b, entity.a);
  }
  const cutsCorner = ({ a, b }: LineEntity): boolean =>
    helpers.get(a)?.some((corner) => helpers.get(b)?.includes(corner)) ?? false;
  for (const entity of entities) {
    if (entity.kind === "point" || entity.kind === "circle" || entity.kind === "spline" || entity.construction)
      continue;
    const line = geometry.line(entity.id);
    if (line && (["x", "y"] as const).some((axis) => Math.abs(start(line.a[axis]) - start(line.b[axis])) < SAME_VALUE))
      continue;
    const isAtCorner = entity.kind === "arc" || (entity.kind === "line" && cutsCorner(entity));
    (isAtCorner ? atCorners : slanting).push(entity);
  }
  return { atCorners, slanting };
}
