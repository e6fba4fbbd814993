/*
 * Hollows solids and compares the volume left with one known beforehand, so that a wall that is
 * missing, too thick or doubled shows up as a difference. The first group shells bare kernel
 * shapes and also asks whether the result is valid; the second runs a whole model through its
 * sketch, extrude and shell steps.
 */
import { describe, expect, it } from "vitest";

import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { box, context, cutDisc, make, shell, type ShellCase } from "#test/support/kernel/hollowed-solids.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const { oc, volumeOf, isSolidValid } = context;

/** A knob that narrows a little towards its top, with six flutes and a bore. */
const knob = make.cut(
  turnOf(
    oc,
    polygonFace(oc, [
      [0, 0, 0],
      [13.25, 0, 0],
      [11.95, 0, 19.4],
      [0, 0, 19.4],
    ]),
    [0, 0, 0],
    [0, 0, 1],
  ),
  make.cylinder(3.2, 19.4),
  ...[1, 3, 5, 7, 9, 11].map((twelfth) => {
    // The flutes stand 60° apart, centred on the foot's radius. As the side leans in to 11.95,
    // they cut 1.7 deep at the foot but only 0.4 at the top.
    const turn = (twelfth * Math.PI) / 6;
    return make.cylinder(1.7, 19.4, [13.25 * Math.cos(turn), 13.25 * Math.sin(turn), 0]);
  }),
);
/** A boss with a rib through it, which is thinner than two walls. */
const ribbed = make.fuse(make.fuse(box, make.cylinder(4, 7, [20, 15, 19])), make.box([30, 3, 7], [5, 15, 19]));

describe("a shell", () => {
  it.each<ShellCase>([
    [
      "in a fluted knob, whose leaning sides can only be checked roughly",
      knob,
      { thickness: 0.8, open: ["bottom"] },
      1874.8313,
    ],
    [
      "in a boss with a rib, round the corner at the foot of both",
      ribbed,
      { open: ["bottom"] },
      // The room in the boss widens below the rib.
      volumeOf(ribbed) - 18 * 36 * 26 - 6 * Math.PI * 2 ** 2 - 1.3787,
    ],
    [
      "on into a tower, through which a rib runs that is all wall",
      make.fuse(make.fuse(box, make.box([20, 8, 12], [10, 11, 18])), make.box([30, 2, 5], [5, 14, 18])),
      { open: ["bottom"] },
      24_000 + 20 * 8 * 10 + 10 * 2 * 3 - 36 * 26 * 18 - 16 * 4 * 10,
    ],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });
});

// The last number is the room beyond the box's inner side at 58: a strip 2 × 28 through its wall
// and half a disc, or, for 62, a disc cut 4 from its middle.
it.each([
  ["half out of its side", 60, 2 * 28 + (Math.PI * 14 ** 2) / 2],
  ["out of its side by more than half", 62, cutDisc(14, 4)],
])("hollows a box on into a round tower that stands %s", async (_, middle, beside) => {
  const part = await showModel(
    sketchStep("ground", rectangle([0, 0], 60, 40)),
    extrudeStep("box", "ground", { distance: 20 }),
    sketchStep("round", circles([middle, 20, 16])),
    extrudeStep("tower", "round", { distance: 35, operation: "join", targetBodyId: "body:box" }),
  );
  const faces = [part.face("box", "tower:end:0")];
  const hollow = await part.with(stepOf("shell", "wall", { bodyId: "body:box", faces, thickness: 2 }));
  // The box's room is 16 high, from 2 to 18; above it the tower's goes on for 17, up to its open
  // end at 35.
  const room = 16 * (56 * 36 + beside) + 17 * Math.PI * 14 ** 2;
  expect(hollow.body("box").volume).toBeCloseTo(part.body("box").volume - room, 3);
});
