/*
 * Packs the text scene as the only file of a USDZ package, with its data aligned to 64 bytes, and
 * throws when there are no bodies.
 */
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";

import type { BodyWithMaterials } from "../mesh-files/export-material.ts";

import { writeUsda } from "./write-usda.ts";

/** Readers map the files of a package straight into memory. */
const ALIGNMENT = 64;

export function writeUsdz(bodies: readonly BodyWithMaterials[], unit: DisplayUnit = "mm"): Uint8Array<ArrayBuffer> {
  if (bodies.length === 0) throw new Error("Nothing to export: no bodies");
  return writeZip([{ path: "model.usda", data: writeUsda(bodies, unit) }], ALIGNMENT);
}
