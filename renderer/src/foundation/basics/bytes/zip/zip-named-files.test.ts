/*
 * Checks the archives of zipNamedFiles in two ways. A small reader written here, independent of
 * read-zip.ts, starts at the end record and follows the directory to each header and its data;
 * where the program "unzip" is at hand, it unpacks an archive as well.
 */
import { readdirSync } from "node:fs";
import { dirname } from "node:path";
import { crc32 } from "node:zlib";
import { expect, it } from "vitest";

import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";

import { zipNamedFiles } from "./zip-named-files.ts";

/** Reads an archive from its end, as programs do that unpack it. */
function unpack(archive: Uint8Array<ArrayBuffer>): readonly (readonly [path: string, text: string])[] {
  const view = new DataView(archive.buffer);
  const text = (at: number, length: number): string => new TextDecoder().decode(archive.subarray(at, at + length));
  // The end record has 22 bytes and is the last thing in the archive, since writeZip adds no
  // comment.
  const end = archive.length - 22;
  // Start and size of the directory must add up to the place of the end record, with no gap
  // between them.
  expect([text(end, 4), view.getUint32(end + 12, true) + view.getUint32(end + 16, true)]).toEqual([
    "PK\u0005\u0006",
    end,
  ]);
  let record = view.getUint32(end + 16, true);
  return Array.from({ length: view.getUint16(end + 10, true) }, () => {
    // Everything is read with 32 bits, but the name's length has only 16; the mask below drops the
    // field after it.
    const [sum, size, , nameLength] = [16, 20, 24, 28].map((at) => view.getUint32(record + at, true));
    const header = view.getUint32(record + 42, true);
    const pathLength = (nameLength ?? 0) & 0xffff;
    const path = text(record + 46, pathLength);
    expect([text(record, 4), text(header, 4), text(header + 30, pathLength)]).toEqual([
      "PK\u0001\u0002",
      "PK\u0003\u0004",
      path,
    ]);
    record += 46 + pathLength;
    // The data follows the name directly, as no alignment was asked for and so no padding was
    // written.
    const data = archive.subarray(header + 30 + pathLength, header + 30 + pathLength + (size ?? 0));
    expect(crc32(data)).toBe(sum);
    return [path, new TextDecoder().decode(data)] as const;
  });
}

it("packs files, each under a name of its own", () => {
  // Names that differ only in case count as the same: "part" becomes "part (2)", which takes that
  // name from "Part (2)", and "PART" has to go on to 3. The empty name becomes "Body".
  const names = ["Part", "part", "Part (2)", " a/b: ", "", "Gehäuse", "PART"];
  const files = names.map((name, index) => ({ name, data: new TextEncoder().encode("text ".repeat(index)) }));
  expect(unpack(zipNamedFiles(files, "stl"))).toEqual(
    ["Part.stl", "part (2).stl", "Part (2) (2).stl", "a_b_.stl", "Body.stl", "Gehäuse.stl", "PART (3).stl"].map(
      (path, index) => [path, "text ".repeat(index)],
    ),
  );
});

it.skipIf(lacksJudge("unzip"))("keeps umlauts when Linux's own program unpacks them", () => {
  const file = judgedFile("a.zip", zipNamedFiles([{ name: "Gehäuse", data: new Uint8Array(1) }], "stl"));
  runJudge("unzip", "-d", dirname(file), file);
  expect(readdirSync(dirname(file))).toContain("Gehäuse.stl");
});
