import type * as Library from "@node-projects/acad-ts";

import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

type Reader = Library.DwgStreamReaderBase;

// All far beyond what sound files have.
const BYTES_OUTSIDE = 1024;
const LARGEST_PAGE = 2 ** 23;
const LARGEST_PACKED_PAGE = 2 ** 18;
const LARGEST_SECTION = 2 ** 29;
const MOST_PAGES = 2 ** 16;

/** The type of the page that lists the sections; it stands first in the 20 bytes before the page's data. */
const SECTION_MAP = 0x41_63_00_3b;
const PACKED = 2;
const END_OF_PAGE = 0x11;

export const DAMAGED = "its data is damaged";
const damaged = (): Error => new Error(DAMAGED);

/**
 * The library believes every size and count in a file, and reads zeros outside it: one damaged byte keeps it busy
 * for hours, or fills the memory. With these checks it gives up the object, or the file.
 */
export function guardReader({ DwgStreamReaderBase, DwgLZ77AC18Decompressor }: typeof Library): void {
  for (const method of ["readByte", "advanceByte", "readBytes"] as const) {
    const read: (this: Reader, length: number) => unknown = DwgStreamReaderBase.prototype[method];
    Object.defineProperty(DwgStreamReaderBase.prototype, method, {
      value(this: Reader, length = 1) {
        const outside = Math.max(-this.position, this.position + length - this.stream.length);
        if (!(outside <= BYTES_OUTSIDE)) throw damaged();
        return read.call(this, length);
      },
    });
  }
  const decompress = DwgLZ77AC18Decompressor.decompress.bind(DwgLZ77AC18Decompressor);
  DwgLZ77AC18Decompressor.decompress = (file, at, size) => {
    if (size > LARGEST_PAGE || !(at >= 20 && at < file.length)) throw damaged();
    const page = decompress(file, at, size);
    if (dataViewOf(file).getUint32(at - 20, true) === SECTION_MAP) checkSectionMap(dataViewOf(page));
    return page;
  };
}

/** Each page tells where in its section it lies, and the library makes empty pages for all that comes before. */
function checkSectionMap(map: DataView): void {
  let at = 20;
  for (let sections = map.getInt32(0, true); sections > 0; sections--) {
    const pageSize = map.getInt32(at + 12, true);
    const pages = map.getInt32(at + 8, true);
    const largest = map.getInt32(at + 20, true) === PACKED ? LARGEST_PACKED_PAGE : LARGEST_PAGE;
    at += 96;
    for (let page = 0; page < pages; page++, at += 16) {
      const offset = Number(map.getBigUint64(at + 8, true));
      if (pageSize > largest || offset > Math.min(LARGEST_SECTION, MOST_PAGES * pageSize)) throw damaged();
    }
  }
}

/** The library's own copy of a file. It unpacks until it meets the mark of an end, however far beyond the file. */
export function guardedCopy(file: Uint8Array): ArrayBuffer {
  const copy = new Uint8Array(file.length + 16).fill(END_OF_PAGE, file.length);
  copy.set(file);
  return copy.buffer;
}
