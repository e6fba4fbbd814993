/*
 * Describes a placement in the plane by where it sends the two axes and the origin, and applies or
 * chains such placements. mapPoint and composed both build on mapVector, which leaves the origin
 * out. similarityOf tells whether circles survive a placement, and by how much they are scaled and
 * turned.
 */
import { angleOf } from "#foundation/basics/math/direction.ts";
import { add2, cross2, dot2, length2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";

/** Where the two axes and the origin go. */
export interface Transform2D {
  readonly x: Vec2;
  readonly y: Vec2;
  readonly origin: Vec2;
}

export const IDENTITY_2D: Transform2D = { x: [1, 0], y: [0, 1], origin: [0, 0] };

/**
 * With x at [0, 2] and y at [-2, 0], the vector [1, 3] becomes [0, 2] + [-6, 0] = [-6, 2].
 */
export const mapVector = ({ x, y }: Transform2D, vector: Vec2): Vec2 =>
  add2(scale2(x, vector[0]), scale2(y, vector[1]));

export const mapPoint = (transform: Transform2D, point: Vec2): Vec2 =>
  add2(mapVector(transform, point), transform.origin);

/** The inner one acts first. */
export const composed = (outer: Transform2D, inner: Transform2D): Transform2D => ({
  x: mapVector(outer, inner.x),
  y: mapVector(outer, inner.y),
  origin: mapPoint(outer, inner.origin),
});

interface Similarity {
  readonly scale: number;
  readonly rotation: number;
  readonly mirrors: boolean;
}

/** Null where circles don't stay circles. */
export function similarityOf({ x, y }: Transform2D): Similarity | null {
  const [scale, other] = [length2(x), length2(y)];
  // Both tolerances grow with the axes, so the answer doesn't depend on the drawing's size. Two
  // axes of length zero pass, with a scale of 0.
  const stretches = Math.abs(scale - other) > 1e-9 * Math.max(scale, other);
  if (stretches || Math.abs(dot2(x, y)) > 1e-9 * scale * other) return null;
  return { scale, rotation: angleOf(x), mirrors: cross2(x, y) < 0 };
}
