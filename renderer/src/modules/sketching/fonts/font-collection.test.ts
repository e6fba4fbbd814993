/*
 * Builds a font collection in memory from two packaged WOFF files, then checks which font the
 * reader takes from it and which damaged headers it refuses. The tables of each file are unpacked
 * and written behind a collection header, with one table directory per font. The result is built
 * once and shared, so the tests that damage it work on a copy.
 */
import * as fontkit from "fontkit";
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { inflateSync } from "node:zlib";
import { beforeAll, expect, it } from "vitest";

import { readFontCollection } from "./font-collection.ts";

const { resolve } = createRequire(import.meta.url);
const readInter = (weight: number): Promise<Buffer> =>
  readFile(resolve(`@fontsource/inter/files/inter-latin-${weight}-normal.woff`));

interface FontTable {
  readonly tag: number;
  readonly checksum: number;
  readonly data: Buffer;
}

/**
 * The WOFF header takes 44 bytes, with the table count at byte 12. Entries of 20 bytes follow, and
 * a table is compressed only if its packed length is below its full length.
 */
function unpack(woff: Buffer): readonly FontTable[] {
  return Array.from({ length: woff.readUInt16BE(12) }, (_, i) => {
    const [tag = 0, offset = 0, packed = 0, length = 0, checksum = 0] = [0, 4, 8, 12, 16].map((field) =>
      woff.readUInt32BE(44 + 20 * i + field),
    );
    const data = woff.subarray(offset, offset + packed);
    return { tag, checksum, data: packed < length ? inflateSync(data) : data };
  });
}

function words(...values: readonly number[]): Buffer {
  const buffer = Buffer.alloc(4 * values.length);
  values.forEach((value, i) => buffer.writeUInt32BE(value, 4 * i));
  return buffer;
}

/** A collection file of several fonts. */
function collectionOf(fonts: readonly (readonly FontTable[])[]): Buffer {
  const tables: Buffer[] = [];
  const directories: Buffer[] = [];
  const directoryLengths = fonts.map((font) => 12 + 16 * font.length);
  const headerLength = 12 + 4 * fonts.length;
  // Table offsets count from the start of the whole file, so the data begins after the header and
  // all directories. With two fonts the header takes 12 + 8 = 20 bytes.
  let end = directoryLengths.reduce((sum, length) => sum + length, headerLength);
  for (const font of fonts) {
    // The table count fills the upper half of the second word; the search fields after it stay
    // zero.
    directories.push(words(0x00010000, font.length << 16, 0));
    for (const { tag, checksum, data } of font) {
      directories.push(words(tag, checksum, end, data.length));
      tables.push(data);
      end += data.length;
    }
  }
  const starts = directoryLengths.map((_, i) => directoryLengths.slice(0, i).reduce((a, b) => a + b, headerLength));
  return Buffer.concat([Buffer.from("ttcf"), words(0x00010000, fonts.length, ...starts), ...directories, ...tables]);
}

let collection: Buffer;
beforeAll(async () => {
  collection = collectionOf((await Promise.all([readInter(400), readInter(700)])).map(unpack));
});

it.each([
  ["Inter-Bold", "Inter-Bold"],
  ["Inter-Regular", "Inter-Regular"],
  ["Arial", "Inter-Regular"],
  [undefined, "Inter-Regular"],
])("takes the font named %s from a collection: %s", (name, taken) => {
  const font = readFontCollection(fontkit, collection, name);
  expect(font.postscriptName).toBe(taken);
  expect(font.layout("g").glyphs[0]?.path.commands.length).toBeGreaterThan(10);
});

it("reads the one font of an ordinary file, whatever its name", async () => {
  expect(readFontCollection(fontkit, await readInter(700), "Arial").postscriptName).toBe("Inter-Bold");
});

// Byte 8 holds the font count and byte 16 the start of the second font, where 6 bytes are too few
// for a table directory.
it.each([
  ["no fonts", (file: Buffer) => file.writeUInt32BE(0, 8)],
  ["too many fonts", (file: Buffer) => file.writeUInt32BE(1025, 8)],
  ["a font beyond its end", (file: Buffer) => file.writeUInt32BE(file.length - 6, 16)],
])("refuses a collection with %s", (_, damage) => {
  const file = Buffer.from(collection);
  damage(file);
  expect(() => readFontCollection(fontkit, file)).toThrow("Damaged font collection");
});
