import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import {
  anyPerpendicular,
  vecAdd,
  vecAngle,
  vecCross,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";

/** Row by row. */
export type Matrix3 = readonly [
  xx: number,
  xy: number,
  xz: number,
  yx: number,
  yy: number,
  yz: number,
  zx: number,
  zy: number,
  zz: number,
];

/** Maps a point p to m · p + t. */
export interface RigidTransform {
  readonly m: Matrix3;
  readonly t: Vec3;
}

export type PlacementStep =
  | { readonly kind: "translate"; readonly vector: Vec3 }
  /** By an angle in radians, anticlockwise when the axis points at the viewer. */
  | { readonly kind: "rotate"; readonly point: Vec3; readonly axis: Vec3; readonly angle: number }
  | { readonly kind: "mirror"; readonly point: Vec3; readonly normal: Vec3 };

export const isRigidTransform = (value: unknown): value is RigidTransform =>
  isRecord(value) &&
  isVec3(value["t"]) &&
  Array.isArray(value["m"]) &&
  value["m"].length === 9 &&
  value["m"].every(isFiniteNumber);

export const UNIT_MATRIX: Matrix3 = [1, 0, 0, 0, 1, 0, 0, 0, 1];
export const NO_PLACEMENT: RigidTransform = { m: UNIT_MATRIX, t: [0, 0, 0] };

const applyMatrix = (m: Matrix3, [x, y, z]: Vec3): Vec3 => [
  m[0] * x + m[1] * y + m[2] * z,
  m[3] * x + m[4] * y + m[5] * z,
  m[6] * x + m[7] * y + m[8] * z,
];

export const transformPointBy = ({ m, t }: RigidTransform, point: Vec3): Vec3 => vecAdd(applyMatrix(m, point), t);

/** A unit vector, whatever the direction's length. */
export const transformDirectionBy = ({ m }: RigidTransform, direction: Vec3): Vec3 =>
  vecNormalize(applyMatrix(m, direction));

export function axisAngleMatrix(axis: Vec3, angle: number): Matrix3 {
  const [x, y, z] = vecNormalize(axis);
  const [c, s] = directionAt(angle);
  const k = 1 - c;
  return [
    c + x * x * k,
    x * y * k - z * s,
    x * z * k + y * s,
    y * x * k + z * s,
    c + y * y * k,
    y * z * k - x * s,
    z * x * k - y * s,
    z * y * k + x * s,
    c + z * z * k,
  ];
}

/** The shortest turn from one direction to the other, both of length 1; between opposite ones, any half turn. */
export function turnBetween(from: Vec3, to: Vec3): Matrix3 {
  const axis = vecCross(from, to);
  return axisAngleMatrix(vecLength(axis) < 1e-12 ? anyPerpendicular(from) : axis, vecAngle(from, to));
}

function mirrorMatrix(normal: Vec3): Matrix3 {
  const [x, y, z] = vecNormalize(normal);
  return [
    1 - 2 * x * x,
    -2 * x * y,
    -2 * x * z,
    -2 * y * x,
    1 - 2 * y * y,
    -2 * y * z,
    -2 * z * x,
    -2 * z * y,
    1 - 2 * z * z,
  ];
}

/** The matrix acting about the point, which stays where it is. */
export const rotationAboutPoint = (m: Matrix3, point: Vec3): RigidTransform => ({
  m,
  t: vecSub(point, applyMatrix(m, point)),
});

export function placementMatrix(step: PlacementStep): RigidTransform {
  if (step.kind === "translate") return { m: UNIT_MATRIX, t: step.vector };
  const matrix = step.kind === "rotate" ? axisAngleMatrix(step.axis, step.angle) : mirrorMatrix(step.normal);
  return rotationAboutPoint(matrix, step.point);
}

/** Applies `first`, then `next`. */
export function placementProduct(next: RigidTransform, first: RigidTransform): RigidTransform {
  const [a, b] = [next.m, first.m];
  const m: Matrix3 = [
    a[0] * b[0] + a[1] * b[3] + a[2] * b[6],
    a[0] * b[1] + a[1] * b[4] + a[2] * b[7],
    a[0] * b[2] + a[1] * b[5] + a[2] * b[8],
    a[3] * b[0] + a[4] * b[3] + a[5] * b[6],
    a[3] * b[1] + a[4] * b[4] + a[5] * b[7],
    a[3] * b[2] + a[4] * b[5] + a[5] * b[8],
    a[6] * b[0] + a[7] * b[3] + a[8] * b[6],
    a[6] * b[1] + a[7] * b[4] + a[8] * b[7],
    a[6] * b[2] + a[7] * b[5] + a[8] * b[8],
  ];
  return { m, t: transformPointBy(next, first.t) };
}

/** One transform for all steps, the first of which acts first. */
export const composePlacements = (steps: readonly PlacementStep[]): RigidTransform =>
  steps.reduce((done, step) => placementProduct(placementMatrix(step), done), NO_PLACEMENT);

/** How a move step of the history stores its motion: turns in degrees about the pivot, then a shift. */
export interface TurnAndShift {
  readonly rx: number;
  readonly ry: number;
  readonly rz: number;
  readonly pivot: Vec3;
  readonly dx: number;
  readonly dy: number;
  readonly dz: number;
}

/** A turn by degrees, without the whole turns in it; none for zero. */
export const turnSteps = (point: Vec3, axis: Vec3, degrees: number): PlacementStep[] => {
  const rest = degrees % 360;
  return rest === 0 ? [] : [{ kind: "rotate", point, axis, angle: toRadians(rest) }];
};

/** None for the zero vector. */
export const shiftSteps = (vector: Vec3): PlacementStep[] =>
  vector.every((part) => part === 0) ? [] : [{ kind: "translate", vector }];

/** About X, then Y, then Z, then the shift; what is zero takes no step. */
export function rotationSteps({ rx, ry, rz, pivot, dx, dy, dz }: TurnAndShift): PlacementStep[] {
  return [
    ...turnSteps(pivot, [1, 0, 0], rx),
    ...turnSteps(pivot, [0, 1, 0], ry),
    ...turnSteps(pivot, [0, 0, 1], rz),
    ...shiftSteps([dx, dy, dz]),
  ];
}

/** Reads the transform out of a column-major matrix of 16 numbers. */
export function rigidTransformOf(matrix: readonly number[]): RigidTransform {
  const [xx = 1, yx = 0, zx = 0, , xy = 0, yy = 1, zy = 0, , xz = 0, yz = 0, zz = 1, , x = 0, y = 0, z = 0] = matrix;
  return { m: [xx, xy, xz, yx, yy, yz, zx, zy, zz], t: [x, y, z] };
}

/** The transform as a column-major matrix of 16 numbers. */
export function columnMatrixOf({ m, t }: RigidTransform): readonly number[] {
  return [m[0], m[3], m[6], 0, m[1], m[4], m[7], 0, m[2], m[5], m[8], 0, ...t, 1];
}

export function inversePlacement({ m, t }: RigidTransform): RigidTransform {
  const back: Matrix3 = [m[0], m[3], m[6], m[1], m[4], m[7], m[2], m[5], m[8]];
  return { m: back, t: vecScale(applyMatrix(back, t), -1) };
}
