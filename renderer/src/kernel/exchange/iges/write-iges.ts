import { FILE_LIMIT_MS } from "../../full-library/client.ts";
import { shapeToBytes } from "../../full-library/shape-bytes.ts";
import type { TopoDS_Shape } from "../../library/oc.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import type { IgesExportOptions } from "../../protocol/export-options.ts";

/** Writes bodies to an IGES file, as trimmed surfaces or as solids; without names and colours. */
export function writeIges(
  { context: { oc, fullLibrary } }: { readonly context: KernelContext },
  shapes: readonly TopoDS_Shape[],
  options: IgesExportOptions,
): Promise<Uint8Array> {
  const bodies = shapes.map((shape) => shapeToBytes(oc, shape));
  return fullLibrary.run("writeIges", [bodies, options], FILE_LIMIT_MS);
}
