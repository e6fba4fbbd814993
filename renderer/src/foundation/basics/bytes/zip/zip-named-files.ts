/*
 * Joins naming and packing: fileStems gets all names at once, so that it can keep them apart, and
 * its stems are matched to the data by position.
 */
import { fileStems } from "../../text/file-stem.ts";

import { writeZip } from "./write-zip.ts";

export interface NamedFile {
  readonly name: string;
  readonly data: Uint8Array;
}

/** Packs files named after what they hold. */
export function zipNamedFiles(files: readonly NamedFile[], extension: string): Uint8Array<ArrayBuffer> {
  const stems = fileStems(
    files.map(({ name }) => name),
    "Body",
  );
  return writeZip(files.map(({ data }, index) => ({ path: `${stems[index]}.${extension}`, data })));
}
