import { vecCross, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

export interface NamedMesh {
  readonly name: string;
  readonly mesh: BodyMesh;
}

/** Writes each mesh as a solid of its own. */
export function writeAsciiStl(meshes: readonly NamedMesh[]): Uint8Array<ArrayBuffer> {
  const pieces = meshes.flatMap(({ name, mesh }) => {
    const solid = stlSolidName(name);
    return [`solid ${solid}\n`, ...facetTexts(mesh), `endsolid ${solid}\n`];
  });
  // All characters are plain ones, of a byte each.
  const bytes = new Uint8Array(pieces.reduce((size, piece) => size + piece.length, 0));
  const encoder = new TextEncoder();
  let at = 0;
  for (const piece of pieces) at += encoder.encodeInto(piece, bytes.subarray(at)).written;
  return bytes;
}

/** The name without blanks and without whatever is no plain character. */
export const stlSolidName = (name: string): string =>
  name.replaceAll(/[^!-~]+/gu, "_").replaceAll(/^_+|_+$/gu, "") || "body";

/** The texts of a large model together would be longer than a text can be. */
const TRIANGLES_IN_TEXT = 10_000;

function* facetTexts({ positions, indices }: BodyMesh): Generator<string, void> {
  const vertices = Array.from({ length: positions.length / 3 }, (_, index): Vec3 => {
    const [x = 0, y = 0, z = 0] = positions.subarray(3 * index, 3 * index + 3);
    return [x, y, z];
  });
  // Most of them belong to several triangles.
  const vertexTexts = vertices.map(numbers);
  let text = "";
  for (let at = 0; at < indices.length; at += 3) {
    const [a = 0, b = 0, c = 0] = indices.subarray(at, at + 3);
    text += `  facet normal ${numbers(normalOf(vertices[a], vertices[b], vertices[c]))}
    outer loop
      vertex ${vertexTexts[a]}
      vertex ${vertexTexts[b]}
      vertex ${vertexTexts[c]}
    endloop
  endfacet
`;
    if ((at / 3 + 1) % TRIANGLES_IN_TEXT === 0) {
      yield text;
      text = "";
    }
  }
  yield text;
}

const normalOf = (a: Vec3 = [0, 0, 0], b = a, c = a): Vec3 => vecNormalize(vecCross(vecSub(b, a), vecSub(c, a)));

const numbers = (vector: Vec3): string => vector.map(formatStlFloat).join(" ");

/** To the precision that programs read; zero has no sign. */
const formatStlFloat = (value: number): string => (Math.fround(value) || 0).toExponential(7);
