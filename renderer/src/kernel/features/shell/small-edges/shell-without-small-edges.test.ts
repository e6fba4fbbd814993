import { describe, expect, it, onTestFinished, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { sharedFullLibrary } from "#test/support/kernel/full-library-thread.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import {
  angle,
  box,
  context,
  cutDisc,
  isAtBottom,
  isAtTop,
  isUpright,
  make,
  rounded,
  shell,
  sunkInto,
  tub,
  type ShellCase,
} from "#test/support/kernel/hollowed-solids.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";

const { volumeOf, isSolidValid } = context;

/** Round at two of its upright edges, with chamfers round its top. */
const rimmed = rounded(
  rounded(box, 5, (edge) => isUpright(edge) && edge.midpoint[0] === 40),
  1,
  ({ midpoint: [, , z] }) => z === 20,
  "chamfer",
);
const pillow = rounded(box, 3, () => true);
const pillar = rounded(box, 3, isUpright);
/** All edges but those at its foot are round. */
const roundedPlate = (size: Vec3, radius: number): TopoDS_Shape =>
  rounded(rounded(make.box(size), radius, isUpright), radius, ({ midpoint: [, , z] }) => z === size[2]);
/** Edges of several radii, as of a case for something to carry about. */
const soft = rounded(rounded(box, 6, isUpright), 2, isAtBottom);
/** All upright edges are round but the one that points inwards. */
const softAngle = rounded(angle, 3, (edge) => isUpright(edge) && edge.midpoint[0] !== 10);
/** Its bottom edges are cut less deep than walls are thick. */
const bevelled = rounded(rounded(box, 6, isUpright), 1, isAtBottom, "chamfer");
/** Eight edges, each rounded less than walls are thick. */
const octagon = rounded(
  make.prism(
    Array.from({ length: 8 }, (_, corner) => {
      const turn = ((corner + 0.5) * Math.PI) / 4;
      return [20 * Math.cos(turn), 20 * Math.sin(turn)] as const;
    }),
    20,
  ),
  1,
  isUpright,
);
/** Three chamfers meet in a small triangle at each corner. */
const gem = rounded(box, 3, () => true, "chamfer");
/** Where the chamfers of its left edges meet, so do the top and the front. */
const wedge = rounded(box, 3, ({ midpoint: [x, y, z] }) => x === 0 && (z === 20 || (z === 10 && y === 0)), "chamfer");
/** A hole comes out of its chamfered corner. */
const grazed = make.cut(
  rounded(box, 7, (edge) => isUpright(edge) && edge.midpoint[0] + edge.midpoint[1] === 0, "chamfer"),
  make.cylinder(1.25, 20, [3, 3, 0]),
);
/** A hole leaves only the end of the chamfer behind it. */
const nicked = make.cut(rounded(box, 5, isAtBottom, "chamfer"), make.cylinder(10, 20, [27.5, 21.25, 0]));
/** The room in it, but for the wall of the hole. */
const nickedRoom = rounded(
  make.box([36, 26, 18], [2, 2, 2]),
  1 + 2 * Math.SQRT2,
  ({ midpoint: [, , z] }) => z === 2,
  "chamfer",
);
/** The countersink comes out of a chamfer. */
const sunk = sunkInto(rounded(box, 1.7, isAtBottom, "chamfer"), 2, 4);
const sunkRoom = rounded(
  make.box([37, 27, 18.5], [1.5, 1.5, 1.5]),
  1.5 * Math.SQRT2 - 1.3,
  ({ midpoint: [, , z] }) => z === 1.5,
  "chamfer",
);
/** Two round posts that have grown together, with a rounding up along either side between them. */
const twins = (radius: number, rounding: number, height: number) =>
  rounded(
    make.fuse(make.cylinder(radius, height), make.cylinder(radius, height, [8, 0, 0])),
    rounding,
    (edge) => isUpright(edge) && Math.abs(edge.midpoint[0] - 4) < 1e-6,
  );

