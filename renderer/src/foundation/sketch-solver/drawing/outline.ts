import { dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { Curve2D } from "#foundation/geometry/curves/curve.ts";

import type { SolverPoint, Unknown } from "../problem/unknowns.ts";

import type { Shape } from "./shape.ts";
import { nonZero, type Term } from "./terms.ts";

/** A shape with all that is drawn of it. */
export interface Outline {
  readonly shape: Shape;
  /** Its corners, and where its arcs reach farthest. */
  readonly spots: readonly Spot[];
  readonly box: Box;
  readonly curves: readonly Curve2D[];
}

/** A corner, or the place on an arc that lies this way from its centre. */
export interface Spot {
  readonly place: Vec2;
  /** The corner or the centre. */
  readonly point: SolverPoint;
  readonly radius?: Unknown;
  readonly out: Vec2;
  /** What is repeated in a row has its place there as a whole; this is where the last copy stands. */
  readonly copy?: SolverPoint;
}

export type Box = readonly [left: number, low: number, right: number, high: number];

export const outlineOf = (shape: Shape, spots: readonly Spot[], curves: Outline["curves"]): Outline => ({
  shape,
  spots,
  box: boxAround(spots.map(({ place }) => place)),
  curves,
});

export const boxAround = (places: readonly Vec2[]): Box => controlPointBox([places]);

/** Of a place: x or y. */
export type Axis = 0 | 1;

export const WAYS: readonly [x: readonly [Axis, Vec2], y: readonly [Axis, Vec2]] = [
  [0, [1, 0]],
  [1, [0, 1]],
];

/** Right, left, up and down. */
export const SIDES: readonly Vec2[] = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
];

/** Millimetres: what is drawn closer together is meant as one place. */
export const SAME_PLACE = 0.02;
/** Millimetres or radians: what is asked to be the same differs by less. */
export const EXACT = 1e-4;

export const lowOf = (box: Box, axis: Axis): number => box[axis];
export const highOf = (box: Box, axis: Axis): number => box[axis === 0 ? 2 : 3];
export const widthOf = ({ box }: Outline, axis: Axis): number => highOf(box, axis) - lowOf(box, axis);
export const middleOf = ({ box }: Outline, axis: Axis): number => (lowOf(box, axis) + highOf(box, axis)) / 2;
export const sizeOf = (outline: Outline): number => Math.hypot(widthOf(outline, 0), widthOf(outline, 1));

export const isWithin = (outer: Box, inner: Box): boolean =>
  outer[0] < inner[0] + SAME_PLACE &&
  outer[1] < inner[1] + SAME_PLACE &&
  outer[2] > inner[2] - SAME_PLACE &&
  outer[3] > inner[3] - SAME_PLACE;

/** How far a point is along a direction, or that share of it. */
export const alongTerms = (point: SolverPoint, along: Vec2, share = 1): readonly Term[] =>
  nonZero(allAlongTerms(point, along, share));

/** Also those that don't count: what two corners see is told of both, and so counts twice. */
export const allAlongTerms = ({ x, y }: SolverPoint, [alongX, alongY]: Vec2, share = 1): readonly Term[] => [
  [x, alongX * share],
  [y, alongY * share],
];

export const spotTerms = ({ point, radius, out }: Spot, along: Vec2, share = 1): readonly Term[] => [
  ...alongTerms(point, along, share),
  ...(radius === undefined ? [] : nonZero([[radius, dot2(out, along) * share]])),
];

/** The leftmost and the rightmost, or the lowest and the highest. */
export function outermostSpots({ spots, box }: Outline, axis: Axis): readonly Spot[] {
  const isAt = (end: number, { place }: Spot): boolean => Math.abs(place[axis] - end) < SAME_PLACE;
  return [lowOf(box, axis), highOf(box, axis)].flatMap((end) => spots.find((spot) => isAt(end, spot)) ?? []);
}

/** Two that mirror each other about an axis of the sketch; none where the outline isn't symmetric about it. */
export function mirroredSpots({ spots, box }: Outline, axis: Axis): readonly Spot[] {
  const [low, high] = [lowOf(box, axis), highOf(box, axis)];
  if (high < SAME_PLACE || Math.abs(low + high) > SAME_PLACE) return [];
  const levelOf = ({ place }: Spot): number => place[axis === 0 ? 1 : 0];
  const highest = spots.filter(({ place }) => place[axis] > high - SAME_PLACE);
  for (const one of spots.filter(({ place }) => place[axis] < low + SAME_PLACE)) {
    const other = highest.find((spot) => Math.abs(levelOf(spot) - levelOf(one)) < SAME_PLACE);
    if (other) return [one, other];
  }
  return [];
}
