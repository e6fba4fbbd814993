/*
 * Compares the volumes of shells with rooms that are worked out by hand or built as solids of
 * their own. The sums in the table rest on these rules: an edge that points outwards, rounded by
 * r, leaves the room a radius of r less the thickness, or a sharp edge if nothing remains; one
 * that points inwards gets r plus the thickness. Where a request names no thickness, the numbers
 * assume 2 mm. The last test goes through sketch, extrusion, fillet and shell steps instead of
 * ready shapes.
 */
import { describe, expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import {
  angle,
  box,
  context,
  isAtBottom,
  isUpright,
  keysOf,
  make,
  rounded,
  shell,
  type ShellCase,
} from "#test/support/kernel/hollowed-solids.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const { volumeOf, isSolidValid } = context;

/** A step, round at all edges but those at its bottom. */
const stepped = rounded(make.fuse(box, make.box([15, 30, 32])), 1, ({ midpoint: [, , z] }) => z > 1);
/** An angled tray, less round at its upright edges than at its bottom, and the room behind its walls of 1.5 mm. */
const angledTray = rounded(rounded(angle, 1, isUpright), 3, isAtBottom);
/**
 * The corner that points inwards becomes rounder, 1 + 1.5 = 2.5 mm, while the other upright edges
 * vanish in the wall. At the bottom 3 - 1.5 = 1.5 mm remain. The height is 20 - 1.5 mm, for a
 * floor without a lid.
 */
const angledTrayRoom = rounded(
  rounded(
    make.prism(
      [
        [1.5, 1.5],
        [38.5, 1.5],
        [38.5, 8.5],
        [8.5, 8.5],
        [8.5, 28.5],
        [1.5, 28.5],
      ],
      18.5,
    ),
    2.5,
    (edge) => isUpright(edge) && edge.midpoint[0] === 8.5 && edge.midpoint[1] === 8.5,
  ),
  1.5,
  isAtBottom,
);

describe("a shell", () => {
  // The room of the step is 36 x 26 x 18 mm, and 11 x 26 mm for another 12 mm up in its higher
  // part. The foot, rounded by 1 mm, gives the room a radius of 1 + 2 = 3 mm, which adds 3² (1 -
  // π/4) along 26 mm.
  it.each<ShellCase>([
    [
      "behind the rounded edges of a step, but for the one at its foot",
      stepped,
      { open: ["bottom"] },
      volumeOf(stepped) - 18 * 36 * 26 - 26 * (11 * 12 + 3 ** 2 * (1 - Math.PI / 4)),
    ],
    [
      "in an angled tray whose bottom is rounder than its upright edges",
      angledTray,
      { thickness: 1.5 },
      volumeOf(angledTray) - volumeOf(angledTrayRoom),
    ],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    // Both are compared at once, since a valid solid can still have the wrong volume.
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });

  it("keeps a barely rounded edge between two openings as a post on a rounder bottom", async () => {
    const tray = rounded(rounded(box, 1, isUpright), 3, isAtBottom);
    const body = await shell(tray, { open: ["top", "right", "front"] });
    // Up to where the roundings end, and above that.
    const low =
      volumeOf(rounded(make.box([36, 26, 9], [2, 2, 2]), 1, ({ midpoint: [, , z] }) => z === 2)) - 36 * 26 * 8;
    // The bottom roundings end at 3 mm, which leaves 17 mm above. There the room reaches through
    // both openings, 38 x 28 mm, but for a square of 1 mm that holds the post and what its
    // rounding had cut off already.
    expect(volumeOf(body.shape)).toBeCloseTo(volumeOf(tray) - low - 17 * (38 * 28 - 1), 4);
  });

  it("fits behind rounded edges that end at a tower with a rounded foot", { timeout: 300_000 }, async () => {
    const sharp = make.fuse(box, make.cylinder(7, 32, [20, 3, 0]));
    const solid = rounded(sharp, 1, ({ midpoint: [, , z] }) => z === 20);
    const [plain, body] = [await shell(sharp, { open: ["bottom"] }), await shell(solid, { open: ["bottom"] })];
    // A solid less its shell is the room, so the roundings, even the one at the foot of the tower,
    // must leave the room as it is without them.
    expect(volumeOf(solid) - volumeOf(body.shape)).toBeCloseTo(volumeOf(sharp) - volumeOf(plain.shape), 3);
  });

  it("fits into a tray whose upright edges are less round than it is thick, and those at the bottom more", async () => {
    const tray = rounded(rounded(box, 2, isUpright), 3, isAtBottom);
    const body = await shell(tray, { thickness: 2.4 });
    // The upright edges are sharp here, as 2 mm is less than the wall; at the bottom 3 - 2.4 = 0.6
    // mm remain.
    const room = rounded(make.box([35.2, 25.2, 17.6], [2.4, 2.4, 2.4]), 0.6, ({ midpoint: [, , z] }) => z === 2.4);
    expect(volumeOf(body.shape)).toBeCloseTo(volumeOf(tray) - volumeOf(room), 4);
    const inside = keysOf(body).filter((key) => key.startsWith("s:inner:"));
    const roundings = [1, 2, 3, 4].map((counter) => `s:inner:round#${counter}`);
    const sides = ["back", "bottom", "front", "left", "right"].map((side) => `s:inner:${side}`);
    // Only the four roundings at the bottom have a counterpart inside. The open top has none
    // either.
    expect(inside).toEqual([...sides, ...roundings]);
  });
});

it("hollows a box whose rounded edges end at a block that stands out of its side", async () => {
  const part = await showModel(
    sketchStep("ground", rectangle([0, 0], 40, 30)),
    extrudeStep("box", "ground", { distance: 20 }),
    sketchStep("aside", rectangle([10, 12], 15, 30)),
    extrudeStep("block", "aside", { distance: 32, operation: "join", targetBodyId: "body:box" }),
  );
  // At this height lie both the upper edges of the box and the foot of the block. The key of an
  // edge joins those of its two faces.
  const edges = part.body("box").edges.flatMap(({ key, midpoint: [, , z] }) => {
    const [first = "", second = ""] = key.split("|");
    return Math.abs(z - 20) < 1e-6 ? part.edge("box", first, second) : [];
  });
  const round = await part.with(stepOf("fillet", "round", { edges, radius: 1 }));
  const faces = [round.face("box", "box:start:0")];
  const hollow = await round.with(stepOf("shell", "wall", { bodyId: "body:box", faces, thickness: 2 }));
  // The room reaches further out where its corners are round: at the foot of the block, and below beside it.
  const corners = (1 - Math.PI / 4) * (3 ** 2 * (16 + 11 + 16) + 2 ** 2 * 2 * 18);
  // Below 18 mm the block adds 11 x 12 mm behind the box; above, it rises another 12 mm over 11 x
  // 26 mm.
  const room = 18 * (36 * 26 + 11 * 12) + 12 * 11 * 26 + corners;
  // As a ratio, this allows about 11 mm³ of some 22770. The corners make up about 114, so a room
  // without them would fail.
  expect((round.body("box").volume - hollow.body("box").volume) / room).toBeCloseTo(1, 3);
});
