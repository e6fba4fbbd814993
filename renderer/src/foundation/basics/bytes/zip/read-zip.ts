/*
 * Reads ZIP archives in two steps. The directory at the end of the archive is found and turned
 * into a map of entries, without unpacking anything; an entry from that map is then unpacked from
 * the same bytes when it is asked for. Numbers too large for 32 bits are taken from the ZIP64
 * records and fields. Signatures and bounds are checked before a record is read, so that a damaged
 * archive gives an error that tells what is wrong.
 */
import { dataViewOf } from "../data-view-of.ts";
import { inflate } from "../inflate.ts";

/** Where a file stands in an archive. */
export interface PackedEntry {
  readonly name: string;
  readonly method: number;
  readonly compressedSize: number;
  /**
   * Once unpacked. It is both the limit for inflating and the length that the result must have.
   */
  readonly size: number;
  /** Of its local header. */
  readonly offset: number;
}

const SIGNATURE = {
  local: 0x04_03_4b_50,
  directory: 0x02_01_4b_50,
  end: 0x06_05_4b_50,
  wideEnd: 0x06_06_4b_50,
  wideEndLocator: 0x07_06_4b_50,
};
/**
 * The fixed part of each record in bytes, without the names, extra fields and comments that may
 * follow.
 */
const LENGTH = { local: 30, directory: 46, end: 22, wideEnd: 56, wideEndLocator: 20 };
const LONGEST_COMMENT = 0xff_ff;
const [STORED, DEFLATED] = [0, 8];

/** Stands for a number that is given with 64 bits elsewhere. Some libraries write all archives so, however small. */
const SEE_ZIP64 = 0xff_ff_ff_ff;
const ZIP64_FIELD = 1;

const DAMAGED = "ZIP central directory is damaged";

/**
 * A double holds integers exactly up to 2 ** 53; larger ones are rounded.
 */
const wideAt = (view: DataView, at: number): number => Number(view.getBigUint64(at, true));

/**
 * The bounds come first, since getUint32 throws a RangeError of its own outside the view.
 */
const holds = (view: DataView, at: number, record: keyof typeof SIGNATURE): boolean =>
  at >= 0 && at + LENGTH[record] <= view.byteLength && view.getUint32(at, true) === SIGNATURE[record];

/** By name, without leading slashes. */
export function readZipDirectory(bytes: Uint8Array): ReadonlyMap<string, PackedEntry> {
  const view = dataViewOf(bytes);
  if (!holds(view, 0, "local")) throw new Error("Not a ZIP package");
  const { count, start } = findDirectory(view);
  const entries = new Map<string, PackedEntry>();
  // The count comes from the archive, so each turn must find a signature; a count that is too high
  // ends in an error.
  for (let at = start, left = count; left > 0; left--) {
    if (!holds(view, at, "directory")) throw new Error(DAMAGED);
    const nameAt = at + LENGTH.directory;
    const extraAt = nameAt + view.getUint16(at + 28, true);
    const commentAt = extraAt + view.getUint16(at + 30, true);
    const name = new TextDecoder().decode(bytes.subarray(nameAt, extraAt)).replace(/^\/+/u, "");
    if (view.getUint16(at + 8, true) & 1) throw new Error(`"${name}" is encrypted`);

    const wide = wideNumbers(dataViewOf(bytes.subarray(extraAt, commentAt)));
    const numberAt = (offset: number): number => {
      const narrow = view.getUint32(at + offset, true);
      return narrow === SEE_ZIP64 ? (wide.shift() ?? narrow) : narrow;
    };
    // In the order in which the wide numbers stand.
    const [size, compressedSize, offset] = [numberAt(24), numberAt(20), numberAt(42)];
    // Of several entries with one name, the last one stays.
    entries.set(name, { name, method: view.getUint16(at + 10, true), compressedSize, size, offset });
    at = commentAt + view.getUint16(at + 32, true);
  }
  return entries;
}

function findDirectory(view: DataView): { readonly count: number; readonly start: number } {
  const last = view.byteLength - LENGTH.end;
  // Searches backwards, since a comment of up to 65,535 bytes may follow the end record. An
  // archive without a comment is found on the first turn.
  for (let at = last; at >= Math.max(0, last - LONGEST_COMMENT); at--) {
    if (!holds(view, at, "end")) continue;
    // The locator, if there is one, stands directly before the end record.
    const locatorAt = at - LENGTH.wideEndLocator;
    if (!holds(view, locatorAt, "wideEndLocator")) {
      return { count: view.getUint16(at + 10, true), start: view.getUint32(at + 16, true) };
    }
    // The locator only tells where the wide end record stands; count and start are then read from
    // there with 64 bits.
    const wideEndAt = wideAt(view, locatorAt + 8);
    if (!holds(view, wideEndAt, "wideEnd")) throw new Error(DAMAGED);
    return { count: wideAt(view, wideEndAt + 32), start: wideAt(view, wideEndAt + 48) };
  }
  throw new Error("ZIP package is truncated (no central directory)");
}

function wideNumbers(extra: DataView): number[] {
  // Each field has two bytes of id, two of size, and its content: one with 5 bytes of content
  // moves on by 9.
  for (let at = 0; at + 4 <= extra.byteLength; at += 4 + extra.getUint16(at + 2, true)) {
    if (extra.getUint16(at, true) !== ZIP64_FIELD) continue;
    // Cut to what is there, so that no read passes the end. A length of 28 gives three numbers and
    // leaves four bytes over.
    const length = Math.min(extra.getUint16(at + 2, true), extra.byteLength - at - 4);
    return Array.from({ length: Math.floor(length / 8) }, (_, index) => wideAt(extra, at + 4 + 8 * index));
  }
  return [];
}

/** Never unpacks much more than the entry declares. */
export async function readZipEntry(bytes: Uint8Array, entry: PackedEntry): Promise<Uint8Array> {
  const { name, method, compressedSize, size, offset } = entry;
  const view = dataViewOf(bytes);
  if (!holds(view, offset, "local")) throw new Error(`"${name}" is damaged`);
  // The lengths of name and extra field are read from the local header, as they can differ from
  // those in the directory: writeZip puts its padding only here.
  const start = offset + LENGTH.local + view.getUint16(offset + 26, true) + view.getUint16(offset + 28, true);
  if (start + compressedSize > bytes.length) throw new Error(`"${name}" is truncated`);
  const packed = bytes.subarray(start, start + compressedSize);
  // A view of the archive's own memory, not a copy: writing to it changes the archive.
  if (method === STORED) return packed;
  if (method !== DEFLATED) throw new Error(`"${name}" uses an unsupported compression method (${method})`);

  const unpacked = await inflate(packed, "deflate-raw", size).catch((cause: unknown) => {
    throw new Error(`"${name}" is damaged`, { cause });
  });
  // Catches too little output as well as too much, since inflate may return more than its limit.
  if (unpacked.length !== size) throw new Error(`"${name}" did not decompress to its size`);
  return unpacked;
}
