import { rotate2 } from "#foundation/basics/math/direction.ts";
import {
  add2,
  cross2,
  dist2,
  dot2,
  length2,
  normalize2,
  scale2,
  sub2,
  type Vec2,
} from "#foundation/basics/math/vec2.ts";

import type { ConstraintOptions, EquationWriter } from "./equation-writer.ts";
import type { SolverCircle, SolverEllipse, SolverLine, SolverPoint, Unknown } from "./unknowns.ts";

export type ValueOf = (unknown: Unknown) => number;

/** One or two conditions on the unknowns. */
export interface Equation {
  readonly unknowns: readonly Unknown[];
  /** How far each condition is from being met, in millimetres or radians. */
  readonly errors: (valueOf: ValueOf) => readonly number[];
  /** Puts the conditions to the library. */
  readonly write: (to: EquationWriter, options: ConstraintOptions) => void;
  readonly placement?: Placement;
  /** Positive or negative where the conditions hold on either side of a line. */
  readonly side?: (valueOf: ValueOf) => number;
}

/** Unknowns that follow from the others: where no other equation names them, nothing needs to be solved. */
interface Placement {
  readonly unknowns: readonly Unknown[];
  readonly place: (valueOf: ValueOf) => readonly number[];
}

/** Millimetres. */
const SHORTEST = 1e-6;

const ofPoint = ({ x, y }: SolverPoint): readonly Unknown[] => [x, y];
const ofLine = ({ a, b }: SolverLine): readonly Unknown[] => [...ofPoint(a), ...ofPoint(b)];
const ofCircle = ({ center, radius }: SolverCircle): readonly Unknown[] => [...ofPoint(center), radius];
const ofEllipse = ({ center, focus, minor }: SolverEllipse): readonly Unknown[] => [
  ...ofPoint(center),
  ...ofPoint(focus),
  minor,
];

const positionOf = (valueOf: ValueOf, { x, y }: SolverPoint): Vec2 => [valueOf(x), valueOf(y)];
const wayAlong = (valueOf: ValueOf, { a, b }: SolverLine): Vec2 => sub2(positionOf(valueOf, b), positionOf(valueOf, a));

/** Of length 1. A line that has shrunk to nothing has none, so that no angle is ever met by that. */
function directionOf(valueOf: ValueOf, line: SolverLine): Vec2 {
  const way = wayAlong(valueOf, line);
  const length = length2(way);
  return length < SHORTEST ? [Number.NaN, Number.NaN] : [way[0] / length, way[1] / length];
}

function placing(placement: Placement): Pick<Equation, "errors" | "placement"> {
  const { unknowns, place } = placement;
  return {
    placement,
    errors: (valueOf) => place(valueOf).map((value, index) => value - valueOf(unknowns[index] ?? Number.NaN)),
  };
}

/** The line is `length` long. */
export const lineLength = (line: SolverLine, length: Unknown): Equation => ({
  unknowns: [...ofLine(line), length],
  write: (to, options) =>
    to.gcs.add_constraint_p2p_distance(to.point(line.a), to.point(line.b), to.param(length), ...options),
  ...placing({ unknowns: [length], place: (valueOf) => [length2(wayAlong(valueOf, line))] }),
});

/** `to` − `from` = `step`. */
export const difference = (from: Unknown, to: Unknown, step: number): Equation => ({
  unknowns: [from, to],
  write: ({ gcs, param }, options) =>
    gcs.add_constraint_difference(param(from), param(to), gcs.push_p_param(step, true), ...options),
  ...placing({ unknowns: [to], place: (valueOf) => [valueOf(from) + step] }),
});

/** `to` − `from` = `end` − `start`. */
export const equalDifference = (from: Unknown, to: Unknown, start: Unknown, end: Unknown): Equation => ({
  unknowns: [from, to, start, end],
  write({ gcs, param, ownParam }, options) {
    const step = ownParam(gcs.get_p_param(param(end)) - gcs.get_p_param(param(start)));
    gcs.add_constraint_difference(param(start), param(end), step, ...options);
    gcs.add_constraint_difference(param(from), param(to), step, ...options);
  },
  ...placing({ unknowns: [to], place: (valueOf) => [valueOf(from) + valueOf(end) - valueOf(start)] }),
});

/** `middle` lies halfway from `from` to `to`. */
export const halfway = (from: Unknown, to: Unknown, middle: Unknown): Equation => ({
  ...equalDifference(from, middle, middle, to),
  unknowns: [from, middle, to],
  ...placing({ unknowns: [middle], place: (valueOf) => [(valueOf(from) + valueOf(to)) / 2] }),
});

