/*
 * Works with ellipses given by a center, the end of the major axis and a minor radius, both as
 * sampled positions and as entities added through a composer. `ellipseOn` turns these values into
 * one shape for both uses, so an angle found from a pointer means the same in a sampled curve and
 * in a stored arc.
 */
import { angleOf } from "#foundation/basics/math/direction.ts";
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import {
  ellipseAngleOf,
  ellipsePointAtAngle,
  FULL_TURN,
  normalizeAngle,
  type Ellipse,
} from "#foundation/geometry/curves/curve.ts";

import { addComposerDimension, type SketchComposer } from "../composer.ts";
import { leftNormal } from "../left-normal.ts";
import type { PlacedPoint } from "../sketch-edit.ts";

/** From one eccentric angle counter-clockwise to another, in radians. */
export type EllipseRange = readonly [start: number, end: number];

/**
 * The rotation points from the center to `major`, so angle 0 is the end of the major axis.
 */
const ellipseOn = (center: Vec2, major: Vec2, minorRadius: number): Ellipse => ({
  c: center,
  rx: dist2(center, major),
  ry: minorRadius,
  rot: angleOf(sub2(major, center)),
});

/** The eccentric angle of a position, also of one beside the ellipse. */
export const ellipseAngleOfPoint = (center: Vec2, major: Vec2, minorRadius: number, position: Vec2): number =>
  ellipseAngleOf(ellipseOn(center, major, minorRadius), position);

/** The whole ellipse without a range. */
export function sampleEllipse(
  center: Vec2,
  major: Vec2,
  minorRadius: number,
  [start, end]: EllipseRange = [0, 0],
): readonly Vec2[] {
  // Equal ends leave a sweep of 0, which becomes a full turn; that is how the default range gives
  // the whole ellipse.
  const sweep = normalizeAngle(end - start) || FULL_TURN;
  return sampleCurve({ kind: "ellipse", ...ellipseOn(center, major, minorRadius), a0: start, sweep });
}

interface EllipseOptions {
  readonly construction?: boolean;
  readonly arc?: EllipseRange | undefined;
  /** The semi-axes as dimensions. */
  readonly majorValue?: number | undefined;
  readonly minorValue?: number | undefined;
}

export function addEllipseShape(
  composer: SketchComposer,
  center: PlacedPoint,
  major: PlacedPoint,
  minorRadius: number,
  { construction = false, arc, majorValue, minorValue }: EllipseOptions,
): string {
  // To the left of the major axis: from [0, 0] with `major` at [10, 0] and a radius of 2, the
  // minor point is [0, 2].
  const across = scale2(leftNormal(normalize2(sub2(major.pos, center.pos))), minorRadius);
  const points = {
    center: composer.pointFor(center),
    major: composer.pointFor(major),
    minor: composer.addPoint(add2(center.pos, across)),
  };
  // Spreading false adds nothing, so an ordinary curve has no `construction` field at all.
  const drawn = construction && { construction };
  const ellipse = ellipseOn(center.pos, major.pos, minorRadius);
  const pointAt = (angle: number) => composer.addPoint(ellipsePointAtAngle(ellipse, angle));
  // The ends of an arc are new points, computed on the ellipse from the placed positions.
  const id = arc
    ? composer.add({
        id: composer.id("ea"),
        kind: "ellipticArc",
        ...points,
        start: pointAt(arc[0]),
        end: pointAt(arc[1]),
        ...drawn,
      })
    : composer.add({ id: composer.id("e"), kind: "ellipse", ...points, ...drawn });
  if (majorValue !== undefined) addComposerDimension(composer, "distance", [points.center, points.major], majorValue);
  // The value is only recorded; the drawn size comes from `minorRadius`, so the caller has to keep
  // the two in step.
  if (minorValue !== undefined) addComposerDimension(composer, "distance", [points.center, points.minor], minorValue);
  return id;
}
