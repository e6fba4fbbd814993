export interface WeldedVertices {
  /** Each place once, in the order in which they first come. */
  readonly positions: Float32Array;
  /** For each vertex that was given, its place. */
  readonly ids: Uint32Array;
}

const EMPTY = -1;

/** Joins the vertices whose coordinates are the very same numbers. */
export function weldExact(source: Float32Array): WeldedVertices {
  const ids = new Uint32Array(Math.floor(source.length / 3));
  const positions = new Float32Array(3 * ids.length);
  const bits = new Int32Array(positions.buffer);
  const table = new Int32Array(2 ** Math.ceil(Math.log2(2 * ids.length + 1))).fill(EMPTY);
  const mask = table.length - 1;
  let unique = 0;
  for (let vertex = 0; vertex < ids.length; vertex++) {
    // Written where it would go if it were new. Adding zero makes -0 the same as 0.
    for (let axis = 0; axis < 3; axis++) positions[3 * unique + axis] = (source[3 * vertex + axis] ?? 0) + 0;
    const x = bits[3 * unique] ?? 0;
    const y = bits[3 * unique + 1] ?? 0;
    const z = bits[3 * unique + 2] ?? 0;
    let slot = mixed(mixed(mixed(x) ^ y) ^ z) & mask;
    let id = table[slot] ?? EMPTY;
    while (id !== EMPTY && (bits[3 * id] !== x || bits[3 * id + 1] !== y || bits[3 * id + 2] !== z)) {
      slot = (slot + 1) & mask;
      id = table[slot] ?? EMPTY;
    }
    if (id === EMPTY) id = table[slot] = unique++;
    ids[vertex] = id;
  }
  return { positions: positions.slice(0, 3 * unique), ids };
}

/** Round coordinates such as 12.5 have only zeros in the low bits, which choose the slot. */
function mixed(bits: number): number {
  const hash = Math.imul(bits ^ (bits >>> 16), 0x85ebca6b);
  return hash ^ (hash >>> 13);
}
