import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/**
 * Without the triangles that two faces have in common, back to back: they enclose nothing, but their edges would have
 * four sides. Where a fillet runs out along a round wall, both faces span the same corners of the border between them.
 */
export function withoutFins(mesh: BodyMesh): BodyMesh {
  const { positions, indices, triangleFaces } = mesh;
  const bits = new Uint32Array(positions.buffer, positions.byteOffset, positions.length);
  const hashOf = (corner: number): number => {
    const at = 3 * (indices[corner] ?? 0);
    const hash =
      Math.imul(Math.imul(bits[at] ?? 0, 0x9e3779b1) ^ (bits[at + 1] ?? 0), 0x85ebca6b) ^ (bits[at + 2] ?? 0);
    return Math.imul(hash ^ (hash >>> 15), 0xc2b2ae35);
  };
  const isOnePoint = (corner: number, other: number): boolean => {
    const [a, b] = [3 * (indices[corner] ?? 0), 3 * (indices[other] ?? 0)];
    return bits[a] === bits[b] && bits[a + 1] === bits[b + 1] && bits[a + 2] === bits[b + 2];
  };
  const areBackToBack = (first: number, second: number): boolean => {
    for (let turn = 0; turn < 3; turn += 1) {
      const [next, last] = [(turn + 2) % 3, (turn + 1) % 3];
      const isTurned = isOnePoint(first, second + turn) && isOnePoint(first + 1, second + next);
      if (isTurned && isOnePoint(first + 2, second + last)) return true;
    }
    return false;
  };

  // An open hash table of the triangles, plus one: a Map would take ten times as long.
  const mask = 2 ** Math.ceil(Math.log2((2 * indices.length) / 3 + 1)) - 1;
  const table = new Uint32Array(mask + 1);
  const fins = new Set<number>();
  for (let corner = 0; corner < indices.length; corner += 3) {
    const hash = hashOf(corner) + hashOf(corner + 1) + hashOf(corner + 2);
    for (let slot = (hash ^ (hash >>> 15)) & mask; ; slot = (slot + 1) & mask) {
      const other = (table[slot] ?? 0) - 1;
      if (other < 0) {
        table[slot] = corner + 1;
        break;
      }
      // Where a face is folded there may be a third one, which closes the mesh.
      if (fins.has(other / 3) || !areBackToBack(other, corner)) continue;
      fins.add(other / 3).add(corner / 3);
      break;
    }
  }
  if (fins.size === 0) return mesh;
  return {
    ...mesh,
    indices: indices.filter((_, corner) => !fins.has(Math.floor(corner / 3))),
    triangleFaces: triangleFaces.filter((_, triangle) => !fins.has(triangle)),
  };
}
