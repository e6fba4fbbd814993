/*
 * Turns a list of triples into a flat typed array and back.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Fills the array, which is far faster than flattening the list. */
export function writeTriples<Target extends Float32Array | Uint32Array>(
  target: Target,
  triples: readonly Vec3[],
): Target {
  // The target needs room for three numbers per triple beforehand, because a typed array silently
  // ignores writes past its end.
  let at = 0;
  for (const [first, second, third] of triples) {
    target[at] = first;
    target[at + 1] = second;
    target[at + 2] = third;
    at += 3;
  }
  return target;
}

export const triplesOf = (values: Float32Array | Uint32Array): readonly Vec3[] =>
  Array.from({ length: values.length / 3 }, (_, index) => [
    values[3 * index] ?? 0,
    values[3 * index + 1] ?? 0,
    values[3 * index + 2] ?? 0,
  ]);
