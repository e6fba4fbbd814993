/*
 * Round trips and failures of the ZIP reader. Each archive is built in memory by writeZip with one
 * stored entry, then bytes of its directory record are overwritten to make the case at hand. The
 * helper read goes the way of a caller: directory first, then the entry by its name without the
 * slash.
 */
import { deflateRawSync } from "node:zlib";
import { describe, expect, it } from "vitest";

import { inflate } from "../inflate.ts";

import { readZipDirectory, readZipEntry } from "./read-zip.ts";
import { writeZip } from "./write-zip.ts";

const TEXT = new TextEncoder().encode("Gehäuse ".repeat(40_000));

/** An archive of one entry, with fields of its directory record changed. */
function archive(data: Uint8Array, change: (record: DataView) => void = () => {}): Uint8Array {
  const bytes = writeZip([{ path: "/a.txt", data }]);
  // The directory record follows the local header (30 bytes), the name "/a.txt" (6) and the data,
  // hence 36 + data.length.
  change(new DataView(bytes.buffer, 36 + data.length));
  return bytes;
}

/**
 * As writeZip only stores, data comes here already compressed; the record then gets the method and
 * the unpacked size, while its compressed size stays data.length.
 */
const packed = (data: Uint8Array, size: number, method = 8): Uint8Array =>
  archive(data, (record) => {
    record.setUint16(10, method, true);
    record.setUint32(24, size, true);
  });

async function read(bytes: Uint8Array): Promise<Uint8Array | undefined> {
  const entry = readZipDirectory(bytes).get("a.txt");
  return entry && readZipEntry(bytes, entry);
}

describe("reading ZIP archives", () => {
  it.each([
    ["stored", archive(TEXT)],
    ["deflated", packed(deflateRawSync(TEXT), TEXT.length)],
    ["followed by a comment", Buffer.concat([archive(TEXT), new Uint8Array(1000)])],
  ])("gives back an entry that is %s", async (_, bytes) => {
    expect(Buffer.from((await read(bytes)) ?? []).equals(TEXT)).toBe(true);
  });

  it.each([
    ["Not a ZIP package", TEXT],
    ["ZIP package is truncated (no central directory)", archive(TEXT).subarray(0, -1)],
    ["ZIP central directory is damaged", archive(TEXT, (record) => record.setUint8(0, 0))],
    ['"a.txt" is encrypted', archive(TEXT, (record) => record.setUint8(8, 1))],
    ['"a.txt" is damaged', archive(TEXT, (record) => record.setUint32(42, 2 ** 31, true))],
    ['"a.txt" is damaged', packed(deflateRawSync(TEXT).subarray(0, 99), TEXT.length)],
    ['"a.txt" is truncated', archive(TEXT, (record) => record.setUint32(20, 2 ** 31, true))],
    ['"a.txt" uses an unsupported compression method (12)', packed(TEXT, TEXT.length, 12)],
    ['"a.txt" did not decompress to its size', packed(deflateRawSync(TEXT), 10)],
  ])("says: %s", async (message, bytes) => {
    await expect(read(bytes)).rejects.toThrow(message);
  });

  // The output may pass the limit, by which readZipEntry notices an entry that holds more than it
  // declares, but it must stay far below the 20 million bytes packed here.
  it("stops unpacking soon after the limit", async () => {
    const { length } = await inflate(deflateRawSync(new Uint8Array(20e6)), "deflate-raw", 1000);
    expect(length).toBeGreaterThan(1000);
    expect(length).toBeLessThan(1e6);
  });
});
