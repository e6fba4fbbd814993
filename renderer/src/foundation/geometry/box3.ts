import { vecAdd, vecMix, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { transformPointBy, type RigidTransform } from "./placement.ts";

/** Parallel to the axes. */
export type Box3 = readonly [min: Vec3, max: Vec3];

export function boxAround(points: Iterable<Vec3>): Box3 {
  // Taken apart by hand: a drawing has a million points, and lists of two numbers would take ten times as long.
  let x0 = Infinity;
  let y0 = Infinity;
  let z0 = Infinity;
  let x1 = -Infinity;
  let y1 = -Infinity;
  let z1 = -Infinity;
  for (const point of points) {
    x0 = Math.min(x0, point[0]);
    y0 = Math.min(y0, point[1]);
    z0 = Math.min(z0, point[2]);
    x1 = Math.max(x1, point[0]);
    y1 = Math.max(y1, point[1]);
    z1 = Math.max(z1, point[2]);
  }
  return [
    [x0, y0, z0],
    [x1, y1, z1],
  ];
}

export const boxCentre = (box: Box3): Vec3 => vecMix(box[0], box[1], 0.5);
export const boxSize = (box: Box3): Vec3 => vecSub(box[1], box[0]);

/** 0 for boxes that meet. */
export function boxDistance(a: Box3, b: Box3): number {
  const x = Math.max(0, a[0][0] - b[1][0], b[0][0] - a[1][0]);
  const y = Math.max(0, a[0][1] - b[1][1], b[0][1] - a[1][1]);
  const z = Math.max(0, a[0][2] - b[1][2], b[0][2] - a[1][2]);
  return Math.sqrt(x * x + y * y + z * z);
}

/** How far the box reaches from its centre along a direction of length 1. */
export function boxReach(box: Box3, direction: Vec3): number {
  const size = boxSize(box);
  return (Math.abs(size[0] * direction[0]) + Math.abs(size[1] * direction[1]) + Math.abs(size[2] * direction[2])) / 2;
}

/** The box around the moved box. */
export function movedBox(box: Box3, placement: RigidTransform): Box3 {
  const { m } = placement;
  const centre = transformPointBy(placement, boxCentre(box));
  const half: Vec3 = [
    boxReach(box, [m[0], m[1], m[2]]),
    boxReach(box, [m[3], m[4], m[5]]),
    boxReach(box, [m[6], m[7], m[8]]),
  ];
  return [vecAdd(centre, vecScale(half, -1)), vecAdd(centre, half)];
}

export function boxOfParts(parts: readonly { readonly box: Box3 }[]): Box3 {
  const corners: Vec3[] = [];
  for (const { box } of parts) corners.push(box[0], box[1]);
  return boxAround(corners);
}
