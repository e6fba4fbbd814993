/*
 * Compares cases built round solids with volumes worked out by hand: the outer block or a solid
 * made to match it, less what the case encloses. The last test goes through a whole session
 * instead, since its part is imported and has to be opened at a curved face.
 */
import { describe, expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import {
  box,
  context,
  isAtBottom,
  make,
  post,
  rounded,
  shell,
  sunkInto,
  tub,
  type ShellCase,
} from "#test/support/kernel/hollowed-solids.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";

const { oc, volumeOf, isSolidValid } = context;

/**
 * The hole has a radius of 1.5, less than the walls of 2 that grow into it from all round, so the
 * case fills it.
 */
const screwed = make.cut(box, make.cylinder(1.5, 20, [20, 15, 0]));
/** A boss touches two ribs. */
const bridged = make.fuse(
  make.fuse(make.fuse(box, make.cylinder(3, 8, [20, 15, 19])), make.box([30, 3, 5], [5, 10, 19])),
  make.box([30, 3, 3], [5, 17, 19]),
);
/**
 * The outside of the case for `bridged`, built by hand with each part grown by the wall of 1: the
 * boss goes from a radius of 3 to 4, and the ribs from 30 by 3 to 32 by 5. All parts start at 0,
 * where the case is open.
 */
const bridgedCase = make.fuse(
  make.fuse(
    make.fuse(make.box([42, 32, 21], [-1, -1, 0]), make.cylinder(4, 28, [20, 15, 0])),
    make.box([32, 5, 25], [4, 9, 0]),
  ),
  make.box([32, 5, 23], [4, 16, 0]),
);

describe("a shell", () => {
  // The box measures 40 by 30 by 20, and unless a case says otherwise the walls are 2 thick and
  // the top is open, so the outside is 44 by 34 by 22. A clearance counts on every side, even the
  // open one: 0.2 makes the space inside 40.4 by 30.4 by 20.4, and the walls come on top of that.
  // A hole of radius 0.3 vanishes with a clearance of 0.4.
  it.each<ShellCase>([
    ["outside a box, with sharp corners", box, { direction: "outside" }, 44 * 34 * 22 - 24_000],
    ["with some clearance", box, { direction: "outside", clearance: 0.2 }, 44.4 * 34.4 * 22.4 - 40.4 * 30.4 * 20.4],
    ["outside a box with a screw hole, which it fills", screwed, { direction: "outside" }, 32_912 - volumeOf(screwed)],
    [
      "with a clearance that closes a hole",
      make.cut(box, make.cylinder(0.3, 20, [20, 15, 0])),
      { direction: "outside", clearance: 0.4 },
      44.8 * 34.8 * 22.8 - 40.8 * 30.8 * 20.8,
    ],
    [
      "outside a tub with a screw hole",
      make.cut(tub, make.cylinder(1.5, 20, [20, 15, 0])),
      { direction: "outside" },
      volumeOf(rounded(make.box([44, 34, 22]), 5, isAtBottom)) - volumeOf(tub) + Math.PI * 1.5 ** 2 * 20,
    ],
    [
      "outside a countersunk hole, into which it dips",
      sunkInto(box, 1.5, 2.9),
      { direction: "outside" },
      32_912 - volumeOf(sunkInto(box, 1.5, 2.9)) - (Math.PI / 3) * (4.9 - 2 * Math.SQRT2) ** 3,
    ],
    [
      "outside a boss with a rounded foot",
      post,
      { direction: "outside", thickness: 1, open: ["bottom"] },
      42 * 32 * 21 + Math.PI * 36 * 8 - volumeOf(post),
    ],
    [
      "outside a boss that touches two ribs, whose walls run into each other",
      bridged,
      { direction: "outside", thickness: 1, open: ["bottom"] },
      volumeOf(bridgedCase) - volumeOf(bridged),
    ],
    [
      "outside with walls of their own thickness",
      box,
      { direction: "outside", clearance: 0.2, walls: { bottom: 4 } },
      44.4 * 34.4 * 24.4 - 40.4 * 30.4 * 20.4,
    ],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });

  it("opens a case at the dimple of an imported part", async () => {
    const kernel = await openKernelSession();
    // The centre lies in the top of the box, so the lower half of the ball is taken out and leaves
    // a rim of radius 4.
    const ball = new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(20, 15, 20), 4).Shape();
    const file = importOfSolids(make.cut(box, ball));
    const read = await kernel.evaluate([file]);
    const [body] = read.bodies;
    const bodyId = body?.id ?? "";
    // The key of the dimple is only known once the import has been evaluated, hence the first run.
    const dimple = faceRef(read, bodyId, body?.faces.find(({ surface }) => surface === "sphere")?.key ?? "");
    const fields = { bodyId, faces: [dimple], thickness: 1, direction: "outside" };
    const { errors, bodies } = await kernel.evaluate([file, stepOf("shell", "s", fields)]);
    expect(errors).toEqual({});
    // Walls of 1 cover all six sides here, so the outside is 42 by 32 by 22. The opening takes a
    // disc of radius 4 and height 1 out of the top wall, which is 16π.
    expect(bodies[0]?.volume).toBeCloseTo(42 * 32 * 22 - 24_000 - Math.PI * 16, 4);
  });
});
