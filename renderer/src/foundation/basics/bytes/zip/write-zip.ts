import { crc32 } from "./crc32.ts";

export interface ZipEntry {
  readonly path: string;
  readonly data: Uint8Array;
}

const VERSION = 20;
/** From Unix, and a file that its owner may write: "unzip" reads names of other origin as DOS did, whatever we say. */
const MADE_BY = (3 << 8) | VERSION;
const ORDINARY_FILE = 0o100_644 * 2 ** 16;
const NAMES_IN_UTF8 = 0x08_00;
/** The first of January 2000, so that the same files make the same archive. */
const DATE = 0x28_21;

const LOCAL_HEADER = 30;
const DIRECTORY_RECORD = 46;
const END_RECORD = 22;

/** What an archive can count without the extensions that some programs can't read. */
const MAX_SIZE = 0xff_ff_ff_ff;
const MAX_ENTRIES = 0xff_ff;

/** An extra field of a header that holds nothing, after four bytes for this id and its size. */
const PADDING_FIELD = 0x19_86;

/** Packs files into an archive, without compressing them; with an alignment, each begins at a multiple of it. */
export function writeZip(entries: readonly ZipEntry[], alignment?: number): Uint8Array<ArrayBuffer> {
  let directoryAt = 0;
  const files = entries.map(({ path, data }) => {
    const name = new TextEncoder().encode(path);
    const nameEnd = directoryAt + LOCAL_HEADER + name.length;
    const padding = alignment === undefined ? 0 : alignment * Math.ceil((nameEnd + 4) / alignment) - nameEnd;
    directoryAt = nameEnd + padding + data.length;
    return { name, data, sum: crc32(data), nameEnd, padding };
  });
  const size = files.reduce((end, { name }) => end + DIRECTORY_RECORD + name.length, directoryAt) + END_RECORD;
  if (size > MAX_SIZE || files.length > MAX_ENTRIES) throw new Error("The files are too many or too large for a ZIP.");

  const archive = new Uint8Array(size);
  const view = new DataView(archive.buffer);
  let at = 0;
  let recordAt = directoryAt;
  for (const { name, data, sum, nameEnd, padding } of files) {
    // Both headers describe the file in the same words.
    const describe = (start: number): void => {
      view.setUint16(start, VERSION, true);
      view.setUint16(start + 2, NAMES_IN_UTF8, true);
      view.setUint16(start + 8, DATE, true);
      view.setUint32(start + 10, sum, true);
      view.setUint32(start + 14, data.length, true);
      view.setUint32(start + 18, data.length, true);
      view.setUint16(start + 22, name.length, true);
    };
    view.setUint32(recordAt, 0x02_01_4b_50, true);
    view.setUint16(recordAt + 4, MADE_BY, true);
    describe(recordAt + 6);
    view.setUint32(recordAt + 38, ORDINARY_FILE, true);
    view.setUint32(recordAt + 42, at, true);
    archive.set(name, recordAt + DIRECTORY_RECORD);
    recordAt += DIRECTORY_RECORD + name.length;

    view.setUint32(at, 0x04_03_4b_50, true);
    describe(at + 4);
    archive.set(name, at + LOCAL_HEADER);
    if (padding > 0) {
      view.setUint16(at + 28, padding, true);
      view.setUint16(nameEnd, PADDING_FIELD, true);
      view.setUint16(nameEnd + 2, padding - 4, true);
    }
    archive.set(data, nameEnd + padding);
    at = nameEnd + padding + data.length;
  }
  view.setUint32(recordAt, 0x06_05_4b_50, true);
  view.setUint16(recordAt + 8, files.length, true);
  view.setUint16(recordAt + 10, files.length, true);
  view.setUint32(recordAt + 12, recordAt - directoryAt, true);
  view.setUint32(recordAt + 16, directoryAt, true);
  return archive;
}
