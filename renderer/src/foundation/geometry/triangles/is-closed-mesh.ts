interface IndexedTriangles {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
}

/**
 * Whether every edge is run along as often one way as the other, corners being one where their numbers are. It adds up
 * hashes of the edges, which cancel then: that takes no table, and misses one open mesh in four billion.
 */
export function isClosedMesh({ positions, indices }: IndexedTriangles): boolean {
  // Adding zero makes -0 the same as 0.
  const bits = new Int32Array(positions.map((value) => value + 0).buffer);
  const corner = (at: number): number => {
    const start = 3 * (indices[at] ?? 0);
    return mix(mix(mix(1, bits[start] ?? 0), bits[start + 1] ?? 0), bits[start + 2] ?? 0);
  };
  let balance = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const a = corner(at);
    const b = corner(at + 1);
    const c = corner(at + 2);
    balance = (balance + edgeHash(a, b) + edgeHash(b, c) + edgeHash(c, a)) | 0;
  }
  return balance === 0;
}

const edgeHash = (from: number, to: number): number => mix(from, to) - mix(to, from);

function mix(hash: number, value: number): number {
  const first = Math.imul(Math.imul(hash, 0x9e3779b1) ^ value, 0x85ebca6b);
  const second = Math.imul(first ^ (first >>> 15), 0xc2b2ae35);
  return second ^ (second >>> 13);
}
