/*
 * Times `parseMeshFile` on a ring of about a million triangles against another program reading the
 * same file. Each case writes its sample to a temporary folder, then `inTurns` runs both readers
 * and `report` gets the result with the limit for that format. Both sides also check the number of
 * triangles, so a reader that stops early can't pass as fast.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { deflateRawSync } from "node:zlib";
import { expect, onTestFinished, test } from "vitest";

import { crc32 } from "#foundation/basics/bytes/zip/crc32.ts";
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { binaryStl, meshMarkup, modelMarkup, torus, torusTriangles, utf8 } from "#test/support/files/sample-meshes.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";

import { parseMeshFile } from "./read-mesh-file.ts";

/** For a million triangles. */
const ROUNDS = 708;

/** Deflated, as slicers write it. */
function packed3mf(): Uint8Array {
  const { points, corners } = torus(ROUNDS);
  const model = utf8(modelMarkup(`<object id="1">${meshMarkup(points, corners)}</object>`, '<item objectid="1"/>'));
  const path = "3D/3dmodel.model";
  const data = deflateRawSync(model);
  const view = new DataView(writeZip([{ path, data }]).buffer);
  // The ZIP writer is handed data that is already deflated, so its headers are corrected to say
  // so: method 8, and the checksum and size of the unpacked model. The first offset is in the
  // local header, the second in the directory entry behind the 30 header bytes, the path and the
  // data. Checksum and size lie 6 and 14 bytes after the method in both. This holds for a single
  // entry without extra fields.
  for (const method of [8, 30 + path.length + data.length + 10]) {
    view.setUint16(method, 8, true);
    view.setUint32(method + 6, crc32(model), true);
    view.setUint32(method + 14, model.length, true);
  }
  return new Uint8Array(view.buffer);
}

test.for([
  { name: "ring.stl", content: () => binaryStl(torusTriangles(ROUNDS)), judge: "admesh", options: [], limit: 1 },
  { name: "ring.3mf", content: packed3mf, judge: "prusa-slicer", options: ["--info"], limit: 2 },
])("reading a million triangles from $name", async ({ name, content, judge, options, limit }, { skip }) => {
  skip(lacksJudge(judge));
  const folder = mkdtempSync(join(tmpdir(), "korvath-bench-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, name);
  writeFileSync(path, content());

  const read = async (): Promise<void> => {
    // The file is read from disk within the timing, as the judge has to do that too.
    const { objects } = await parseMeshFile(readFileSync(path), name);
    expect(objects[0]?.mesh.triangleCount).toBe(2 * ROUNDS ** 2);
  };
  const askJudge = async (): Promise<void> =>
    expect(execFileSync(judge, [...options, path], { encoding: "utf8" })).toContain(`${2 * ROUNDS ** 2}`);
  report({ what: `read ${name}`, ...(await inTurns(read, askJudge)), referenceIs: judge, limit });
});
