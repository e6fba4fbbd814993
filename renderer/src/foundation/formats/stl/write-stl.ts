import { PRODUCER } from "../producer.ts";

import { writeAsciiStl, type NamedMesh } from "./ascii-stl.ts";
import { writeBinaryStl } from "./binary-stl.ts";

/**
 * Writes an STL file: a text with a solid for each mesh, or the smaller binary form, which holds a single solid and a
 * header to say something about it. By default that is the name of the one mesh.
 */
export function stlBytes(
  meshes: readonly NamedMesh[],
  format: "binary" | "ascii" = "binary",
  header?: string,
): Uint8Array<ArrayBuffer> {
  if (format === "ascii") return writeAsciiStl(meshes);
  const [only, another] = meshes;
  const title = header ?? ((!another && only?.name) || PRODUCER);
  return writeBinaryStl(
    meshes.map(({ mesh }) => mesh),
    // Programs take a file that begins with this word for a text.
    /^\s*solid/iu.test(title) ? `${PRODUCER}: ${title}` : title,
  );
}
