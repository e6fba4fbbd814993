import { crc32 } from "./crc32.ts";

export interface ZipEntry {
  readonly path: string;
  readonly data: Uint8Array;
}

const VERSION = 20;
const NAMES_IN_UTF8 = 0x08_00;
/** The first of January 2000, so that the same files make the same archive. */
const DATE = 0x28_21;

const LOCAL_HEADER = 30;
const DIRECTORY_RECORD = 46;
const END_RECORD = 22;

/** What an archive can count without the extensions that some programs can't read. */
const MAX_SIZE = 0xff_ff_ff_ff;
const MAX_ENTRIES = 0xff_ff;

/** Packs files into an archive, without compressing them. */
export function writeZip(entries: readonly ZipEntry[]): Uint8Array<ArrayBuffer> {
  const files = entries.map(({ path, data }) => ({ name: new TextEncoder().encode(path), data, sum: crc32(data) }));
  const sizeOf = (header: number): number => files.reduce((size, { name }) => size + header + name.length, 0);
  const directoryAt = files.reduce((size, { data }) => size + data.length, sizeOf(LOCAL_HEADER));
  const size = directoryAt + sizeOf(DIRECTORY_RECORD) + END_RECORD;
  if (size > MAX_SIZE || files.length > MAX_ENTRIES) throw new Error("The files are too many or too large for a ZIP.");

  const archive = new Uint8Array(size);
  const view = new DataView(archive.buffer);
  let at = 0;
  let recordAt = directoryAt;
  for (const { name, data, sum } of files) {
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
    view.setUint16(recordAt + 4, VERSION, true);
    describe(recordAt + 6);
    view.setUint32(recordAt + 42, at, true);
    archive.set(name, recordAt + DIRECTORY_RECORD);
    recordAt += DIRECTORY_RECORD + name.length;

    view.setUint32(at, 0x04_03_4b_50, true);
    describe(at + 4);
    archive.set(name, at + LOCAL_HEADER);
    archive.set(data, at + LOCAL_HEADER + name.length);
    at += LOCAL_HEADER + name.length + data.length;
  }
  view.setUint32(recordAt, 0x06_05_4b_50, true);
  view.setUint16(recordAt + 8, files.length, true);
  view.setUint16(recordAt + 10, files.length, true);
  view.setUint32(recordAt + 12, recordAt - directoryAt, true);
  view.setUint32(recordAt + 16, directoryAt, true);
  return archive;
}
