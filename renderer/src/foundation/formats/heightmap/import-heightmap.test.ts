/*
 * Checks the way from PNG bytes to a closed relief mesh. Small pictures are built by hand, so that
 * each row filter, colour layout and refusal can be met with known bytes. A brightness ramp, which
 * skips the decoder, then tests grid size, normals, volume and parameters of the mesh builder.
 */
import { deflateSync } from "node:zlib";
import { expect, it } from "vitest";

import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { near } from "#test/support/values/near.ts";

import { stlBytes } from "../stl/write-stl.ts";

import { importHeightmap } from "./import-heightmap.ts";
import { decodePng } from "./read-png.ts";
import { buildHeightmapMesh } from "./relief-mesh.ts";

/**
 * Four bytes, highest first, as PNG stores its numbers: 258 gives 0, 0, 1, 2.
 */
const word = (value: number): number[] => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);
/**
 * The checksum is left at zero, which the reader accepts because it steps over those four bytes.
 */
const chunk = (type: string, data: readonly number[]): number[] => [
  ...word(data.length),
  ...Buffer.from(type),
  ...data,
  ...word(0),
];

/** Each row begins with its filter. */
function png(
  rows: ArrayLike<number>,
  { width = 2, height = 2, depth = 8, colours = 0, interlace = 0 } = {},
): Uint8Array {
  // The compressed data is cut after five bytes and sent as two IDAT chunks, so each decoded
  // picture also tests that the chunks are joined before they are inflated.
  const data = [...deflateSync(Uint8Array.from(rows))];
  return Uint8Array.from([
    ...Buffer.from("\x89PNG\r\n\x1a\n", "latin1"),
    ...chunk("IHDR", [...word(width), ...word(height), depth, colours, 0, 0, interlace]),
    ...chunk("IDAT", data.slice(0, 5)),
    ...chunk("IDAT", data.slice(5)),
    ...chunk("IEND", []),
  ]);
}
/**
 * Two rows of two grey pixels, each row led by filter 0: white at the upper left, the rest black.
 */
const CORNER = [0, 255, 0, 0, 0, 0];

// oxfmt-ignore
it.each<[what: string, file: Uint8Array, brightness: number[]]>([
  ["differences to the left and above", png([1, 200, 100, 2, 100, 6]), [200, 44, 44, 50].map((byte) => byte / 255)],
  ["differences to the mean", png([3, 201, 10, 3, 1, 2]), [201, 110, 101, 107].map((byte) => byte / 255)],
  ["differences to the nearest neighbour", png([4, 50, 40, 216, 4, 216, 1, 1], { width: 3 }), [50, 90, 50, 10, 51, 51].map((byte) => byte / 255)],
  ["16 bits", png([0, 128, 0, 0, 1, 1, 0, 255, 255, 0], { depth: 16 }), [32_768, 1, 255, 65_535].map((value) => value / 65_535)],
  ["colours without their alpha", png([0, 255, 0, 0, 0, 0, 255, 0, 9, 0, 0, 0, 255, 255, 255, 255, 255, 0], { colours: 6 }), [0.2126, 0.7152, 0.0722, 1]],
  ["no more than the picture needs", png(new Uint8Array(2 ** 24)), [0, 0, 0, 0]],
])("decodes %s", async (_what, file, brightness) => {
  // In the first case the row 1, 200, 100 adds each byte to its left one: 200, then 300, which
  // wraps to 44. The row 2, 100, 6 adds to the bytes above and gives 44 and 50. The last case
  // inflates to 16 MiB where the picture needs 6 bytes.
  expect([...(await decodePng(file)).values]).toEqual(near(brightness, 6));
});

// Offsets count from the file's start: 8 bytes of signature and 25 of IHDR put the first IDAT data
// at 41. Cutting at 46 therefore loses that chunk's checksum, and a zero at 41 spoils the head of
// the compressed stream. Entry 3 of CORNER is the filter of the second row.
it.each([
  ["File is not a PNG image", png(CORNER).subarray(1)],
  ["PNG file is truncated", png(CORNER).subarray(0, 46)],
  ["Heightmap PNG must be at least 2 × 2 pixels", png(CORNER, { width: 1 })],
  ["Interlaced PNG heightmaps are not supported", png(CORNER, { interlace: 1 })],
  ["Unsupported PNG bit depth 4", png(CORNER, { depth: 4 })],
  ["Unsupported PNG color type 3", png(CORNER, { colours: 3 })],
  ["Heightmap PNG is too large", png(CORNER, { width: 100_000, height: 100_000 })],
  ["Could not decompress PNG image data", png(CORNER).with(41, 0)],
  ["Decompressed PNG image data is truncated", png(CORNER, { height: 3 })],
  ["Invalid PNG row filter 5", png(CORNER.with(3, 5))],
])("refuses: %s", async (message, file) => {
  await expect(decodePng(file)).rejects.toMatchObject({
    name: "HeightmapError",
    message: expect.stringContaining(message),
  });
});

