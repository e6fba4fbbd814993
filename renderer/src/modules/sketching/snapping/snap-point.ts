import { add2, cross2, dist2, length2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { closestPointOnCurve } from "#foundation/geometry/curves/closest-point.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { intersectCurves } from "#foundation/geometry/curves/intersect-curves.ts";
import { ORIGIN_POINT_ID, type CurveEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import type { SnapSwitches } from "#foundation/viewing/preferences/snap-switches.ts";

import { anchorGuide, nearAxis } from "./anchor-guides.ts";
import type { BodySnapSet } from "./body-targets.ts";
import { nearestWithin } from "./nearest.ts";
import type { SketchSnap, SnapAnchor, SnapHint } from "./sketch-snap.ts";
import { curvesNear, nearestCurve, ORIGIN, pointTargets, type PointTarget } from "./sketch-targets.ts";
import {
  GUIDE_DEAD_ZONE_PX,
  SKETCH_ALIGN_SNAP_PX,
  SKETCH_CURVE_SNAP_PX,
  SKETCH_MIDPOINT_SNAP_PX,
  SKETCH_POINT_SNAP_PX,
} from "./tolerances.ts";

export interface SnapOptions {
  /** At the pointer. */
  readonly mmPerPx: number;
  readonly from?: SnapAnchor | undefined;
  /** In millimetres. */
  readonly gridStep?: number | null;
  /** What isn't named is on. */
  readonly snaps?: Partial<SnapSwitches>;
  readonly body?: BodySnapSet | null;
  /** Points that are no targets. */
  readonly exclude?: ReadonlySet<string>;
}

interface Search extends SnapOptions {
  readonly sketch: Sketch;
  readonly cursor: Vec2;
  readonly isOn: (name: keyof SnapSwitches) => boolean;
  readonly isTarget: (point: PointTarget) => boolean;
}

/** In millimetres. */
const ON_WAY = 1e-6;

/** A position on something, without guides. */
type Caught = Omit<SketchSnap, "guides">;

/** Pulls the pointer onto the first that is near: a point, a midpoint, a body's point, guides, a curve, the grid. */
export function snapSketchPoint(sketch: Sketch, cursor: Vec2, options: SnapOptions): SketchSnap {
  const { snaps, exclude, from } = options;
  const search: Search = {
    ...options,
    sketch,
    cursor,
    isOn: (name) => snaps?.[name] !== false,
    isTarget: ({ id }) => id !== from?.pointId && !exclude?.has(id),
  };
  const point = atPoint(search) ?? atMidpoint(search) ?? atBodyPoint(search);
  if (point) return withAxis(search, point);
  const guided = search.isOn("guidelines") && alongGuides(search);
  if (guided) return withTargetThere(search, guided);
  const onEdge = onCurve(search) ?? onFarEdge(search);
  if (onEdge) return withAxis(search, onEdge);
  return withTargetThere(search, {
    pos: [toGrid(search, cursor[0]), toGrid(search, cursor[1])],
    hints: hasGrid(search) ? ["grid"] : [],
    guides: [],
  });
}

/**
 * Where guides or a wide grid lead onto a point that lay too far from the pointer, that point is meant. On a curve they
 * lead to a place that stays there: each end of a level line is a guide for all of that line.
 */
function withTargetThere(search: Search, snap: SketchSnap): SketchSnap {
  const there = { ...search, cursor: snap.pos, mmPerPx: search.mmPerPx / 100 };
  const point = atPoint(there);
  const curveId = point ? undefined : onCurve(there)?.curveId;
  return { ...snap, ...point, ...(curveId !== undefined && { curveId }) };
}

const hasGrid = ({ gridStep }: Search): boolean => (gridStep ?? 0) > 0;

/** Adding 0 turns −0 into 0. */
const toGrid = ({ gridStep }: Search, value: number): number =>
  gridStep && gridStep > 0 ? Math.round(value / gridStep) * gridStep + 0 : value;

function withAxis({ from, isOn }: Search, caught: Caught): SketchSnap {
  const axis = from && isOn("autoConstrain") ? nearAxis(from.pos, caught.pos) : undefined;
  return { ...caught, guides: [], ...(axis && { [axis]: true }) };
}

function atPoint({ sketch, cursor, mmPerPx, isOn, isTarget }: Search): Caught | undefined {
  if (!isOn("points")) return undefined;
  const candidates = [...pointTargets(sketch), ORIGIN].filter(isTarget);
  const point = nearestWithin(candidates, SKETCH_POINT_SNAP_PX * mmPerPx, ({ pos }) => dist2(pos, cursor));
  return point && { pos: point.pos, pointId: point.id, hints: [snapPointKind(sketch, point.id)] };
}

function snapPointKind(sketch: Sketch, pointId: string): SnapHint {
  if (pointId === ORIGIN_POINT_ID) return "origin";
  const curves = sketchIndex(sketch).curvesAt(pointId);
  return curves.some((curve) => "center" in curve && curve.center === pointId) ? "center" : "endpoint";
}

function atMidpoint({ sketch, cursor, mmPerPx, isOn, exclude }: Search): Caught | undefined {
  if (!isOn("midpoints")) return undefined;
  const radius = SKETCH_MIDPOINT_SNAP_PX * mmPerPx;
  for (const { entity, curve } of curvesNear(sketch, cursor, radius)) {
    if (entity.kind !== "line" || exclude?.has(entity.a) || exclude?.has(entity.b)) continue;
    const pos = curvePoint(curve, 0.5);
    if (dist2(pos, cursor) <= radius) return { pos, midpointOf: entity.id, hints: ["midpoint"] };
  }
  return undefined;
}

function atBodyPoint({ body, cursor, mmPerPx, isOn }: Search): Caught | undefined {
  if (!body || !isOn("bodyPoints")) return undefined;
  const radius = SKETCH_POINT_SNAP_PX * mmPerPx;
  const point = nearestWithin(body.pointsNear(cursor, radius), radius, ({ pos }) => dist2(pos, cursor));
  return point && { pos: point.pos, hints: [point.kind] };
}

/** Nothing when no guide holds either coordinate; one that none holds goes to a curve that is near, or else to the grid. */
function alongGuides(search: Search): SketchSnap | undefined {
  const { sketch, cursor, mmPerPx, from, isOn, isTarget } = search;
  const isAway = from && dist2(from.pos, cursor) > GUIDE_DEAD_ZONE_PX * mmPerPx;
  const guide = isAway ? anchorGuide(sketch, from, cursor) : undefined;
  const guided = { hints: guide ? [guide.hint] : [], ...(isOn("autoConstrain") && guide?.constraint) };
  const isOnAxis = guide?.hint === "horizontal" || guide?.hint === "vertical";
  const end = guide && from && whereCurveCrosses(search, guide.pos, sub2(guide.pos, from.pos));
  if (end) return { ...guided, pos: end, hints: [guide.hint, "on"], guides: isOnAxis ? [[from.pos, end]] : [] };
  if (guide && from && !isOnAxis) return { ...guided, pos: gridPointOnWay(search, from.pos, guide.pos), guides: [] };

  const candidates = [ORIGIN, ...pointTargets(sketch)].filter(isTarget);
  const alignedIn = (axis: 0 | 1): Vec2 | undefined =>
    nearestWithin(candidates, SKETCH_ALIGN_SNAP_PX * mmPerPx, ({ pos }) => Math.abs(pos[axis] - cursor[axis]))?.pos;
  const anchorIf = (hint: SnapHint): Vec2 | undefined => (guide?.hint === hint ? from?.pos : undefined);
  const plumbWith = anchorIf("vertical") ?? alignedIn(0);
  const levelWith = anchorIf("horizontal") ?? alignedIn(1);
  if (!plumbWith && !levelWith) return undefined;
  const pos: Vec2 = [plumbWith?.[0] ?? toGrid(search, cursor[0]), levelWith?.[1] ?? toGrid(search, cursor[1])];
  const onGuide = guide ? undefined : whereCurveMeetsGuides(search, plumbWith, levelWith);
  if (onGuide && !(plumbWith && levelWith && dist2(pos, cursor) < dist2(onGuide.pos, cursor))) return onGuide;
  const sources = guide?.hint === "vertical" ? [levelWith, plumbWith] : [plumbWith, levelWith];
  return {
    ...guided,
    ...(!guide && !(plumbWith && levelWith) && hasGrid(search) && { hints: ["grid"] }),
    pos,
    guides: sources.filter((source) => source !== undefined).map((source) => [source, pos]),
  };
}

/**
 * A slanting guide ends on the grid where it leads over it. An arrow's point or a gable would otherwise end a little beside
 * the place that it was drawn to, and the outline get askew.
 */
function gridPointOnWay(search: Search, from: Vec2, pos: Vec2): Vec2 {
  const place: Vec2 = [toGrid(search, pos[0]), toGrid(search, pos[1])];
  const way = sub2(place, from);
  const isOnWay = Math.abs(cross2(normalize2(sub2(pos, from)), way)) < ON_WAY && length2(way) > ON_WAY;
  return isOnWay ? place : pos;
}

/** Where a curve crosses what is plumb or level with other points, if the pointer is near. */
function whereCurveMeetsGuides(search: Search, plumbWith?: Vec2, levelWith?: Vec2): SketchSnap | undefined {
  const { cursor } = search;
  const plumb = plumbWith && whereCurveCrosses(search, [plumbWith[0], cursor[1]], [0, 1]);
  const level = levelWith && whereCurveCrosses(search, [cursor[0], levelWith[1]], [1, 0]);
  const ends = [
    ...(plumb ? [{ source: plumbWith, pos: plumb }] : []),
    ...(level ? [{ source: levelWith, pos: level }] : []),
  ];
  const end = nearestWithin(ends, Infinity, ({ pos }) => dist2(pos, cursor));
  return end && { pos: end.pos, hints: ["on"], guides: [[end.source, end.pos]] };
}

/** Where a curve crosses a guide beside the pointer: a line that is drawn to a circle is to end on it. */
function whereCurveCrosses(search: Search, place: Vec2, along: Vec2): Vec2 | undefined {
  const { mmPerPx, from } = search;
  const reach = scale2(normalize2(along), SKETCH_CURVE_SNAP_PX * mmPerPx);
  const guide = { kind: "line", a: sub2(place, reach), b: add2(place, reach) } as const;
  const crossings = curvesToHold(search, place).flatMap(({ curve }) => {
    const found = intersectCurves(guide, curve);
    // A line that meets the guide twice lies along it.
    return curve.kind === "line" && found.length > 1 ? [] : found.map(({ point }) => point);
  });
  const isAway = (point: Vec2): boolean => !from || dist2(from.pos, point) > GUIDE_DEAD_ZONE_PX * mmPerPx;
  return nearestWithin(crossings.filter(isAway), Infinity, (point) => dist2(point, place));
}

/** The solver can't hold a point on a spline or a letter. */
const curvesToHold = ({ sketch, mmPerPx, isOn }: Search, place: Vec2) =>
  isOn("curves")
    ? curvesNear(sketch, place, SKETCH_CURVE_SNAP_PX * mmPerPx).filter(
        ({ curve, entity }) => curve.kind !== "bezier" && !isDiagonal(sketch, entity),
      )
    : [];

/** It only holds the centre of a rectangle: a hole on it would have to turn with it when that gets wider. */
function isDiagonal(sketch: Sketch, entity: CurveEntity): boolean {
  const { constraints } = sketch;
  // Two sides end there, or lie there where the corner is rounded.
  const isCorner = (end: string): boolean =>
    sketchIndex(sketch).curvesAt(end).length + constraints.filter(({ refs }) => refs[0] === end).length > 2;
  return (
    entity.kind === "line" &&
    entity.construction === true &&
    constraints.some(({ kind, refs }) => kind === "midpoint" && refs[1] === entity.id) &&
    [entity.a, entity.b].every(isCorner)
  );
}

function onCurve(search: Search): Caught | undefined {
  const { cursor, mmPerPx } = search;
  const found = nearestCurve(curvesToHold(search, cursor), cursor, SKETCH_CURVE_SNAP_PX * mmPerPx);
  return found && { pos: found.point, curveId: found.piece.id, hints: ["on"] };
}

function onFarEdge({ body, cursor, mmPerPx, isOn }: Search): Caught | undefined {
  if (!body || !isOn("farEdges")) return undefined;
  const radius = SKETCH_CURVE_SNAP_PX * mmPerPx;
  const closest = body.farEdgesNear(cursor, radius).map((edge) => closestPointOnCurve(edge, cursor));
  const found = nearestWithin(closest, radius, ({ distance }) => distance);
  return found && { pos: found.point, hints: ["farEdge"] };
}