/** `image` is `point` turned about the centre by an angle in radians. */
export const turned = (point: SolverPoint, image: SolverPoint, center: SolverPoint, angle: number): Equation => ({
  unknowns: [...ofPoint(point), ...ofPoint(image), ...ofPoint(center)],
  write(to, options) {
    const { gcs, param } = to;
    const x = gcs.get_p_param(param(point.x)) - gcs.get_p_param(param(center.x));
    const y = gcs.get_p_param(param(point.y)) - gcs.get_p_param(param(center.y));
    const radius = to.ownParam(Math.hypot(x, y));
    const ends = [to.point(center), to.point(point), to.point(center), to.point(image)] as const;
    gcs.add_constraint_p2p_distance(ends[0], ends[1], radius, ...options);
    gcs.add_constraint_p2p_distance(ends[2], ends[3], radius, ...options);
    gcs.add_constraint_l2l_angle_pppp(...ends, gcs.push_p_param(angle, true), ...options);
  },
  ...placing({
    unknowns: ofPoint(image),
    place(valueOf) {
      const about = positionOf(valueOf, center);
      return add2(about, rotate2(sub2(positionOf(valueOf, point), about), angle));
    },
  }),
});

/** `image` is `point` mirrored about the line. */
export const mirrored = (point: SolverPoint, image: SolverPoint, axis: SolverLine): Equation => ({
  unknowns: [...ofPoint(point), ...ofPoint(image), ...ofLine(axis)],
  write: (to, options) =>
    to.gcs.add_constraint_p2p_symmetric_ppl(to.point(point), to.point(image), to.line(axis), ...options),
  ...placing({ unknowns: ofPoint(image), place: (valueOf) => mirror(valueOf, point, axis) }),
});

function mirror(valueOf: ValueOf, point: SolverPoint, axis: SolverLine): Vec2 {
  const start = positionOf(valueOf, axis.a);
  const along = wayAlong(valueOf, axis);
  const offset = sub2(positionOf(valueOf, point), start);
  const foot = scale2(along, dot2(offset, along) / dot2(along, along));
  return add2(start, sub2(scale2(foot, 2), offset));
}

export const parallel = (first: SolverLine, second: SolverLine): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second)],
  errors: (valueOf) => [cross2(directionOf(valueOf, first), directionOf(valueOf, second))],
  write: (to, options) => to.gcs.add_constraint_parallel(to.line(first), to.line(second), ...options),
});

export const perpendicular = (first: SolverLine, second: SolverLine): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second)],
  errors: (valueOf) => [dot2(directionOf(valueOf, first), directionOf(valueOf, second))],
  write: (to, options) => to.gcs.add_constraint_perpendicular_ll(to.line(first), to.line(second), ...options),
});

/** The turn from the first line's direction to the second's, in radians counter-clockwise. */
export const angleBetween = (first: SolverLine, second: SolverLine, angle: Unknown): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second), angle],
  errors: (valueOf) => [turnError(directionOf(valueOf, first), directionOf(valueOf, second), valueOf(angle))],
  write: (to, options) =>
    to.gcs.add_constraint_l2l_angle_ll(to.line(first), to.line(second), to.param(angle), ...options),
});

/** The turn that brings the second vector to the angle from the first. */
function turnError(first: Vec2, second: Vec2, angle: number): number {
  const wanted = rotate2(first, angle);
  return Math.atan2(cross2(wanted, second), dot2(wanted, second));
}

/** The line has no ends here. */
export const pointOnLine = (point: SolverPoint, line: SolverLine): Equation => ({
  unknowns: [...ofPoint(point), ...ofLine(line)],
  errors: (valueOf) => [offset(valueOf, point, line)],
  write: (to, options) => to.gcs.add_constraint_point_on_line_pl(to.point(point), to.line(line), ...options),
});

export const distanceToLine = (point: SolverPoint, line: SolverLine, distance: Unknown): Equation => ({
  unknowns: [...ofPoint(point), ...ofLine(line), distance],
  errors: (valueOf) => [Math.abs(offset(valueOf, point, line)) - valueOf(distance)],
  write: (to, options) =>
    to.gcs.add_constraint_p2l_distance(to.point(point), to.line(line), to.param(distance), ...options),
  side: (valueOf) => offset(valueOf, point, line),
});

