import { FILE_LIMIT_MS } from "../../full-library/client.ts";
import { shapeToBytes } from "../../full-library/shape-bytes.ts";
import type { ModelOperations } from "../../session/model-operations.ts";

/** Writes bodies to an IGES file, as trimmed surfaces or as solids; without names and colours. */
export const writeIges = (({ context: { oc, fullLibrary } }, shapes, options) => {
  const bodies = shapes.map((shape) => shapeToBytes(oc, shape));
  return fullLibrary.run("writeIges", [bodies, options], FILE_LIMIT_MS);
}) satisfies ModelOperations["writeIges"];