it("stands the picture's upper left corner at the back left, as high as it is bright", async () => {
  // White stands at 14 and black at 4, so the first two vertices run from 14 down to 4 along the
  // back edge. Inverting swaps the two heights, and a file name that is nothing but an extension
  // falls back to a default name.
  const { mesh, built } = await importHeightmap(png(CORNER), "scans/relief.map.png", { widthMm: 30 }, "m");
  expect(mesh).toMatchObject({ id: "m", name: "relief.map", max: [30, 30, 14] });
  expect([built.triangles, ...mesh.positions.subarray(0, 6)]).toEqual([14, 0, 30, 14, 30, 30, 4]);
  const inverted = await importHeightmap(png(CORNER), ".png", { widthMm: 30, heightMm: 5, invert: true }, "m");
  expect([inverted.mesh.name, ...inverted.mesh.positions.subarray(0, 6)]).toEqual(["Heightmap", 0, 5, 4, 30, 5, 14]);
});

/** Brighter from left to right. */
const RAMP = {
  width: 400,
  height: 200,
  bitDepth: 8,
  colorType: 0,
  values: new Float32Array(80_000).map((_, at) => (at % 400) / 399),
};

// Columns are the longest edge allowed and the grid expected from 400 × 200 pixels. An edge of 50
// keeps the proportions with 50 × 25, an edge of 1 still gives the smallest grid of 2 × 2, and
// 5000 adds no points beyond the pixels.
it.each([
  [1, 2, 2],
  [50, 50, 25],
  [5000, 400, 200],
])("keeps the grid within an edge of %d, and closed", (maxGridEdge, gridWidth, gridHeight) => {
  const built = buildHeightmapMesh(RAMP, { widthMm: 20, maxGridEdge });
  expect([built.gridWidth, built.gridHeight, isClosedMesh(built)]).toEqual([gridWidth, gridHeight, true]);
});

// The ramp climbs 10 mm over a width of 20 mm, a slope of one half, so its normal is (-1, 0, 2)
// brought to unit length.
it("tilts the normals with the slope", () => {
  const built = buildHeightmapMesh(RAMP, { widthMm: 20, maxGridEdge: 50 });
  // The second vertex of the second row, which lies off the border.
  const middle = 3 * (built.gridWidth + 1);
  expect([...built.normals.subarray(middle, middle + 3)]).toEqual(
    near(
      [-1, 0, 2].map((part) => part / Math.sqrt(5)),
      3,
    ),
  );
});

// The picture's proportions make 20 mm by 10 mm, and the mean height is 9 mm, halfway between 4
// and 14. Without the outside program admesh the test is skipped.
it.skipIf(lacksJudge("admesh"))("makes a solid of the right volume, facing outwards", () => {
  const mesh = { ...buildHeightmapMesh(RAMP, { widthMm: 20, maxGridEdge: 30 }), triangleFaces: new Uint32Array() };
  const verdict = runJudge("admesh", judgedFile("relief.stl", stlBytes([{ name: "Relief", mesh }])));
  expect(Number(/Volume +: +(\S+)/u.exec(verdict)?.[1])).toBeCloseTo(20 * 10 * 9, 0);
  expect(verdict).toMatch(/Facets reversed +: +0\n/u);
});

// Width and base must be above zero, while a relief depth of zero is allowed.
it.each([
  [{ widthMm: 0 }, "widthMm must be a positive finite number"],
  [{ widthMm: 1, baseThicknessMm: Infinity }, "baseThicknessMm must be a positive finite number"],
  [{ widthMm: 1, reliefDepthMm: -1 }, "reliefDepthMm must be a non-negative finite number"],
])("refuses %o", (parameters, message) => {
  expect(() => buildHeightmapMesh(RAMP, parameters)).toThrow(message);
});
