/*
 * Gives tests a second opinion on a CAD file: it has occt-import-js mesh the bytes, then works out
 * each mesh's box centre and volume from the triangles alone. The library is loaded through
 * `createRequire` and started once, while this module is being imported, so `judgedParts` itself
 * can stay synchronous.
 */
import { createRequire } from "node:module";

import { vecCross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

interface ImportedMesh {
  readonly name: string;
  readonly color?: Vec3;
  readonly attributes: { readonly position: { readonly array: readonly number[] } };
  readonly index: { readonly array: readonly number[] };
}

type ReadFile = (file: Uint8Array, options: object) => { readonly meshes?: readonly ImportedMesh[] };

export interface JudgedPart {
  readonly name: string;
  readonly volume: number;
  /** The middle of its box. */
  readonly middle: Vec3;
}

const start: (options: object) => Promise<{ ReadStepFile: ReadFile; ReadIgesFile: ReadFile }> = createRequire(
  import.meta.url,
)("occt-import-js");
const importer = await start({ print() {} });

const FINE = { linearDeflectionType: "bounding_box_ratio", linearDeflection: 0.0002, angularDeflection: 0.1 };

/** The parts of a file as another importer meshes them, with its own reading of the assembly structure. */
export function judgedParts(file: Uint8Array, format: "step" | "iges"): readonly JudgedPart[] {
  const { meshes = [] } = format === "step" ? importer.ReadStepFile(file, FINE) : importer.ReadIgesFile(file, FINE);
  return meshes.map(({ name, attributes: { position }, index }) => {
    // Writes out the corners triangle by triangle, so that three in a row make one triangle.
    // Vertex 2, for example, takes the numbers 6 to 8 of the position array.
    const corners = index.array.map((vertex): Vec3 => {
      const [x = 0, y = 0, z = 0] = position.array.slice(3 * vertex, 3 * vertex + 3);
      return [x, y, z];
    });
    const middleOf = (axis: 0 | 1 | 2): number =>
      (corners.reduce((least, corner) => Math.min(least, corner[axis]), Infinity) +
        corners.reduce((most, corner) => Math.max(most, corner[axis]), -Infinity)) /
      2;
    const middle: Vec3 = [middleOf(0), middleOf(1), middleOf(2)];
    // Past the end this gives the zero vector, so an incomplete last triangle adds no volume.
    const at = (corner: number): Vec3 => vecSub(corners[corner] ?? middle, middle);
    let volume = 0;
    for (let first = 0; first < corners.length; first += 3) {
      // The signed volume of the tetrahedron between the triangle and the middle. In a closed mesh
      // with its triangles wound outwards, the parts outside the solid cancel out.
      volume += vecDot(at(first), vecCross(at(first + 1), at(first + 2))) / 6;
    }
    return { name, volume, middle };
  });
}
