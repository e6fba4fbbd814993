/*
 * Checks the STL writer and the size estimate against a tiny mesh with one real triangle and one
 * whose corners coincide. The binary cases read single fields back at their offsets, the ASCII
 * case compares the whole text, and the last one holds the estimate against real output.
 */
import { expect, it } from "vitest";

import { estimateStlSize } from "./stl-size.ts";
import { stlBytes } from "./write-stl.ts";

/** One corner of a cube; the normals of the first vertices cancel each other out. */
const corner = {
  name: "Gehäuse",
  mesh: {
    positions: Float32Array.of(0, 0, 0, 12.3, 0, 0, 0, -0.25, 0),
    normals: Float32Array.of(0, 0, 1, 0, 0, -1, 0, 0, 0),
    indices: Uint32Array.of(0, 1, 2, 0, 0, 0),
    triangleFaces: Uint32Array.of(0, 0),
  },
};
/**
 * Has vertices but no triangles, and a name that is blank.
 */
const nothing = {
  name: " ",
  mesh: { ...corner.mesh, indices: new Uint32Array(), triangleFaces: new Uint32Array() },
};

/**
 * The strict decoder throws if the header was cut in the middle of a character.
 */
const headerOf = (bytes: Uint8Array): string =>
  new TextDecoder("utf-8", { fatal: true }).decode(bytes.subarray(0, 80)).replaceAll("\0", "");

it("writes binary files", () => {
  const bytes = stlBytes([nothing, corner]);
  const view = new DataView(bytes.buffer);
  const floats = (triangle: number): readonly number[] =>
    Array.from({ length: 12 }, (_, at) => view.getFloat32(84 + 50 * triangle + 4 * at, true));
  // 84 bytes before the records and 50 for each of two triangles make 184; the empty mesh adds
  // none.
  expect([bytes.length, view.getUint32(80, true)]).toEqual([184, 2]);
  // The normal stays zero because those of the vertices cancel out, though the corners span an
  // area.
  expect(floats(0)).toEqual([0, 0, 0, 0, 0, 0, Math.fround(12.3), 0, 0, 0, -0.25, 0]);
  // The corners coincide here, so the normal can come only from the first vertex.
  expect(floats(1)).toEqual([0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
  expect(stlBytes([nothing])).toHaveLength(84);
});

it.each([
  ["the name of the only mesh", [corner], undefined, "Gehäuse"],
  ["the program's name for several meshes", [corner, corner], undefined, "VovaroVAD Korvath"],
  ["what it is given, as far as that fits", [corner], "ä".repeat(39) + "€", "ä".repeat(39)],
  [
    "nothing that would make it a text",
    [{ ...corner, name: "Solid block" }],
    undefined,
    "VovaroVAD Korvath: Solid block",
  ],
])("begins binary files with %s", (_what, meshes, header, expected) => {
  // 39 times "ä" takes 78 of the 80 bytes; "€" needs three more and is left out whole.
  expect(headerOf(stlBytes(meshes, "binary", header))).toBe(expected);
});

// The texts take their normals from the corners, so the first is -1 along z here and the second
// zero. A blank name becomes "body", and the header has no effect.
it("writes texts with a solid for each mesh", () => {
  expect(new TextDecoder().decode(stlBytes([corner, nothing], "ascii", "unused"))).toBe(`solid Geh_use
  facet normal 0.0000000e+0 0.0000000e+0 -1.0000000e+0
    outer loop
      vertex 0.0000000e+0 0.0000000e+0 0.0000000e+0
      vertex 1.2300000e+1 0.0000000e+0 0.0000000e+0
      vertex 0.0000000e+0 -2.5000000e-1 0.0000000e+0
    endloop
  endfacet
  facet normal 0.0000000e+0 0.0000000e+0 0.0000000e+0
    outer loop
      vertex 0.0000000e+0 0.0000000e+0 0.0000000e+0
      vertex 0.0000000e+0 0.0000000e+0 0.0000000e+0
      vertex 0.0000000e+0 0.0000000e+0 0.0000000e+0
    endloop
  endfacet
endsolid Geh_use
solid body
endsolid body
`);
});

it.each(["binary", "ascii"] as const)("estimates the size of %s files", (format) => {
  // 3000 indices are 1000 triangles in each mesh, so 2000 in the two.
  const rounded = { ...corner, mesh: { ...corner.mesh, indices: new Uint32Array(3000) } };
  const { length } = stlBytes([rounded, rounded], format);
  expect(Math.abs(estimateStlSize(2000, format, 2) / length - 1)).toBeLessThan(0.1);
});
