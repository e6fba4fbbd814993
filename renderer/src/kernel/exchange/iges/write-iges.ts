import { FILE_LIMIT_MS } from "#kernel/full-library/client.ts";
import { shapeToBytes } from "#kernel/full-library/shape-bytes.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { IgesExportOptions } from "#kernel/protocol/export-options.ts";

/** Writes bodies to an IGES file, as trimmed surfaces or as solids; without names and colours. */
export function writeIges(
  { context: { oc, fullLibrary } }: { readonly context: KernelContext },
  shapes: readonly TopoDS_Shape[],
  options: IgesExportOptions,
): Promise<Uint8Array> {
  const bodies = shapes.map((shape) => shapeToBytes(oc, shape));
  return fullLibrary.run("writeIges", [bodies, options], FILE_LIMIT_MS);
}
