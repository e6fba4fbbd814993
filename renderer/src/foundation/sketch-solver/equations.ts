import { add2, dist2, dot2, rotate2, scale2, sub2, type Vec2 } from "../math/vec2.ts";

import type { ConstraintOptions, EquationWriter } from "./equation-writer.ts";
import type { SolverCircle, SolverEllipse, SolverLine, SolverPoint, Unknown } from "./unknowns.ts";

export type ValueOf = (unknown: Unknown) => number;

/** One or more conditions on the unknowns, as the library takes them. */
export interface Equation {
  readonly unknowns: readonly Unknown[];
  /** The degrees of freedom that it takes where nothing else does. */
  readonly count: number;
  readonly write: (to: EquationWriter, options: ConstraintOptions) => void;
  /** Unknowns that follow from the others: where no other equation names them, nothing needs to be solved. */
  readonly placement?: {
    readonly unknowns: readonly Unknown[];
    readonly place: (valueOf: ValueOf) => readonly number[];
  };
}

const ofPoint = ({ x, y }: SolverPoint): readonly Unknown[] => [x, y];
const ofLine = ({ a, b }: SolverLine): readonly Unknown[] => [...ofPoint(a), ...ofPoint(b)];
const ofCircle = ({ center, radius }: SolverCircle): readonly Unknown[] => [...ofPoint(center), radius];
const ofEllipse = ({ center, focus, minor }: SolverEllipse): readonly Unknown[] => [
  ...ofPoint(center),
  ...ofPoint(focus),
  minor,
];
const positionOf = (valueOf: ValueOf, { x, y }: SolverPoint): Vec2 => [valueOf(x), valueOf(y)];

/** The line is `length` long. */
export const lineLength = (line: SolverLine, length: Unknown): Equation => ({
  unknowns: [...ofLine(line), length],
  count: 1,
  write: (to, options) =>
    to.gcs.add_constraint_p2p_distance(to.point(line.a), to.point(line.b), to.param(length), ...options),
  placement: {
    unknowns: [length],
    place: (valueOf) => [dist2(positionOf(valueOf, line.a), positionOf(valueOf, line.b))],
  },
});

/** `to` − `from` = `difference`. */
export const difference = (from: Unknown, to: Unknown, value: Unknown): Equation => ({
  unknowns: [from, to, value],
  count: 1,
  write: ({ gcs, param }, options) => gcs.add_constraint_difference(param(from), param(to), param(value), ...options),
  placement: { unknowns: [to], place: (valueOf) => [valueOf(from) + valueOf(value)] },
});

/** `to` − `from` = `end` − `start`. */
export const equalDifference = (from: Unknown, to: Unknown, start: Unknown, end: Unknown): Equation => ({
  unknowns: [from, to, start, end],
  count: 1,
  write({ gcs, param, ownParam }, options) {
    const step = ownParam(gcs.get_p_param(param(end)) - gcs.get_p_param(param(start)));
    gcs.add_constraint_difference(param(start), param(end), step, ...options);
    gcs.add_constraint_difference(param(from), param(to), step, ...options);
  },
  placement: { unknowns: [to], place: (valueOf) => [valueOf(from) + valueOf(end) - valueOf(start)] },
});

/** `middle` lies halfway from `from` to `to`. */
export const halfway = (from: Unknown, to: Unknown, middle: Unknown): Equation => ({
  ...equalDifference(from, middle, middle, to),
  placement: { unknowns: [middle], place: (valueOf) => [(valueOf(from) + valueOf(to)) / 2] },
});

/** `image` is `point` turned about the centre by an angle in radians. */
export const turned = (point: SolverPoint, image: SolverPoint, center: SolverPoint, angle: number): Equation => ({
  unknowns: [...ofPoint(point), ...ofPoint(image), ...ofPoint(center)],
  count: 2,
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
  placement: {
    unknowns: ofPoint(image),
    place(valueOf) {
      const about = positionOf(valueOf, center);
      return add2(about, rotate2(sub2(positionOf(valueOf, point), about), angle));
    },
  },
});

/** `image` is `point` mirrored about the line. */
export const mirrored = (point: SolverPoint, image: SolverPoint, axis: SolverLine): Equation => ({
  unknowns: [...ofPoint(point), ...ofPoint(image), ...ofLine(axis)],
  count: 2,
  write: (to, options) =>
    to.gcs.add_constraint_p2p_symmetric_ppl(to.point(point), to.point(image), to.line(axis), ...options),
  placement: {
    unknowns: ofPoint(image),
    place(valueOf) {
      const start = positionOf(valueOf, axis.a);
      const along = sub2(positionOf(valueOf, axis.b), start);
      const offset = sub2(positionOf(valueOf, point), start);
      const foot = scale2(along, dot2(offset, along) / dot2(along, along));
      return add2(start, sub2(scale2(foot, 2), offset));
    },
  },
});

export const parallel = (first: SolverLine, second: SolverLine): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_parallel(to.line(first), to.line(second), ...options),
});

export const perpendicular = (first: SolverLine, second: SolverLine): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_perpendicular_ll(to.line(first), to.line(second), ...options),
});

/** The turn from the first line's direction to the second's, in radians counter-clockwise. */
export const angleBetween = (first: SolverLine, second: SolverLine, angle: Unknown): Equation => ({
  unknowns: [...ofLine(first), ...ofLine(second), angle],
  count: 1,
  write: (to, options) =>
    to.gcs.add_constraint_l2l_angle_ll(to.line(first), to.line(second), to.param(angle), ...options),
});

/** The line has no ends here. */
export const pointOnLine = (point: SolverPoint, line: SolverLine): Equation => ({
  unknowns: [...ofPoint(point), ...ofLine(line)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_point_on_line_pl(to.point(point), to.line(line), ...options),
});

export const distanceToLine = (point: SolverPoint, line: SolverLine, distance: Unknown): Equation => ({
  unknowns: [...ofPoint(point), ...ofLine(line), distance],
  count: 1,
  write: (to, options) =>
    to.gcs.add_constraint_p2l_distance(to.point(point), to.line(line), to.param(distance), ...options),
});

export const pointOnEllipse = (point: SolverPoint, ellipse: SolverEllipse): Equation => ({
  unknowns: [...ofPoint(point), ...ofEllipse(ellipse)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_point_on_ellipse(to.point(point), to.ellipse(ellipse), ...options),
});

export const lineTouchesEllipse = (line: SolverLine, ellipse: SolverEllipse): Equation => ({
  unknowns: [...ofLine(line), ...ofEllipse(ellipse)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_tangent_le(to.line(line), to.ellipse(ellipse), ...options),
});

/** From inside or outside, as they lie now. */
export const circlesTouch = (first: SolverCircle, second: SolverCircle): Equation => ({
  unknowns: [...ofCircle(first), ...ofCircle(second)],
  count: 1,
  write: (to, options) => to.gcs.add_constraint_tangent_cc(to.circle(first), to.circle(second), ...options),
});

/** A curve that has a direction at a point. */
export type DirectedCurve = { readonly line: SolverLine } | { readonly ellipse: SolverEllipse };

/** At a point of both curves, the second one's direction is turned from the first one's by an angle in radians. */
export const angleAtPoint = (
  first: DirectedCurve,
  second: DirectedCurve,
  point: SolverPoint,
  angle: number,
): Equation => ({
  unknowns: [...ofCurve(first), ...ofCurve(second), ...ofPoint(point)],
  count: 1,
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
