/** A point or vector in a plane. */
export type Vec2 = readonly [x: number, y: number];

/** [min x, min y, max x, max y]. */
export type Box2 = readonly [minX: number, minY: number, maxX: number, maxY: number];

export const add2 = (a: Vec2, b: Vec2): Vec2 => [a[0] + b[0], a[1] + b[1]];
export const sub2 = (a: Vec2, b: Vec2): Vec2 => [a[0] - b[0], a[1] - b[1]];
export const scale2 = (a: Vec2, factor: number): Vec2 => [a[0] * factor, a[1] * factor];
export const dot2 = (a: Vec2, b: Vec2): number => a[0] * b[0] + a[1] * b[1];

/** The z component of a × b: positive when b lies to the left of a. */
export const cross2 = (a: Vec2, b: Vec2): number => a[0] * b[1] - a[1] * b[0];
export const length2 = (a: Vec2): number => Math.sqrt(dot2(a, a));
export const dist2 = (a: Vec2, b: Vec2): number => length2(sub2(a, b));

/** A zero vector stays zero. */
export function normalize2(a: Vec2): Vec2 {
  const length = length2(a) || 1;
  return [a[0] / length, a[1] / length];
}
