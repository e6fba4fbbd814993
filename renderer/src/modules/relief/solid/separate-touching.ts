import { anyPerpendicular, vecCross, vecDot, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { nextCorner, pointOf, type IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

// A corner is a place in the list of indices; it also stands for the edge that leaves it.
/** Where material touches along an edge, as two squares do at a corner, each side gets vertices of its own. */
export function separateTouching(mesh: IndexedMesh): IndexedMesh {
  const { positions, indices } = mesh;
  const vertexAt = (corner: number): number => indices[corner] ?? 0;
  const edges = new Map<number, number[]>();
  for (let corner = 0; corner < indices.length; corner++) {
    const [from, to] = [vertexAt(corner), vertexAt(nextCorner(corner))];
    const key = Math.min(from, to) * positions.length + Math.max(from, to);
    edges.set(key, [...(edges.get(key) ?? []), corner]);
  }

  // For each corner, that of the next triangle around its vertex.
  const around = indices.map((_, corner) => corner);
  for (const corners of edges.values()) {
    const start = vertexAt(corners[0] ?? 0);
    const sorted = corners.length > 2 ? inTurn(mesh, corners) : corners;
    for (const [at, corner] of sorted.entries()) {
      // The material of a triangle that runs along the edge lies towards the one before it.
      const partner = sorted.at(at - 1) ?? corner;
      if (vertexAt(corner) !== start || vertexAt(partner) === start) continue;
      around[corner] = nextCorner(partner);
      around[partner] = nextCorner(corner);
    }
  }

  const numbers = new Int32Array(indices.length).fill(-1);
  const separate: number[] = [];
  for (let first = 0; first < numbers.length; first++) {
    if (numbers[first] !== -1) continue;
    const number = separate.push(...pointOf(mesh, vertexAt(first))) / 3 - 1;
    for (let corner = first; numbers[corner] === -1; corner = around[corner] ?? first) numbers[corner] = number;
  }
  return { positions: new Float32Array(separate), indices: new Uint32Array(numbers.buffer) };
}

/** The triangles at one edge, counter-clockwise about the direction that it has in the first. */
function inTurn(mesh: IndexedMesh, corners: readonly number[]): readonly number[] {
  const point = (corner: number) => pointOf(mesh, mesh.indices[corner] ?? 0);
  const first = corners[0] ?? 0;
  const axis = vecNormalize(vecSub(point(nextCorner(first)), point(first)));
  const x = anyPerpendicular(axis);
  const y = vecCross(axis, x);
  const angleOf = (corner: number): number => {
    const outwards = vecSub(point(nextCorner(nextCorner(corner))), point(first));
    return Math.atan2(vecDot(outwards, y), vecDot(outwards, x));
  };
  return corners.toSorted((a, b) => angleOf(a) - angleOf(b));
}
