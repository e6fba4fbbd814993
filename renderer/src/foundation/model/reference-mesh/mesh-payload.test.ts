/*
 * Checks that packed meshes come back number for number and that damaged, inconsistent or
 * oversized data is refused with the right message. Most bad inputs are built by hand as raw
 * blocks and deflated here, so they get past decompression and reach the check they are meant for.
 */
import { deflateSync } from "node:zlib";
import { expect, it } from "vitest";

import { decodeReferenceMesh, encodeReferenceMesh, meshSizeProblem } from "./mesh-payload.ts";
import type { MeshArrays } from "./reference-mesh.ts";

/** A wavy sheet of so many vertices, in triangles of neighbours. */
function sheet(vertices: number): MeshArrays {
  const positions = Float32Array.from({ length: vertices * 3 }, (_, at) => Math.sin(at) * 50);
  // Triangle t joins the vertices t, t + 1 and t + 2, so 4 vertices give the indices 0, 1, 2, 1,
  // 2, 3.
  const indices = Uint32Array.from({ length: Math.max(0, vertices - 2) * 3 }, (_, at) => Math.floor(at / 3) + (at % 3));
  return { positions, normals: positions.map((value) => value / 50), indices };
}

/**
 * Typed arrays turn into their numbers joined by commas, which compares large meshes as three
 * strings.
 */
const numbersOf = ({ positions, normals, indices }: MeshArrays): readonly string[] =>
  [positions, normals, indices].map(String);

const packed = (block: Uint8Array): string => deflateSync(block).toString("base64");
const packedNumbers = (...numbers: readonly number[]): string =>
  packed(new Uint8Array(Uint32Array.from(numbers).buffer));

it.each([0, 3, 4, 7000, 50_000])("reads a mesh of %i vertices as it was written", async (vertices) => {
  const mesh = sheet(vertices);
  expect(numbersOf(await decodeReferenceMesh((await encodeReferenceMesh(mesh)).join("")))).toEqual(numbersOf(mesh));
});

// The first three numbers are the header. Lengths 3, 3, 3 declare 12 + 4 × 9 = 48 bytes: eleven
// numbers make 44 and fail, while twelve fit and get as far as the triangle check, where index 1
// is refused because the one vertex has index 0.
it.each<[string, data: string, message: string]>([
  ["an unfinished header", packed(new Uint8Array(11)), "too short"],
  ["a byte too many", packed(new Uint8Array(13)), "length mismatch"],
  ["an array too short", packedNumbers(3, 3, 3, 0, 0, 0, 0, 0, 0, 0, 0), "length mismatch"],
  ["a triangle on a missing vertex", packedNumbers(3, 3, 3, 0, 0, 0, 0, 0, 0, 0, 0, 1), "missing vertex"],
  ["a vertex without a normal", packedNumbers(3, 0, 0, 0, 0, 0), "incomplete triangles"],
])("refuses %s", async (_case, data, message) => {
  await expect(decodeReferenceMesh(data)).rejects.toThrow(`Reference mesh data is corrupt (${message}).`);
});

it("refuses a text that was damaged", async () => {
  const data = (await encodeReferenceMesh(sheet(1000))).join("");
  for (const damaged of [data.slice(0, -8), `${data.slice(0, 400)}AAAA${data.slice(404)}`, `${data.slice(0, 400)}*`]) {
    // oxlint-disable-next-line no-await-in-loop -- each is quick
    await expect(decodeReferenceMesh(damaged)).rejects.toThrow("Reference mesh data is corrupt (damaged).");
  }
});

it("lets no mesh into a project that would not open again", { timeout: 60_000 }, async () => {
  const mebibyte = 2 ** 20;
  // With the 12 bytes of the header this comes to exactly 50 MiB, which is still allowed. The
  // indices added below take another 12 MiB.
  const positions = new Float32Array((50 * mebibyte) / 4 - 3);
  const arrays = { positions, normals: new Float32Array(), indices: new Uint32Array() };
  expect(meshSizeProblem(arrays)).toBeUndefined();
  expect(meshSizeProblem({ ...arrays, indices: new Uint32Array(3 * mebibyte) })).toContain(
    "62.0 MB; the limit is 50 MB",
  );

  // The size is tested before the contents, so zeros behind a matching header are enough.
  const block = new Uint8Array(62 * mebibyte);
  new Uint32Array(block.buffer).set([positions.length, 0, 3 * mebibyte]);
  await expect(decodeReferenceMesh(packed(block))).rejects.toMatchObject({
    message: "This reference mesh is too large to open (62.0 MB decompressed; the limit is 50 MB).",
    decompressedBytes: 62 * mebibyte,
  });
});
