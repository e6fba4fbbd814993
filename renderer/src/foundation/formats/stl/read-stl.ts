/*
 * Turns the bytes of an STL file into a mesh, telling the binary form from the text form by its
 * length alone. Both readers gather the nine coordinates of one triangle in a reused array, hand
 * them to a `MeshAccumulator` and answer what its `finish` gives.
 */
import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

import type { ParsedMesh } from "../mesh-files/imported-mesh-file.ts";
import { MeshAccumulator } from "../mesh-files/mesh-accumulator.ts";

const COUNT_AT = 80;
const RECORDS_AT = 84;
const RECORD_BYTES = 50;
const NORMAL_BYTES = 12;

/** The normals that a file states are never used: the order of the corners tells. */
export function readStl(bytes: Uint8Array): ParsedMesh {
  if (bytes.length < "solid".length) throw new Error("File is too small to be an STL file.");
  const view = dataViewOf(bytes);
  return isBinaryStl(view) ? readBinaryStl(view) : readAsciiStl(new TextDecoder().decode(bytes));
}

/** Many binary files begin with "solid" too, so only the size tells. */
const isBinaryStl = (view: DataView): boolean =>
  view.byteLength >= RECORDS_AT && view.byteLength === RECORDS_AT + RECORD_BYTES * view.getUint32(COUNT_AT, true);

function readBinaryStl(view: DataView): ParsedMesh {
  // The size test has already shown that this count matches the records.
  const mesh = new MeshAccumulator(view.getUint32(COUNT_AT, true));
  const corners = new Float64Array(9);
  for (let record = RECORDS_AT; record < view.byteLength; record += RECORD_BYTES) {
    // The corners of the first record take bytes 96 to 131; the two bytes after them are skipped.
    for (let at = 0; at < 9; at++) corners[at] = view.getFloat32(record + NORMAL_BYTES + 4 * at, true);
    mesh.add(corners, 0, 1, 2);
  }
  return mesh.finish();
}

function readAsciiStl(text: string): ParsedMesh {
  const mesh = new MeshAccumulator();
  const corners = new Float64Array(9);
  let end = 0;
  // The lookahead passes over a solid named "vertex", where the next word is "facet" and no
  // number.
  for (const [, x, y, z] of text.matchAll(/vertex\s+(?!facet)(\S+)\s+(\S+)\s+(\S+)/gi)) {
    corners[end++] = Number(x);
    corners[end++] = Number(y);
    corners[end++] = Number(z);
    // Nine numbers make a triangle; fewer left over at the end add none.
    end %= corners.length;
    if (end === 0) mesh.add(corners, 0, 1, 2);
  }
  return mesh.finish();
}
