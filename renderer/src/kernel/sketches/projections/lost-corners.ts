/*
 * Lengthens lines that end before a corner they were drawn to share, and puts back the rounding
 * that joined them. The corners come from the sketch entities, which still share their end points,
 * while the lines come from the given curves and are matched through their edge names. Both lines
 * of a corner are extended to their meeting and cut back to where the rounding touches. Other
 * curves pass through unchanged and in order, with the roundings after them.
 */
import { add2, cross2, dist2, dot2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { pointOf, type EntityMap, type SketchEntity, type SketchProjection } from "#foundation/model/sketch/sketch.ts";
import { extendedMeetings } from "#foundation/sketch-edit/extended-meetings.ts";
import type { ProjectedCurve } from "#foundation/sketch-edit/project/projected-geometry.ts";

import { endsAt, SAME_CORNER, sideOf } from "./outline-loops.ts";

/** Where two sides were drawn to meet, directly or with a rounding between them. */
interface Corner {
  readonly sides: readonly [string, string];
  readonly rounding?: SketchEntity;
}

/** A side that ends before its corner. */
interface Stub {
  readonly curve: Extract<ProjectedCurve, { kind: "line" }>;
  readonly from: Vec2;
  readonly end: Vec2;
}

/**
 * A gap that takes a whole corner of a case away leaves the sides beside it too short: a lid still runs on to where they
 * would meet, with the rounding that it was drawn with.
 */
export function withLostCorners(
  entities: EntityMap,
  projection: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly ProjectedCurve[] {
  const { edges = {} } = projection;
  const stubOf = (id: string): Stub | undefined => {
    const stubs = curves.flatMap((curve): readonly Stub[] => {
      if (curve.kind !== "line" || sideOf(curve.edge) !== sideOf(edges[id])) return [];
      const isLoose = (end: Vec2): boolean => curves.every((other) => other === curve || !endsAt(other, end));
      // With both ends joined nothing is short, and with both loose there is no fixed end to
      // extend from.
      if (isLoose(curve.a) === isLoose(curve.b)) return [];
      return [isLoose(curve.a) ? { curve, from: curve.b, end: curve.a } : { curve, from: curve.a, end: curve.b }];
    });
    // A side that a gap has split can leave two stubs, and nothing here tells which of them
    // belongs to the corner.
    return stubs.length === 1 ? stubs[0] : undefined;
  };
  const longer = new Map<ProjectedCurve, ProjectedCurve>();
  const roundings: ProjectedCurve[] = [];
  for (const { sides, rounding } of drawnCorners(entities, projection, curves)) {
    const [first, second] = sides.map(stubOf);
    const corner = first && second && cornerBetween(first, second, rounding ? radiusOf(entities, rounding) : 0);
    if (!corner) continue;
    // The line now runs from its joined end to the corner, so one whose loose end was a comes out
    // turned round.
    longer.set(first.curve, { ...first.curve, a: first.from, b: corner.start });
    longer.set(second.curve, { ...second.curve, a: second.from, b: corner.end });
    if (rounding) roundings.push({ ...arcBetween(corner), edge: edges[rounding.id] ?? "" });
  }
  return [...curves.map((curve) => longer.get(curve) ?? curve), ...roundings];
}

function drawnCorners(
  entities: EntityMap,
  { entities: ids, edges = {} }: SketchProjection,
  curves: readonly ProjectedCurve[],
): readonly Corner[] {
  const present = new Set(curves.map(({ edge }) => sideOf(edge)));
  const endsOf = (id: string): readonly string[] => entityEndpoints(entities.get(id)) ?? [];
  const besides = (id: string): readonly string[] =>
    endsOf(id).flatMap((end) => ids.filter((other) => other !== id && endsOf(other).includes(end)));
  return ids.flatMap((id, i): readonly Corner[] => {
    const entity = entities.get(id);
    const [before, after, more] = besides(id);
    // An arc counts as a rounding only once its edge is gone and exactly two entities touch its
    // ends; otherwise it is paired with its neighbours like any side.
    if (entity?.kind === "arc" && !present.has(sideOf(edges[id])) && before && after && !more) {
      return [{ sides: [before, after], rounding: entity }];
    }
    // The index test reports each pair once, from the side that is listed first.
    return besides(id).flatMap((other) => (ids.indexOf(other) > i ? [{ sides: [id, other] }] : []));
  });
}

interface MetCorner {
  readonly center: Vec2;
  readonly start: Vec2;
  readonly end: Vec2;
}

/** Nothing where the sides would have to become shorter. */
function cornerBetween(first: Stub, second: Stub, radius: number): MetCorner | undefined {
  const [meeting] = extendedMeetings(first.curve, second.curve);
  if (!meeting) return undefined;
  const [back, on] = [first, second].map(({ from }) => normalize2(sub2(from, meeting)));
  if (!back || !on) return undefined;
  // Rounding errors can take the dot product just past 1, where acos gives NaN.
  const half = Math.acos(Math.max(-1, Math.min(1, dot2(back, on)))) / 2;
  // At a right angle half is 45°, so a radius of 20 puts the touching points 20 along each side
  // and the center about 28.28 along the bisector. Radius 0 leaves all three at the meeting.
  const place = (way: Vec2): Vec2 => add2(meeting, scale2(way, radius / Math.tan(half)));
  const [start, end] = [place(back), place(on)];
  // Measured along the stub from its joined end. This also turns down a corner at that joined end,
  // where the measure is about 0.
  const reaches = ({ from, end: stub }: Stub, to: Vec2): boolean =>
    dot2(sub2(to, from), normalize2(sub2(stub, from))) >= dist2(stub, from) - SAME_CORNER;
  if (!reaches(first, start) || !reaches(second, end)) return undefined;
  return { start, end, center: add2(meeting, scale2(normalize2(add2(back, on)), radius / Math.sin(half))) };
}

/** Arcs of a sketch run counter-clockwise. */
const arcBetween = ({ center: c, start, end }: MetCorner): ProjectedCurve =>
  cross2(sub2(start, c), sub2(end, c)) > 0
    ? { kind: "arc", c, start, end }
    : { kind: "arc", c, start: end, end: start };

function radiusOf(entities: EntityMap, arc: SketchEntity): number {
  const [center, start] = arc.kind === "arc" ? [arc.center, arc.start].map((id) => pointOf(entities, id)) : [];
  return center && start ? dist2(center, start) : 0;
}
