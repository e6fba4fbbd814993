/*
 * Builds meshes, encodes them as payloads and runs each through `evaluateMeshSolid` as a single
 * step in an empty model. Results are judged mainly by face count and volume: a facet wall that
 * became an exact cylinder shows as one face instead of many, and its volume contains π. Other
 * tests feed in degenerate or damaged meshes, and the last one pins the byte layout of the
 * payload.
 */
import loadManifold, { type Manifold as Solid } from "manifold-3d";
import { describe, expect, it } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { encodeMeshSolidPayload } from "#foundation/formats/mesh-solid/payload.ts";
import { axisAngleMatrix, transformPointBy } from "#foundation/geometry/placement.ts";
import { weldMesh } from "#foundation/geometry/triangles/weld-mesh.ts";
import type { MeshSolidFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import { drilledPlate, moved, soupMesh } from "#test/support/files/sample-meshes.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { evaluateMeshSolid } from "./evaluate-mesh-solid.ts";

const manifold = await loadManifold();
// Must run before the first solid is built, and some solids are built while the tests are still
// being collected, in a table and in `cube`.
manifold.setup();
const { Manifold } = manifold;

/**
 * Passing `vertProperties` on as positions works because these solids carry nothing but three
 * coordinates for each vertex.
 */
function payloadOf(solid: Solid): Uint8Array {
  const { vertProperties, triVerts } = solid.getMesh();
  return encodeMeshSolidPayload({ positions: vertProperties, indices: triVerts });
}

/**
 * The id "m" determines the keys that the tests look for, "body:m" and "m:face:0" onwards.
 * `options` is spread last, so a test can override any field of the step.
 */
async function convert(payload: Uint8Array, options: Partial<MeshSolidFeature> = {}) {
  const { state, context, warnings } = emptyModel();
  const step = { id: "m", name: "Mesh", suppressed: false, fileName: "", triangles: 0, data: bytesToBase64(payload) };
  await evaluateMeshSolid({ ...step, kind: "meshSolid", ...options }, state, context);
  const body = state.bodies.get("body:m");
  if (!body) throw new Error("no body");
  return { body, context, warnings, volume: context.volumeOf(body.shape) };
}

const plate = (height = 10) => Manifold.cube([60, 40, height]);
/**
 * The axis stands at y = 20, the middle of the plate. Holes run from -1 to 11 so that the cut
 * passes clearly through both sides of a plate that reaches from 0 to 10.
 */
const rod = (radius: number, x: number, from: number, to: number, sides = 32) =>
  Manifold.cylinder(to - from, radius, radius, sides).translate([x, 20, from]);
const askew = (solid: Solid) => solid.rotate([31, 17, 73]).translate([100, -50, 20]);
const { PI, SQRT1_2 } = Math;
/** Its corners lie on a circle. */
const bar = (width: number) =>
  Manifold.cube([width, width, 30], true)
    .intersect(Manifold.cube([1.25 * width, 1.25 * width, 30], true).rotate([0, 0, 45]))
    .translate([15, 20, 5]);
/**
 * Each corner loses a right-angled triangle of height (SQRT1_2 - 0.625) * width, whose area is
 * that height squared. For a width of 8 the height is about 0.657, so four corners take about 1.73
 * from 64 and leave 62.27.
 */
const bevelledSquare = (width: number) => width ** 2 * (1 - 4 * (SQRT1_2 - 0.625) ** 2);
/**
 * The cut starts at x = 19, 4 from the axis of a rod of radius 5. Of its 32 sides 26 remain, two
 * of them shortened, and the flat makes 27; with the 6 faces of the plate that gives the 33
 * expected below.
 */
const flattened = () => rod(5, 15, -1, 11).subtract(Manifold.cube([9, 40, 20]).translate([19, 0, -5]));

it("makes a named body of a cube, and marks it as descending from a mesh", async () => {
  const { body, context, volume } = await convert(payloadOf(Manifold.cube([2, 3, 4])));
  expect([body.name, volume]).toEqual(["Solid 1", expect.closeTo(24, 9)]);
  expect(body.faces.map(({ key }) => key)).toEqual([0, 1, 2, 3, 4, 5].map((index) => `m:face:${index}`));
  expect(context.meshDerivedShapes.has(body.shape)).toBe(true);
});

describe.each<[string, (solid: Solid) => Solid, Partial<MeshSolidFeature>]>([
  ["upright, exact planes", (solid) => solid, {}],
  ["askew, tolerant planes", askew, { merge: "tolerant" }],
])("%s", (_name, place, options) => {
  // The 38 faces are 6 of the plate and 32 facets of the hole.
  it("leaves a hole faceted unless it is asked to make it round", async () => {
    const solid = place(plate().subtract(rod(5, 15, -1, 11)));
    const { body, volume } = await convert(payloadOf(solid), options);
    expect([body.faces.length, volume]).toEqual([38, expect.closeTo(solid.volume(), 1)]);
  });

  // Each row gives the faces and the volume with exact cylinders. The hole and boss take away 9π *
  // 10 and add 16π * 6 above the plate, hence + 6π, and have 6 + 1 + 2 faces. The neck between the
  // two plates keeps its 32 facets, so its volume is that of a 32-sided prism, 10 * 16 * 64 *
  // sin(π / 16), while the two holes become one face each.
  it.each<[string, () => Solid, faces: number, volume: number]>([
    ["a through hole", () => plate().subtract(rod(5, 15, -1, 11)), 7, 24_000 - 250 * PI],
    ["a blind hole over a thin floor", () => plate().subtract(rod(5, 15, 0.2, 11)), 8, 24_000 - 245 * PI],
    [
      "a hole and a boss",
      () =>
        plate()
          .subtract(rod(3, 15, -1, 11, 9))
          .add(rod(4, 40, 5, 16)),
      9,
      24_000 + 6 * PI,
    ],
    ["a wide boss on a thin plate", () => plate(0.8).add(rod(10, 30, 0.4, 20.8)), 8, 1920 + 2000 * PI],
    [
      "the holes of two plates, but not of the neck that joins them",
      () =>
        plate()
          .add(plate().translate([0, 0, 20]))
          .add(rod(8, 40, 5, 25))
          .subtract(rod(5, 15, -1, 31)),
      12 + 32 + 2,
      48_000 + 10 * 16 * 64 * Math.sin(PI / 16) - 500 * PI,
    ],
    ["a pin", () => rod(2, 0, 0, 30), 3, 120 * PI],
    ["a square bar with bevelled edges, which is none", () => bar(8), 10, 30 * bevelledSquare(8)],
    ["a square hole with bevelled corners", () => plate().subtract(bar(8)), 14, 24_000 - 10 * bevelledSquare(8)],
    ["a hole for a shaft with a flat", () => plate().subtract(flattened()), 33, plate().subtract(flattened()).volume()],
    ["a hexagonal hole, which is none", () => plate().subtract(rod(4, 15, -1, 11, 6)), 12, 24_000 - 240 * Math.sqrt(3)],
  ])("makes exact cylinders of %s", async (_part, make, faces, expected) => {
    // The empty list of warnings also covers the shapes that are no cylinders: they stay faceted
    // without a message.
    const { body, volume, warnings } = await convert(payloadOf(place(make())), { ...options, cylinders: true });
    expect([body.faces.length, volume, warnings]).toEqual([faces, expect.closeTo(expected, 1), []]);
  });
});

// The post adds 25π * 6 above the plate and its screw hole takes 4π * 16. The counterbore takes
// 16π * 4 and the narrow hole below it 4π * 6. Post and counterbore each bring two walls and one
// ring, hence 3 + 3 faces on top of the plate's 6.
it.each<[string, Solid, faces: number, volume: number]>([
  [
    "a post with a screw hole, and a counterbored hole",
    plate()
      .add(rod(5, 15, 5, 16))
      .subtract(rod(2, 15, -1, 17))
      .subtract(rod(4, 40, 6, 11))
      .subtract(rod(2, 40, -1, 11)),
    6 + 3 + 3,
    24_000 + 150 * PI - 64 * PI - 64 * PI - 24 * PI,
  ],
  ["a spacer", rod(5, 0, 0, 8).subtract(rod(2, 0, -1, 9)), 4, 168 * PI],
])("makes exact cylinders of %s, which older steps leave faceted", async (_part, part, faces, expected) => {
  const older = { merge: "tolerant", cylinders: true } as const;
  const { body, volume, warnings } = await convert(payloadOf(part), { ...older, nested: true });
  expect([body.faces.length, volume, warnings]).toEqual([faces, expect.closeTo(expected, 1), []]);
  // The same part without `nested` must keep more faces, so documents with such steps keep the
  // result they had.
  expect((await convert(payloadOf(part), older)).body.faces.length).toBeGreaterThan(faces);
});

it("leaves a pot its twelve sides", async () => {
  const pot = rod(30, 0, 0, 40, 12).subtract(rod(20, 0, 3, 41));
  const { body } = await convert(payloadOf(pot), { merge: "tolerant", cylinders: true, nested: true });
  // With both walls faceted there would be 12 + 12 + 3 faces. Sixteen means that one wall became a
  // single cylinder while the other kept its twelve sides.
  expect(body.faces.length).toBe(12 + 4);
});

it("keeps the facets of a slanted hole, whose volume is not a cylinder's, and still makes the other one exact", async () => {
  const slanted = Manifold.cylinder(40, 4, 4, 16, true).rotate([0, 20, 0]).translate([40, 20, 5]);
  const withSlanted = plate().subtract(slanted);
  const { body, volume, warnings } = await convert(payloadOf(withSlanted.subtract(rod(5, 15, -1, 11))), {
    merge: "tolerant",
    cylinders: true,
  });
  // The slanted hole counts with its faceted volume, measured on the mesh, and only the upright
  // one with the exact 25π * 10.
  expect([body.faces.length, volume]).toEqual([6 + 16 + 1, expect.closeTo(withSlanted.volume() - 250 * PI, 1)]);
  expect(warnings).toEqual([expect.stringMatching(/^1 cylinder stays faceted: /)]);
});

it("leaves only a face whose outline runs back over itself to its triangles", async () => {
  // Pairs of x and y. The third corner goes back from x = 10 to 9.99 along the side just drawn.
  const outline = [0, 0, 10, 0, 9.99, 0, 10, -5, 20, -5, 20, 8, 0, 8];
  const count = outline.length / 2;
  const at = (z: number) => outline.flatMap((value, n) => (n % 2 === 1 ? [value, z] : [value]));
  const lid = [1, 2, 3, 1, 3, 4, 1, 4, 5, 0, 1, 5, 0, 5, 6];
  const walls = Array.from({ length: count }, (_, a) => {
    const b = (a + 1) % count;
    return [a, b, b + count, a, b + count, a + count];
  }).flat();
  // Reversing the whole list also turns each triangle round, so the bottom faces down while the
  // same triangles, shifted by `count`, face up.
  const indices = Uint32Array.from([...lid.toReversed(), ...lid.map((corner) => corner + count), ...walls]);
  const positions = Float32Array.from([...at(0), ...at(5)]);
  const { body, volume } = await convert(encodeMeshSolidPayload({ positions, indices }));
  // Lid and bottom keep their 5 triangles each, and the 7 walls are still merged into one face
  // each.
  expect([body.faces.length, volume]).toEqual([5 + 5 + count, expect.closeTo(5 * (20 * 8 + 10 * 5), 0)]);
});

it("takes an edge that is shorter than its corner is beside a face", async () => {
  const ground = [0, 0, 0, 600, 0, 0, 600, 600, 0, 0, 600, 0];
  const top = [0, 0, 600, 600, 0, 600, 600, 600, 600, 0, 600, 600];
  // The first of these corners lies 0.0009 above the top and about 0.0011 from the cube's corner.
  // With the margin of 1.5 its tolerance comes to about 0.00135, more than the length of that
  // edge, so the edge has to be made with the library's own precision instead.
  const dent = [599.9994, 600, 600.0009, 599, 600, 600, 599, 599, 600];
  const walls = [0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 3, 0, 4, 3, 4, 7, 2, 3, 9, 3, 7, 9, 2, 9, 8, 2, 8, 6];
  const lid = [10, 4, 5, 10, 5, 6, 10, 6, 8, 10, 8, 9, 10, 9, 7, 10, 7, 4];
  const indices = Uint32Array.from([0, 2, 1, 0, 3, 2, ...walls, ...lid]);
  const positions = Float32Array.from([...ground, ...top, ...dent]);
  const { volume } = await convert(encodeMeshSolidPayload({ positions, indices }), { merge: "tolerant" });
  expect(volume / 600 ** 3).toBeCloseTo(1, 7);
});

it("closes the mouths of a hole where three corners lie on one line", async () => {
  // The corner at (5, 0) is pulled in to x = 5 * cos(π / 32), about 4.976. With 64 sides its two
  // neighbours have that same x, so the three lie on one line.
  const flattenedRing = moved(drilledPlate(40, 10, 5, 64), ([x, y, z]) =>
    Math.hypot(x - 5, y) < 1e-6 ? [x * Math.cos(PI / 32), y, z] : [x, y, z],
  );
  // At this angle rounding takes all area from the last triangle of a mouth.
  const tilt = { m: axisAngleMatrix([1, 2, 3], 224), t: [100, -40, 3] } as const;
  const { positions, indices } = weldMesh(soupMesh(moved(flattenedRing, (point) => transformPointBy(tilt, point))));
  const payload = encodeMeshSolidPayload({ positions: Float32Array.from(positions), indices });
  const { body, volume } = await convert(payload, { merge: "tolerant", cylinders: true });
  expect([body.faces.length, volume]).toEqual([7, expect.closeTo(16_000 - 250 * PI, 0)]);
});

const cube = payloadOf(Manifold.cube([1, 1, 1]));

// Each row damages one thing and leaves intact what is checked before it. The last lowers the
// triangle count from 12 to 11 and cuts off the matching three indices, so the payload itself is
// consistent and only the missing triangle makes the solid invalid.
it.each<[Uint8Array, string]>([
  [cube.subarray(0, 11), "Mesh payload is truncated"],
  [cube.with(3, 0), "Unknown mesh payload"],
  [Uint8Array.of(...cube, 0), "Mesh payload has the wrong size"],
  [cube.with(cube.length - 4, 8), "Mesh payload has an invalid vertex index"],
  [cube.with(8, 11).subarray(0, -12), "OCCT could not build a valid solid from this mesh (BRepCheck failed)"],
])("refuses damaged payload %#", async (payload, message) => {
  await expect(convert(payload)).rejects.toThrow(`Mesh to solid failed: ${message}`);
});

it("writes the stored layout", () => {
  // 258 needs two bytes, so it shows the byte order: it must be stored as 02 01 00 00, lowest byte
  // first.
  const bytes = encodeMeshSolidPayload({ positions: Float32Array.of(1, 0, -2), indices: Uint32Array.of(0, 0, 258) });
  expect(Buffer.from(bytes).toString("hex")).toBe(
    ["4f4d5331", "0100000001000000", "0000803f00000000000000c0", "000000000000000002010000"].join(""),
  );
});
