import { fileStem } from "../../text/file-stem.ts";

import { writeZip } from "./write-zip.ts";

export interface NamedFile {
  readonly name: string;
  readonly data: Uint8Array;
}

/** Packs files named after what they hold. Each gets a name of its own, on systems that don't tell case apart too. */
export function zipNamedFiles(files: readonly NamedFile[], extension: string): Uint8Array<ArrayBuffer> {
  const taken = new Set<string>();
  const freeStem = (name: string): string => {
    const stem = fileStem(name, "Body");
    let free = stem;
    for (let count = 2; taken.has(free.toLowerCase()); count += 1) free = `${stem} (${count})`;
    taken.add(free.toLowerCase());
    return free;
  };
  return writeZip(files.map(({ name, data }) => ({ path: `${freeStem(name)}.${extension}`, data })));
}
