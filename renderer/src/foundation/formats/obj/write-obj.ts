/*
 * Writes meshes as the text of one OBJ file, with lengths in the chosen unit. After the comments,
 * each body follows as its name, its vertices, its normals if it has them, and its faces. Two
 * running counters carry over from body to body, because faces refer to positions and normals by
 * their number in the file.
 */
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { joinCorners } from "#foundation/geometry/triangles/join-corners.ts";

import { PRODUCER } from "../producer.ts";
import type { NamedMesh } from "../stl/ascii-stl.ts";
import { TextWriter } from "../text-writer.ts";

const UNIT_NAMES: Readonly<Record<DisplayUnit, string>> = {
  mm: "millimetres",
  cm: "centimetres",
  m: "metres",
  in: "inches",
  ft: "feet",
};

/**
 * A line break inside a name or note would otherwise begin a new statement.
 */
const oneLine = (text: string): string => text.replaceAll(/[\r\n]+/gu, " ");

/** An object for each mesh, without materials. The notes become comments. */
export function writeObjBytes(
  bodies: readonly NamedMesh[],
  unit: DisplayUnit,
  notes: readonly string[],
): Uint8Array<ArrayBuffer> {
  const out = new TextWriter();
  for (const comment of [PRODUCER, `Units: ${UNIT_NAMES[unit]}`, ...notes]) out.lines(`# ${oneLine(comment)}`);
  // Vertices and normals are each counted through the whole file, from 1.
  let firstVertex = 1;
  let firstNormal = 1;
  for (const [index, { name, mesh }] of bodies.entries()) {
    const { normals } = mesh;
    // Normals are used only if there is one for each vertex of the mesh as it came, before its
    // corners are joined.
    const hasNormals = normals.length === mesh.positions.length;
    // Faces share their vertices, or slicers would take the body for loose sheets; each keeps its normals.
    const { positions, indices, sourceTriangles } = joinCorners(mesh);
    out.lines(`o ${oneLine(name).trim() || `Body ${index + 1}`}`);
    writeVectors(out, "v", positions, UNIT_FACTORS[unit]);
    if (hasNormals) writeVectors(out, "vn", normals, 1);
    // Positions are looked up by the joined triangle, normals by the triangle it came from, since
    // only the original indices fit the list of normals.
    for (const [triangle, source] of sourceTriangles.entries()) {
      out.text("f");
      for (let corner = 0; corner < 3; corner++) {
        out.text(" ").integer(firstVertex + (indices[3 * triangle + corner] ?? 0));
        if (hasNormals) out.text("//").integer(firstNormal + (mesh.indices[3 * source + corner] ?? 0));
      }
      out.text("\n");
    }
    // After a body of 8 joined vertices and 24 normals, the next one starts at vertex 9 and normal
    // 25. Without normals nothing was written for them, so their counter has to stay.
    firstVertex += positions.length / 3;
    if (hasNormals) firstNormal += normals.length / 3;
  }
  return out.bytes();
}

/**
 * Positions are divided by the unit's factor; normals are directions and come with a divisor of 1.
 */
function writeVectors(out: TextWriter, keyword: string, vectors: Float32Array | Float64Array, divisor: number): void {
  for (let at = 0; at < vectors.length; at += 3) {
    out.text(keyword);
    for (let axis = 0; axis < 3; axis++) out.text(" ").decimal((vectors[at + axis] ?? 0) / divisor);
    out.text("\n");
  }
}
