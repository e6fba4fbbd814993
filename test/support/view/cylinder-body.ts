/** An upright cylinder as the kernel hands it to the 3D view, made without the kernel. */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

interface CylinderSize {
  readonly radius: number;
  readonly height: number;
  /** How many flat strips approximate the wall, and how many rows each has. */
  readonly sides: number;
  readonly rows: number;
}

/**
 * The same for each face, whatever the size or place of the cylinder; no centroid or area is
 * computed.
 */
const WHERE: Pick<ResultFace, "aliases" | "centroid" | "area" | "adjacentFaces"> = {
  aliases: [],
  centroid: [0, 0, 0],
  area: 1,
  adjacentFaces: 2,
};

/**
 * A curved wall has no single normal, hence null. Among plane faces only the key "top" looks up.
 */
const face = (
  key: string,
  surface: ResultFace["surface"],
  triangleStart: number,
  triangleCount: number,
  edgeIndices: readonly number[],
): ResultFace => ({
  ...WHERE,
  key,
  surface,
  normal: surface === "plane" ? [0, 0, key === "top" ? 1 : -1] : null,
  triangleStart,
  triangleCount,
  edgeIndices,
});

/** Upright on its centre: the faces "bottom", "top" and "wall", and the edges "bottom|wall" and "top|wall". */
export function cylinderBody(
  id: string,
  [x, y, z]: Vec3 = [0, 0, 0],
  { radius, height, sides, rows }: CylinderSize = { radius: 5, height: 10, sides: 12, rows: 1 },
  fields: Partial<ResultBody> = {},
): ResultBody {
  const positions: number[] = [];
  const normals: number[] = [];
  const indices: number[] = [];
  // Step `sides` is a full turn and comes back to step 0, up to rounding, which closes the edges
  // below.
  const rim = (step: number): readonly [number, number] => {
    const angle = (2 * Math.PI * step) / sides;
    return [Math.cos(angle), Math.sin(angle)];
  };
  // The bottom comes first, then the top, to match the order of `faces`.
  for (const [level, up] of [
    [z, -1],
    [z + height, 1],
  ] as const) {
    // The cap is a fan around its first vertex, so triangles start at step 2. The bottom swaps the
    // last two corners so that it faces down.
    const first = positions.length / 3;
    for (let step = 0; step < sides; step += 1) {
      const [cos, sin] = rim(step);
      positions.push(x + radius * cos, y + radius * sin, level);
      normals.push(0, 0, up);
      if (step > 1)
        indices.push(first, ...(up > 0 ? [first + step - 1, first + step] : [first + step, first + step - 1]));
    }
  }
  // The wall gets vertices of its own, because its normals point outwards and those of the caps
  // along Z.
  const first = positions.length / 3;
  for (let row = 0; row <= rows; row += 1) {
    for (let step = 0; step < sides; step += 1) {
      const [cos, sin] = rim(step);
      positions.push(x + radius * cos, y + radius * sin, z + (height * row) / rows);
      normals.push(cos, sin, 0);
      // The last ring only closes the row beneath it; triangles from here would point past the
      // vertices.
      if (row === rows) continue;
      // The remainder joins the last strip to the first: with 12 sides, step 11 has step 0 as its
      // neighbour.
      const [here, next] = [first + row * sides + step, first + row * sides + ((step + 1) % sides)];
      indices.push(here, next, next + sides, here, next + sides, here + sides);
    }
  }
  // A fan over n corners has n - 2 triangles, so `sides` must be at least 3.
  const capTriangles = sides - 2;
  // The 2 is the wall's place in `faces`. The length is that of the true circle, while the
  // segments follow the flat strips, two points for each.
  const edge = (key: string, cap: number, level: number): ResultEdge => ({
    key,
    faceIndices: [cap, 2],
    curve: "circle",
    midpoint: [x, y, level],
    length: 2 * Math.PI * radius,
    direction: null,
    radius,
    segments: Float32Array.from(
      Array.from({ length: sides }, (_, step) =>
        [rim(step), rim(step + 1)].flatMap(([cos, sin]) => [x + radius * cos, y + radius * sin, level]),
      ).flat(),
    ),
  });
  // The ranges must follow the order in which the triangles were pushed. With 12 sides and one
  // row, the bottom has 0 to 9, the top 10 to 19 and the wall 20 to 43.
  const faces = [
    face("bottom", "plane", 0, capTriangles, [0]),
    face("top", "plane", capTriangles, capTriangles, [1]),
    face("wall", "cylinder", 2 * capTriangles, 2 * sides * rows, [0, 1]),
  ];
  // Bounds and volume are those of the ideal cylinder, so the volume is somewhat larger than what
  // the mesh encloses.
  return {
    id,
    name: id,
    color: "#808080",
    createdBy: "step",
    min: [x - radius, y - radius, z],
    max: [x + radius, y + radius, z + height],
    volume: Math.PI * radius ** 2 * height,
    valid: true,
    mesh: {
      positions: Float32Array.from(positions),
      normals: Float32Array.from(normals),
      indices: Uint32Array.from(indices),
      triangleFaces: Uint32Array.from(
        faces.flatMap(({ triangleCount }, index) => Array.from({ length: triangleCount }, () => index)),
      ),
    },
    faces,
    edges: [edge("bottom|wall", 0, z), edge("top|wall", 1, z + height)],
    ...fields,
  };
}
