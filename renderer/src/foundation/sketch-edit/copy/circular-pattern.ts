/*
 * Copies sketch geometry around a centre point and records the result as a circular pattern.
 * `circularSketchPattern` checks the input, lets `repeatAbout` add the instances through
 * `PatternCopies`, then ties source points on the centre to it and stores the pattern. Each copied
 * point is tied by a rotation to its counterpart one instance earlier, so the instances form a
 * chain that starts at the sources.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import type { PlacedPoint, SketchEdit } from "../sketch-edit.ts";

import { areCoincident } from "./are-coincident.ts";
import type { PointImages } from "./copy-entity.ts";
import { isPatternCount } from "./linear-pattern.ts";
import { PatternCopies } from "./pattern-copies.ts";
import { patternSources } from "./sources.ts";

const WHOLE_TURN = 360;
/** A point this close to the centre turns on the spot. */
const AT_CENTER = 1e-6;

/** From one instance to the next, in degrees; over a whole turn the last one comes before the first again. */
export const circularStepAngle = (count: number, angle: number): number =>
  angle / (Math.abs(Math.abs(angle) - WHOLE_TURN) < 1e-9 ? count : count - 1);

/**
 * A negative angle turns the other way. Zero would put each copy on its source, and NaN fails the
 * comparison.
 */
export const isPatternAngle = (angle: number): boolean => angle !== 0 && Math.abs(angle) <= WHOLE_TURN;

export const rotatePointAbout = (point: Vec2, center: Vec2, degrees: number): Vec2 =>
  add2(center, rotate2(sub2(point, center), toRadians(degrees)));

/** Repeats geometry about a centre; nothing when there is nothing to turn. */
export function circularSketchPattern(
  sketch: Sketch,
  ids: readonly string[],
  count: number,
  center: PlacedPoint,
  angle = WHOLE_TURN,
): SketchEdit | undefined {
  // Rounded before the check, as the step angle and the stored count both need a whole number.
  const instances = Math.round(count);
  if (!isPatternCount(instances) || !isPatternAngle(angle)) return undefined;
  const sources = patternSources(sketch, ids);
  const composer = new SketchComposer(sketch);
  const centerId = composer.pointFor(center);
  const copies = new PatternCopies(composer, sources);
  repeatAbout(composer.entities.byId, copies, centerId, instances, angle);
  // Empty when there was nothing to copy, for instance only points that lie on the centre.
  if (copies.created.length === 0) return undefined;

  const middle = pointOf(composer.entities.byId, centerId) ?? center.pos;
  // Points on the centre got no copies, so they must stay there for the pattern to hold. The
  // centre itself needs no tie, since `areCoincident` holds for a point and itself.
  for (const id of sources.pointIds) {
    const position = pointOf(composer.entities.byId, id);
    if (!position || dist2(position, middle) > AT_CENTER) continue;
    if (!areCoincident(composer.constraints.items, id, centerId))
      composer.constrain("coincident", [id, centerId], true);
  }
  composer.patterns.set({
    id: composer.id("pat"),
    kind: "circular",
    sources: ids.filter((id) => composer.entities.get(id)),
    count: instances,
    center: centerId,
    angle,
    created: copies.created,
  });
  return composer.result(copies.created.filter((id) => isCurveEntity(composer.entities.get(id))));
}

/** Each instance hangs on the one before. */
export function repeatAbout(
  entities: EntityMap,
  copies: PatternCopies,
  center: string,
  count: number,
  angle: number,
): void {
  // Four instances over 360 degrees are 90 apart; four over 90 degrees are 30 apart, with the last
  // one at 90.
  const step = circularStepAngle(count, angle);
  const middle = pointOf(entities, center) ?? [0, 0];
  // Empty for the first copy, which therefore hangs on the source itself.
  let before: PointImages = new Map();
  for (let k = 1; k < count; k++) {
    before = copies.addInstance((source) => {
      const position = pointOf(entities, source) ?? middle;
      // The point stands for its own copy, so curves of this instance share it.
      if (dist2(position, middle) <= AT_CENTER) return source;
      const tie = { kind: "rotate", from: before.get(source) ?? source, by: [center], value: step } as const;
      // Placed from the source by the whole angle, so rounding doesn't add up: with a step of 30,
      // the second copy is put at 60 but tied at 30 to the first.
      return copies.addPoint(tie, rotatePointAbout(position, middle, step * k));
    });
  }
}
