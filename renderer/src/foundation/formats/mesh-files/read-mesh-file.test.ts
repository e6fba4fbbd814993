/*
 * Feeds small STL, OBJ and PLY files to `parseMeshFile` and checks the meshes, names, colours and
 * warnings that come back. The helpers at the top build the files as text or bytes, with oddities
 * that a reader has to get past. The table at the end holds files that must be refused, each with
 * the message the user sees.
 */
import { describe, expect, it } from "vitest";

import { binaryStl, boxTriangles, soupArea, utf8, type Triangle } from "#test/support/files/sample-meshes.ts";

import { parseMeshFile } from "./read-mesh-file.ts";

const read = (name: string, content: string | Uint8Array) =>
  parseMeshFile(typeof content === "string" ? utf8(content) : content, name);

const SQUARE = "v 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 0\n";

/**
 * The name of the solid contains the word "vertex", which must not be taken for a corner. The
 * normals are all zero, so right ones can only come from the corners.
 */
const asciiStl = (triangles: readonly Triangle[]): string =>
  `solid last vertex\n${triangles.map((corners) => `facet normal 0 0 0\nouter loop\n${corners.map((point) => `vertex ${point.join(" ")}\n`).join("")}endloop\nendfacet\n`).join("")}`;

/**
 * The header mixes line endings and has an umlaut, which makes it longer in bytes than in
 * characters. The edges between vertices and faces, and the flags before each corner list, have to
 * be stepped over to reach the faces.
 */
const ply = (format: string, vertices: number, faces: number, colourType = "uchar"): string =>
  `ply\r\nformat ${format} 1.0\ncomment ä\nelement vertex ${vertices}\nproperty float x\nproperty float y\nproperty double z
${["red", "green", "blue"].map((name) => `property ${colourType} ${name}\n`).join("")}element edge 1\nproperty list uchar short ends
element face ${faces}\nproperty uchar flags\nproperty list uchar int vertex_indices\nend_header\n`;

function binaryPly(littleEndian: boolean): Uint8Array {
  // A vertex takes 19 bytes: two floats, a double and three colour bytes. The edge takes 5, a
  // count and two shorts, from 76; the face takes 18, from 81: flags, the count at 82 and four
  // corners from 83.
  const view = new DataView(new ArrayBuffer(4 * 19 + 5 + 18));
  for (const [n, [x = 0, y = 0]] of [
    [0, 0],
    [2, 0],
    [2, 3],
    [0, 3],
  ].entries()) {
    view.setFloat32(19 * n, x, littleEndian);
    view.setFloat32(19 * n + 4, y, littleEndian);
    view.setFloat64(19 * n + 8, 7, littleEndian);
    view.setUint8(19 * n + 16, 255);
    view.setInt32(83 + 4 * n, n, littleEndian);
  }
  view.setUint8(76, 2);
  view.setUint8(82, 4);
  const head = ply(littleEndian ? "binary_little_endian" : "binary_big_endian", 4, 1);
  return Buffer.concat([utf8(head), new Uint8Array(view.buffer)]);
}

describe("STL", () => {
  // One triangle without area, one with a coordinate that is no number, and one too far out for
  // single precision.
  const unusable: Triangle[] = [
    [
      [0, 0, 0],
      [0, 0, 0],
      [1, 1, 1],
    ],
    [
      [NaN, 0, 0],
      [9, 0, 0],
      [0, 9, 0],
    ],
    [
      [1e39, 0, 0],
      [9, 0, 0],
      [0, 9, 0],
    ],
  ];
  const triangles = [...boxTriangles(1, 2, 3), ...unusable];

  it.each([
    ["binary", binaryStl(triangles)],
    ["text", asciiStl(triangles)],
    ["text in capitals", asciiStl(triangles).toUpperCase()],
  ])("reads %s, with normals from the order of the corners", async (_, content) => {
    const { objects, warnings } = await read("Bracket.v2.STL", content);
    expect(objects).toMatchObject([
      { name: "Bracket.v2", mesh: { triangleCount: 12, min: [0, 0, 0], max: [1, 2, 3] } },
    ]);
    // Adding 0 turns -0 into 0, which `toEqual` would tell apart.
    expect(Array.from(objects[0]?.mesh.normals.slice(-3) ?? [], (part) => part + 0)).toEqual([0, 0, 1]);
    expect(warnings).toEqual(["3 degenerate triangles were dropped"]);
  });
});