/** Of a point from a line, positive on its left. */
const offset = (valueOf: ValueOf, point: SolverPoint, line: SolverLine): number =>
  cross2(directionOf(valueOf, line), sub2(positionOf(valueOf, point), positionOf(valueOf, line.a)));

export const pointOnEllipse = (point: SolverPoint, ellipse: SolverEllipse): Equation => ({
  unknowns: [...ofPoint(point), ...ofEllipse(ellipse)],
  errors(valueOf) {
    const position = positionOf(valueOf, point);
    const [first, second] = foci(valueOf, ellipse);
    return [(dist2(position, first) + dist2(position, second)) / 2 - majorRadius(valueOf, ellipse)];
  },
  write: (to, options) => to.gcs.add_constraint_point_on_ellipse(to.point(point), to.ellipse(ellipse), ...options),
});

export const lineTouchesEllipse = (line: SolverLine, ellipse: SolverEllipse): Equation => ({
  unknowns: [...ofLine(line), ...ofEllipse(ellipse)],
  // A tangent reflects one focus so that the other sees it at the length of the major axis.
  errors(valueOf) {
    const [, second] = foci(valueOf, ellipse);
    return [dist2(mirror(valueOf, ellipse.focus, line), second) / 2 - majorRadius(valueOf, ellipse)];
  },
  write: (to, options) => to.gcs.add_constraint_tangent_le(to.line(line), to.ellipse(ellipse), ...options),
});

function foci(valueOf: ValueOf, { center, focus }: SolverEllipse): readonly [Vec2, Vec2] {
  const first = positionOf(valueOf, focus);
  return [first, sub2(scale2(positionOf(valueOf, center), 2), first)];
}

const majorRadius = (valueOf: ValueOf, { center, focus, minor }: SolverEllipse): number =>
  Math.hypot(dist2(positionOf(valueOf, center), positionOf(valueOf, focus)), valueOf(minor));

/** `inside` where the smaller one lies in the larger. */
export const circlesTouch = (first: SolverCircle, second: SolverCircle, inside: boolean): Equation => ({
  unknowns: [...ofCircle(first), ...ofCircle(second)],
  errors(valueOf) {
    const distance = dist2(positionOf(valueOf, first.center), positionOf(valueOf, second.center));
    const [a, b] = [valueOf(first.radius), valueOf(second.radius)];
    return [distance - (inside ? Math.abs(a - b) : a + b)];
  },
  write: (to, options) =>
    to.gcs.add_constraint_tangent_circumf(
      to.point(first.center),
      to.point(second.center),
      to.param(first.radius),
      to.param(second.radius),
      inside,
      ...options,
    ),
});

/** A curve that has a direction at a point: a line from its first end, an ellipse counter-clockwise. */
export type DirectedCurve = { readonly line: SolverLine } | { readonly ellipse: SolverEllipse };

/** At a point of both curves, the second one's direction is turned from the first one's by an angle in radians. */
export const angleAtPoint = (
  first: DirectedCurve,
  second: DirectedCurve,
  point: SolverPoint,
  angle: number,
): Equation => ({
  unknowns: [...ofCurve(first), ...ofCurve(second), ...ofPoint(point)],
  errors: (valueOf) => [turnError(directionAt(valueOf, first, point), directionAt(valueOf, second, point), angle)],
  write: (to, options) =>
    to.gcs.add_constraint_angle_via_point(
      curveObject(to, first),
      curveObject(to, second),
      to.point(point),
      to.gcs.push_p_param(angle, true),
      ...options,
    ),
});

function ofCurve(curve: DirectedCurve): readonly Unknown[] {
  return "line" in curve ? ofLine(curve.line) : ofEllipse(curve.ellipse);
}

function curveObject(to: EquationWriter, curve: DirectedCurve): ReturnType<EquationWriter["line"]> {
  return "line" in curve ? to.line(curve.line) : to.ellipse(curve.ellipse);
}

function directionAt(valueOf: ValueOf, curve: DirectedCurve, point: SolverPoint): Vec2 {
  if ("line" in curve) return directionOf(valueOf, curve.line);
  const position = positionOf(valueOf, point);
  // The normal halves the angle between the ways to the foci.
  const [first, second] = foci(valueOf, curve.ellipse).map((focus) => normalize2(sub2(position, focus)));
  const outward = first && second ? add2(first, second) : position;
  return [-outward[1], outward[0]];
}
