/*
 * Re-ties the end points of sketch curves after the edges they follow have changed. The ends are
 * first gathered under the point that they shared, then sorted by whether their new places still
 * agree. Points whose ends agree are settled first and enter a list of corners; the parted ones
 * come after and can take up a corner from that list. The list goes back to the caller, so that
 * curves added later can share the same points through it.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { curveParameterOf } from "#foundation/geometry/curves/closest-point.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { entityEndpoints, entityPointIds, isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf } from "#foundation/model/sketch/sketch.ts";
import type { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { moveToPoints } from "#foundation/sketch-edit/copy/move-to-points.ts";
import { extendedMeetings } from "#foundation/sketch-edit/extended-meetings.ts";
import { fittedCurveEnds } from "#foundation/sketch-edit/project/fit-edge.ts";

import type { Follower } from "./follower.ts";
import { SAME_CORNER } from "./outline-loops.ts";
import { partsAlong } from "./parts-along.ts";

interface Corner {
  readonly id: string;
  /**
   * Where the curves are to end, which may differ from where the point stands at the moment.
   */
  readonly at: Vec2;
}

/** The point of a corner; that which is given, or a new one at a place, where there is none yet. */
export function cornerAt(composer: SketchComposer, corners: Corner[], at: Vec2, otherwise: string | Vec2 = at): string {
  const known = corners.find((corner) => dist2(corner.at, at) <= SAME_CORNER);
  if (known) return known.id;
  // A new point is set down at the place given last but listed under the corner's own, so later
  // ends find it by where they are going.
  const id = typeof otherwise === "string" ? otherwise : composer.addPoint(otherwise);
  corners.push({ id, at });
  return id;
}

interface CurveEnd extends Follower {
  readonly at: Vec2;
}

/** Where curves still meet they share their point; where they have parted each gets an end of its own. */
export function tieCorners(composer: SketchComposer, kept: readonly Follower[]): Corner[] {
  const endsOf = new Map<string, CurveEnd[]>();
  for (const found of kept) {
    const places = fittedCurveEnds(found.curve);
    // The index pairs the entity's end points with the ends of its curve, so both must run in the
    // same direction.
    for (const [i, id] of (entityEndpoints(found.entity) ?? []).entries()) {
      const at = places[i];
      if (at) addToList(endsOf, id, { ...found, at });
    }
  }
  const corners: Corner[] = [];
  const parted: (readonly [id: string, ends: readonly CurveEnd[]])[] = [];
  for (const [id, ends] of endsOf) {
    const [first] = ends;
    // A point with a single end counts as agreeing and keeps its id.
    if (!first || ends.some(({ at }) => dist2(at, first.at) > SAME_CORNER)) parted.push([id, ends]);
    else {
      const corner = cornerAt(composer, corners, first.at, id);
      // Another id comes back when two points that used to be apart now fall together; the one met
      // first stays.
      if (corner !== id) joinEnds(composer, { id, ends }, { id: corner, ends: endsOf.get(corner) ?? [] });
    }
  }
  for (const [id, ends] of parted) partEnds(composer, corners, id, ends);
  return corners;
}

interface EndPoint {
  readonly id: string;
  readonly ends: readonly CurveEnd[];
}

/** A rounding that is gone leaves two ends at one place. They set out from where their sides met before. */
function joinEnds(composer: SketchComposer, { id, ends }: EndPoint, corner: EndPoint): void {
  // Read before the corner is set below, since these lines are measured from the points as they
  // still stand.
  const [first, second] = [ends, corner.ends].map(
    (joined) => joined.flatMap((end) => formerLine(composer, end) ?? [])[0],
  );
  // Sides that ran from (0, 0) to (8, 0) and from (10, 2) to (10, 10) meet at (10, 0) when
  // extended.
  const [sharp] = first && second ? extendedMeetings(first, second) : [];
  if (sharp) composer.entities.set({ id: corner.id, kind: "point", x: sharp[0], y: sharp[1] });
  for (const end of ends) moveEnd(composer, end, id, corner.id);
  // Asked after the ends have left: what still refers to the old point is then held to the new
  // one.
  if (isNamed(composer, id)) composer.constrain("coincident", [id, corner.id]);
}

function formerLine({ entities }: SketchComposer, { entity }: Pick<Follower, "entity">): LineCurve | undefined {
  const [a, b] = entity.kind === "line" ? [entity.a, entity.b].map((end) => pointOf(entities.byId, end)) : [];
  return a && b && { kind: "line", a, b };
}

function moveEnd(composer: SketchComposer, { entity }: Pick<Follower, "entity">, from: string, to: string): void {
  // The curve is fetched anew because its other end may have been moved already; the follower's
  // copy would undo that.
  const curve = composer.entities.get(entity.id);
  if (from !== to && isCurveEntity(curve)) {
    composer.entities.set(moveToPoints(curve, (point) => (point === from ? to : point)));
  }
}

/** The corner point stays where the sides would meet, and with it all that was measured from there. */
function partEnds(composer: SketchComposer, corners: Corner[], id: string, ends: readonly CurveEnd[]): void {
  const lines = ends.flatMap(({ curve }) => (curve.kind === "line" ? [curve] : []));
  const [first, second] = lines;
  const [sharp] = first && second ? extendedMeetings(first, second) : [];
  const place = sharp ?? ends[0]?.at;
  if (!place) return;
  // An end that is still at the corner keeps the old point, as cornerAt then finds it in the list.
  if (ends.some(({ at }) => dist2(at, place) <= SAME_CORNER)) corners.push({ id, at: place });
  // Gathered for all ends before the first one moves, because moveEnd takes the shared id off the
  // curves.
  const parts = ends.map((end) => partsAlong(composer.entities.byId, end.entity, id));
  for (const [i, end] of ends.entries()) {
    const corner = cornerAt(composer, corners, end.at, startOf(composer, end));
    moveEnd(composer, end, id, corner);
    for (const part of parts[i] ?? []) moveEnd(composer, { entity: part }, id, corner);
  }
  // When no end stayed, as with ends at (8, 0) and (10, 2) round a corner at (10, 0), a point
  // still in use is pinned to both sides.
  if (corners.some((corner) => corner.id === id) || !isNamed(composer, id)) return;
  for (const { entity } of ends) composer.constrain("pointOnObject", [id, entity.id]);
}

/** A line sets out from where it was, so that what is dimensioned from it keeps to its side. */
function startOf(composer: SketchComposer, end: CurveEnd): Vec2 {
  const line = formerLine(composer, end);
  // On a former line from (0, 0) to (10, 0), an end bound for (8, 3) has parameter 0.8 and starts
  // at (8, 0).
  return line ? mixPoints(line.a, line.b, curveParameterOf(line, end.at)) : end.at;
}

const isNamed = ({ entities, constraints, dimensions }: SketchComposer, point: string): boolean =>
  [...constraints.items, ...dimensions.items].some(({ refs }) => refs.includes(point)) ||
  entities.items.some((entity) => entityPointIds(entity).includes(point));
