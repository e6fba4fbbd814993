interface IndexedTriangles {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
}

/**
 * Whether every edge is run along as often one way as the other, corners being one where their numbers are. It adds up
 * hashes of the edges, which cancel then: that takes no table, and misses one open mesh in four billion.
 */
export function isClosedMesh({ positions, indices }: IndexedTriangles): boolean {
  const corners = cornerHashes(positions);
  let balance = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const a = corners[indices[at] ?? 0] ?? 0;
    const b = corners[indices[at + 1] ?? 0] ?? 0;
    const c = corners[indices[at + 2] ?? 0] ?? 0;
    balance = (balance + edgeHash(a, b) + edgeHash(b, c) + edgeHash(c, a)) | 0;
  }
  return balance === 0;
}

/** Equal for corners in one point, whichever triangles they belong to. */
export function cornerHashes(positions: Float32Array): Int32Array {
  const bits = new Int32Array(positions.buffer, positions.byteOffset, positions.length);
  const hashes = new Int32Array(positions.length / 3);
  for (let corner = 0, at = 0; corner < hashes.length; corner += 1, at += 3) {
    hashes[corner] = mix(mix(mix(1, unsignedZero(bits[at])), unsignedZero(bits[at + 1])), unsignedZero(bits[at + 2]));
  }
  return hashes;
}

const MINUS_ZERO = 1 << 31;
const unsignedZero = (bits = 0): number => (bits === MINUS_ZERO ? 0 : bits);

const edgeHash = (from: number, to: number): number => mix(from, to) - mix(to, from);

function mix(hash: number, value: number): number {
  const first = Math.imul(Math.imul(hash, 0x9e3779b1) ^ value, 0x85ebca6b);
  const second = Math.imul(first ^ (first >>> 15), 0xc2b2ae35);
  return second ^ (second >>> 13);
}