describe("a shell", () => {
  it.each<ShellCase>([
    // The library would lose most of the body, and call the rest valid.
    [
      "with thicker round corners under a chamfered rim",
      rimmed,
      { thickness: 1.5, walls: { "round#4": 2, "round#5": 2 } },
      // With all of them as thick, the library makes it 5493.7166.
      5504.6931,
    ],
    ["with a thicker floor that runs into round edges", tub, { walls: { bottom: 3 } }, volumeOf(tub) - 36 * 26 * 17],
    ["as thick as its edges are round", tub, { thickness: 3 }, volumeOf(tub) - 34 * 24 * 17],
    ["thicker than its edges are round", tub, { thickness: 4 }, volumeOf(tub) - 32 * 22 * 16],
    [
      "open where all edges are round",
      pillow,
      {},
      // The room has edges of 1 mm; its ceiling is cut through to the outside.
      volumeOf(pillow) - (34 * 24 * 16 + 2 * 34 * 14 + 2 * 24 * 14 + Math.PI * (34 + 24 + 14 + 4 / 3)) - 34 * 24 * 2,
    ],
    [
      "open at neighbours, one of which runs into round edges",
      pillar,
      { open: ["top", "left"] },
      volumeOf(pillar) - (36 * 26 - 4 + Math.PI) * 18 - 24 * 18 * 2,
    ],
    [
      "in a wide plate, between whose round edges the library can't measure",
      roundedPlate([110, 98, 8], 0.9),
      { thickness: 0.4 },
      volumeOf(roundedPlate([110, 98, 8], 0.9)) -
        volumeOf(roundedPlate([109.2, 97.2, 7.2], 0.5)) -
        0.4 * (109.2 - 1) * (97.2 - 1),
    ],
    ["open where all edges are less round than it is thick", pillow, { thickness: 4 }, volumeOf(pillow) - 32 * 22 * 16],
    ["beside edges of several radii", soft, { thickness: 5 }, volumeOf(soft) - (30 * 20 - 4 + Math.PI) * 15],
    // The room is what all its planes leave when those of the walls have moved inwards.
    ["behind corners where chamfers meet", gem, { thickness: 1 }, volumeOf(gem) - 18963.5699],
    ["open beside a corner where chamfers meet", wedge, {}, volumeOf(wedge) - 16632.7533],
    [
      "that swallow many round edges",
      octagon,
      {},
      volumeOf(octagon) - 8 * Math.tan(Math.PI / 8) * (20 * Math.cos(Math.PI / 8) - 2) ** 2 * 18,
    ],
    ["that swallow chamfers", bevelled, {}, volumeOf(bevelled) - (36 * 26 - 16 * (4 - Math.PI)) * 18],
    [
      "behind a hole that comes out of a chamfered corner",
      grazed,
      { thickness: 2.5 },
      volumeOf(grazed) -
        17.5 * (35 * 25 - (2 + 2.5 * Math.SQRT2) ** 2 / 2 - Math.PI * 3.75 ** 2 + cutDisc(3.75, 2.5 + Math.SQRT1_2)),
    ],
    [
      "round a countersink that comes out of a chamfer",
      sunk,
      { thickness: 1.5 },
      volumeOf(sunk) - volumeOf(sunkInto(sunkRoom, 3.5, 4 + 1.5 * Math.SQRT2)),
    ],
    [
      "behind what a hole leaves of a chamfer",
      nicked,
      {},
      volumeOf(nicked) - volumeOf(make.cut(nickedRoom, make.cylinder(12, 20, [27.5, 21.25, 0]))),
    ],
    [
      "beside round edges and round a corner that points inwards",
      softAngle,
      { thickness: 3 },
      volumeOf(softAngle) - (34 * 4 + 4 * 20 + 9 - (9 / 4) * Math.PI) * 17,
    ],
    [
      "between roundings that run up along round faces",
      twins(6, 1, 10),
      { thickness: 1 },
      volumeOf(twins(6, 1, 10)) - volumeOf(twins(5, 2, 9)),
    ],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });

  it("keeps a barely rounded edge between two openings as a post", async () => {
    const solid = rounded(box, 1, isUpright);
    const body = await shell(solid, { open: ["top", "right", "front"] });
    expect(volumeOf(body.shape)).toBeCloseTo(volumeOf(solid) - 18 * (38 * 28 - 1), 4);
  });

  it("hollows an oval lid that is barely rounded at its foot", async () => {
    const sharp = make.ellipse(30, 20, 8);
    const lid = rounded(sharp, 1, isAtBottom);
    const room = volumeOf(sharp) - volumeOf((await shell(sharp)).shape);
    expect(volumeOf(lid) - volumeOf((await shell(lid)).shape)).toBeCloseTo(room, 2);
  });

  it.each([
    [3, 2.4],
    [3, 3],
    [3.5, 2.4],
    [4.3, 2.4],
  ])("hollows a box with a bevelled rim and corners of %f mm to %f mm", async (corner, thickness) => {
    const solid = rounded(rounded(box, corner, isUpright), 1, isAtTop, "chamfer");
    const room = make.box([40 - 2 * thickness, 30 - 2 * thickness, 20 - thickness], [thickness, thickness, thickness]);
    const bevel = thickness * Math.SQRT2 + 1 - thickness;
    // Its corners run up to the bevel, and then into a point.
    const radius = corner - thickness;
    const corners = (4 - Math.PI) * radius ** 2 * (20 - thickness - bevel + radius / 3);
    const body = await shell(solid, { thickness });
    expect(volumeOf(body.shape)).toBeCloseTo(
      volumeOf(solid) - volumeOf(rounded(room, bevel, isAtTop, "chamfer")) + corners,
      3,
    );
  });

  it("hollows an angled box with round corners and a bevelled rim", async () => {
    const solid = rounded(rounded(angle, 3, isUpright), 1, isAtTop, "chamfer");
    const outline = [
      [2, 2],
      [38, 2],
      [38, 8],
      [8, 8],
      [8, 28],
      [2, 28],
    ] as const;
    const room = rounded(make.prism(outline, 18), 5, ({ midpoint: [x, y] }) => x === 8 && y === 8);
    const bevel = 2 * Math.SQRT2 - 1;
    const corners = 5 * (1 - Math.PI / 4) * (18 - bevel + 1 / 3);
    const body = await shell(solid);
    expect(volumeOf(body.shape)).toBeCloseTo(
      volumeOf(solid) - volumeOf(rounded(room, bevel, ({ midpoint: [, , z] }) => z === 18, "chamfer")) + corners,
      3,
    );
  });

  it("searches for as long as it takes on a slow machine", async () => {
    const kernel = await openKernelSession();
    const run = sharedFullLibrary.run.bind(sharedFullLibrary);
    const slowRun: typeof run = (name, input, limitMs = 0) =>
      limitMs > 60_000 ? run(name, input, limitMs) : Promise.reject(new Error("stopped"));
    const search = vi.spyOn(sharedFullLibrary, "run").mockImplementation(slowRun);
    onTestFinished(() => search.mockRestore());
    const file = importOfSolids(tub);
    const read = await kernel.evaluate([file]);
    const [body] = read.bodies;
    const bodyId = body?.id ?? "";
    const top = faceRef(read, bodyId, body?.faces.find(({ normal }) => (normal?.[2] ?? 0) > 0.9)?.key ?? "");
    const hollow = await kernel.evaluate([file, stepOf("shell", "s", { bodyId, faces: [top], thickness: 4 })]);
    expect([hollow.errors, hollow.bodies[0]?.volume]).toEqual([{}, expect.closeTo(volumeOf(tub) - 32 * 22 * 16, 4)]);
  });
});
