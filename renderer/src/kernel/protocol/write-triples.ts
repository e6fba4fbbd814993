/*
 * Converts between lists of points and flat typed arrays in which each point takes three places in
 * a row.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** Fills the array, which is far faster than flattening the list. */
export function writeTriples<Target extends Float32Array | Uint32Array>(
  target: Target,
  triples: readonly Vec3[],
): Target {
  let at = 0;
  for (const [first, second, third] of triples) {
    // The target needs three places for each triple; a typed array ignores writes past its end.
    target[at] = first;
    target[at + 1] = second;
    target[at + 2] = third;
    at += 3;
  }
  return target;
}

export function triplesOf(values: Float32Array | Float64Array | Uint32Array): readonly Vec3[] {
  const triples: Vec3[] = [];
  for (let at = 0; at < values.length; at += 3) {
    // A length that is no multiple of 3 is filled up with zeros: four values give two triples, the
    // second ending in 0, 0.
    triples.push([values[at] ?? 0, values[at + 1] ?? 0, values[at + 2] ?? 0]);
  }
  return triples;
}
