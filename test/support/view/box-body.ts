/** An upright box as the kernel hands it to the 3D view, with its faces and edges, made without the kernel. */
import { vecAdd, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

/** Named by the way they look. */
const FACES: readonly (readonly [key: string, normal: Vec3])[] = [
  ["-x", [-1, 0, 0]],
  ["+x", [1, 0, 0]],
  ["-y", [0, -1, 0]],
  ["+y", [0, 1, 0]],
  ["-z", [0, 0, -1]],
  ["+z", [0, 0, 1]],
];

/** The corners around the middle of a face, as multiples of half the size, anticlockwise from outside. */
function cornersOf(normal: Vec3): readonly Vec3[] {
  // Shifting the components gives an axis at right angles to the normal: [1, 0, 0] leads to u =
  // [0, 0, 1] and v = [0, -1, 0]. Since v comes from the signed normal, it flips for the opposite
  // face, which keeps the corners anticlockwise from outside there too.
  const u: Vec3 = [Math.abs(normal[1]), Math.abs(normal[2]), Math.abs(normal[0])];
  const v = vecCross(normal, u);
  return (
    [
      [-1, -1],
      [1, -1],
      [1, 1],
      [-1, 1],
    ] as const
  ).map(([a, b]) => vecAdd(normal, vecAdd(vecScale(u, a), vecScale(v, b))));
}

/** The edges are named by their two faces, such as "+x|+z". */
export function boxBody(id: string, min: Vec3, max: Vec3, fields: Partial<ResultBody> = {}): ResultBody {
  const middle = vecScale(vecAdd(min, max), 0.5);
  const half = vecScale(vecSub(max, min), 0.5);
  // Maps a cube from -1 to 1 onto the box. For a box from [0, 0, 0] to [10, 4, 2], [1, 0, -1]
  // becomes [10, 2, 0].
  const at = ([x, y, z]: Vec3): Vec3 => vecAdd(middle, [x * half[0], y * half[1], z * half[2]]);
  // Starting after i takes each pair of faces once: 15 pairs, less 3 opposite ones, leave 12
  // edges.
  const edges: ResultEdge[] = FACES.flatMap(([firstKey, first], i) =>
    FACES.slice(i + 1).flatMap(([secondKey, second], j) => {
      // Two different faces have a product other than 0 only if they are opposite, and those share
      // no edge.
      if (vecDot(first, second) !== 0) return [];
      const along = vecCross(first, second);
      // The sum of both normals is the middle of the edge, and one step along either way is a
      // corner. For "+x|+z" the ends are [1, 1, 1] and [1, -1, 1] before scaling.
      const [from, to] = [-1, 1].map((end) => at(vecAdd(vecAdd(first, second), vecScale(along, end))));
      if (!from || !to) return [];
      const edge: ResultEdge = {
        key: `${firstKey}|${secondKey}`,
        faceIndices: [i, i + 1 + j],
        curve: "line",
        midpoint: at(vecAdd(first, second)),
        length: Math.hypot(...vecSub(to, from)),
        direction: along,
        radius: null,
        segments: Float32Array.of(...from, ...to),
      };
      return [edge];
    }),
  );
  // The triangle ranges rely on the mesh below listing two triangles a face in the order of FACES.
  const faces: ResultFace[] = FACES.map(([key, normal], index) => {
    const [a, b, c] = cornersOf(normal).map(at);
    return {
      key,
      aliases: [],
      surface: "plane",
      normal,
      centroid: at(normal),
      area: a && b && c ? Math.hypot(...vecSub(b, a)) * Math.hypot(...vecSub(c, b)) : 0,
      triangleStart: 2 * index,
      triangleCount: 2,
      edgeIndices: edges.flatMap(({ faceIndices }, edge) => (faceIndices.includes(index) ? [edge] : [])),
      adjacentFaces: 4,
    };
  });
  // Faces share no vertices, since each corner needs the normal of its own face. Face 2 therefore
  // uses vertices 8 to 11. Overriding `min` or `max` through `fields` doesn't move the mesh, faces
  // or edges.
  return {
    id,
    name: id,
    color: "#808080",
    createdBy: "step",
    min,
    max,
    volume: 8 * half[0] * half[1] * half[2],
    valid: true,
    mesh: {
      positions: Float32Array.from(FACES.flatMap(([, normal]) => cornersOf(normal).flatMap((corner) => at(corner)))),
      normals: Float32Array.from(FACES.flatMap(([, normal]) => [normal, normal, normal, normal].flat())),
      indices: Uint32Array.from(FACES.flatMap((_, face) => [0, 1, 2, 0, 2, 3].map((corner) => 4 * face + corner))),
      triangleFaces: Uint32Array.from(FACES.flatMap((_, face) => [face, face])),
    },
    faces,
    edges,
    ...fields,
  };
}