describe("OBJ", () => {
  it.each([
    ["counted backwards", "f -4 -3 -2 -1"],
    ["with textures and normals", "f 1/2 2//3 3/2/3 4 # a comment"],
    ["continued behind CR LF", "f 1 2 \\\r\n3 4\r\n"],
  ])("reads a face %s", async (_, face) => {
    const { objects } = await read("a.obj", SQUARE + face);
    // The square is split from its first corner, into 1-2-3 and 1-3-4.
    expect([...(objects[0]?.mesh.positions ?? [])]).toEqual([0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 0, 0, 1, 1, 0, 0, 1, 0]);
  });

  it("makes a mesh of each group, filed under its object", async () => {
    // Only the fifth vertex has a colour, (1, 0, 0.5), and it alone decides that of its group:
    // #FF0080. Group "a" is taken up again after "b" and gets its second triangle, while the later
    // object "a" becomes a mesh of its own under a numbered name. The empty group leaves nothing.
    const text = `${SQUARE}v 0 0 1 1 0 0.5\ng loose\nf 1 2 3\no car\ng a\nf 1 2 5\ng b\nf 1 2 3\ng a\nf 1 3 4\no a\nf 1 2 3\ng empty\ncurv 0 1`;
    const { objects, warnings } = await read("toy.obj", text);
    expect(objects.map(({ name, folder, color, mesh }) => [name, folder, color, mesh.triangleCount])).toEqual([
      ["loose", ["toy"], null, 1],
      ["a", ["toy", "car"], "#FF0080", 2],
      ["b", ["toy", "car"], null, 1],
      ["a (2)", ["toy"], null, 1],
    ]);
    expect(warnings).toEqual(["1 line with unsupported OBJ statements (curves, surfaces) was skipped"]);
  });

  it.each([
    ["a U", "0 0,3 0,3 3,2 3,2 1,1 1,1 3,0 3", 7],
    ["a frame whose outline goes in to its hole and back", "0 0,4 0,4 4,0 4,0 0,1 1,1 3,3 3,3 1,1 1", 12],
  ])("covers %s exactly once", async (_, outline, area) => {
    const points = outline.split(",");
    // The outlines stand upright in the plane x = 5. The U fills 3 × 3 less a notch of 1 × 2,
    // which is 7; the frame fills 4 × 4 less 2 × 2, which is 12.
    const text = `${points.map((point) => `v 5 ${point}\n`).join("")}f ${points.map((_point, n) => n + 1).join(" ")}`;
    const { objects } = await read("a.obj", text);
    expect(objects.map(({ mesh }) => soupArea(mesh.positions))).toEqual([area]);
  });
});

/**
 * The empty lines between the rows have to be skipped.
 */
const rows = (red: number): string => ["0 0", "2 0", "2 3", "0 3"].map((xy) => `${xy} 7 ${red} 0 0\n\n`).join("");

describe("PLY", () => {
  it.each([
    ["text", `${ply("ascii", 4, 1)}${rows(255)}2 0 1\n0 4 0 1 2 3`],
    ["text with colours as fractions", `${ply("ascii", 4, 1, "float")}${rows(1)}2 0 1\n0 4 0 1 2 3`],
    ["little-endian", binaryPly(true)],
    ["big-endian", binaryPly(false)],
  ])("reads %s", async (_, content) => {
    const { objects } = await read("scan.ply", content);
    const mesh = { triangleCount: 2, min: [0, 0, 7], max: [2, 3, 7] };
    expect(objects).toMatchObject([{ name: "scan", color: "#FF0000", mesh }]);
  });

  it("keeps what it can of faces with vertices that aren't there", async () => {
    // The first face loses corner 9 and still makes the triangle 0-1-2; the second is left with
    // two corners and makes none.
    const file = await read("a.ply", `${ply("ascii", 4, 2)}${rows(0)}0\n0 4 0 1 2 9\n0 3 9 1 2`);
    expect(file.objects[0]?.mesh.triangleCount).toBe(1);
    expect(file.warnings).toEqual(["2 out-of-range face vertex reference(s) skipped"]);
  });
});

it.each<[string, string | Uint8Array, string]>([
  ["a.stl", "soli", "File is too small to be an STL file."],
  ["a.stl", binaryStl(boxTriangles(1)).subarray(0, -1), '"a.stl" has no usable triangles.'],
  ["a.stl/b", "solid", '"a.stl/b" is not a mesh file (STL, 3MF, OBJ or PLY)'],
  ["a.obj", SQUARE, "The OBJ file has no faces"],
  ["a.obj", `${SQUARE}f 0 1 2`, 'Line 5: Invalid face index "0"'],
  ["a.obj", `${SQUARE}\nf 1 2 -5`, "Line 6: Face index -5 refers to a missing vertex"],
  ["a.obj", `${SQUARE}f 1 2`, "Line 5: A face needs at least three vertices"],
  ["a.ply", "ply\n", 'PLY header is missing "end_header".'],
  ["a.ply", ply("ascii", 4, 1, "constructor"), 'Unsupported PLY scalar type "constructor".'],
  ["a.ply", ply("ascii", 0, 1), '"a.ply" has no vertices.'],
  ["a.ply", ply("ascii", 4, 0), '"a.ply" is a point cloud'],
  ["a.ply", ply("ascii", 1e15, 1), 'Unexpected end of ASCII PLY "a.ply".'],
  ["a.ply", ply("binary_big_endian", 1e15, 1), 'Binary PLY "a.ply" is truncated in vertex data.'],
  ["a.ply", binaryPly(true).subarray(0, -1), 'Binary PLY "a.ply" is truncated in face indices.'],
])("refuses %s (%#) with its reason", async (name, content, message) => {
  await expect(read(name, content)).rejects.toThrow(message);
});
