/*
 * Hollows small solids of known size and compares volume, validity, face names and failure
 * messages with values worked out by hand. The cases in the first group hand a solid and a few
 * settings to a shared helper, and read the outcome through one kernel context and one state that
 * they have in common. The last test runs sketch, extrusion and shell through a whole session
 * instead, since it has to evaluate the same steps again after a change.
 */
import { describe, expect, it, onTestFinished, vi } from "vitest";

import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import {
  angle,
  box,
  context,
  isAtBottom,
  keysOf,
  leaningBox,
  make,
  model,
  noRoom,
  post,
  rounded,
  shell,
  state,
  tub,
  type ShellCase,
  type ShellRequest,
} from "#test/support/kernel/hollowed-solids.ts";
import { addBlock } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { requireSoundWalls } from "./checks/require-sound-walls.ts";

const { oc, volumeOf, isSolidValid, topologyOf } = context;

/**
 * Radius 10 and height 20. With a round wall of 3 and a bottom of 2 the room is a cylinder of
 * radius 7 and height 18, hence the 49 * 18 in the table.
 */
const cup = make.cylinder(10, 20);
const NO_WALLS =
  "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way";
const LOOSE = "Shell failed: the walls would not hold together without these faces; open others";

describe("a shell", () => {
  // The volumes are those of the solid less its room. In a box of 40 by 30 by 20, walls of 2 and
  // an open top leave 36 by 26 by 18; with the bottom open too, the room is 20 high. Behind a
  // corner that points inwards the wall is an arc of radius 2, so the room gains 4 - π in area
  // over a square corner.
  it.each<ShellCase>([
    ["inside a box", box, {}, 24_000 - 36 * 26 * 18],
    ["with two openings", box, { open: ["top", "bottom"] }, 24_000 - 36 * 26 * 20],
    ["round a corner that points inwards", angle, {}, 12_000 - 18 * (36 * 6 + 6 * 20) - 18 * (4 - Math.PI)],
    ["over a groove as deep as it is thick", make.cut(box, make.box([40, 4, 2], [0, 10, 0])), {}, 7408],
    ["with walls of their own thickness", box, { walls: { bottom: 4, left: 1 } }, 24_000 - 37 * 26 * 16],
    [
      "too thick to fit but for thinner ones",
      box,
      { thickness: 16, walls: { front: 3, back: 3 } },
      24_000 - 8 * 24 * 4,
    ],
    [
      "with a thicker wall beside a corner that points inwards",
      angle,
      { walls: { "back#2": 3 } },
      12_000 - 18 * (36 * 5 + 6 * 21),
    ],
    ["with a thicker round wall", cup, { walls: { round: 3 } }, Math.PI * (100 * 20 - 49 * 18)],
    ["with a thinner round wall", cup, { walls: { round: 1 } }, Math.PI * (100 * 20 - 81 * 18)],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    // The volume may be off by less than 0.00005. Validity is checked beside it, as a broken solid
    // can still have the right volume.
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });

  // Without a solid of its own, a case uses the box. That is 30 deep, so two walls of 15 meet and
  // leave no room, and a left wall of 38 with the usual 2 on the right fills all 40 of its width.
  it.each<[message: string, ShellRequest, solid?: TopoDS_Shape]>([
    ["Shell thickness must be at least 0.1 mm", { thickness: 0.09 }],
    ['Missing reference: body "gone"', { bodyId: "gone" }],
    ["Select at least one face to open", { open: [] }],
    ["Shell faces must belong to the shelled body", { open: ["top@other"] }],
    ["A clearance applies to outward shells (a case that fits over the body)", { clearance: 0.2 }],
    ["Clearance must be between 0 and 5 mm", { clearance: 6, direction: "outside" }],
    ["Wall thickness faces must belong to the shelled body", { walls: { "left@other": 1 } }],
    ["Wall thickness must be at least 0.1 mm", { walls: { left: 0 } }],
    ["An open face has no wall; remove it from the wall thicknesses", { walls: { top: 1 } }],
    [noRoom(15), { thickness: 15 }],
    // Nothing would hold the walls of the pocket.
    [LOOSE, { thickness: 1, open: ["top#2"] }, make.cut(box, make.cylinder(8, 6, [20, 15, 16]))],
    // The groove between them is as deep as the wall.
    [NO_WALLS, { thickness: 3 }, make.fuse(tub, rounded(make.box([40, 30, 20], [40, 0, 0]), 3, isAtBottom))],
    [noRoom(38), { walls: { left: 38 } }],
    [noRoom(11), { thickness: 11 }, cup],
    ["Offset Face failed: the offset face turns inside out", { walls: { round: 11 } }, cup],
    [
      "Shell failed: the 0.4 mm clearance offset could not be built",
      { clearance: 0.4, direction: "outside", open: ["bottom"] },
      make.cut(box, new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(20, 15, 20), 0.3).Shape()),
    ],
    [LOOSE, { open: ["top#1"] }, post],
  ])("fails with: %s", async (message, request, solid = box) => {
    // A busy machine takes longer, and then the reasons are looked for less thoroughly.
    const clock = vi.spyOn(performance, "now").mockReturnValue(0);
    // Registered before the expectation, so that the real clock comes back even where that fails.
    // While it stands at 0, the time that explainFailure is told is 0 as well, and neither of its
    // time limits cuts the explanation short.
    onTestFinished(() => clock.mockRestore());
    // The matcher wants the whole message. A plain string would also be found in a longer one,
    // such as that with the added advice to open other faces.
    await expect(shell(solid, request)).rejects.toThrow(expect.objectContaining({ message }));
    // A step that fails must leave the body as it was, down to the very same shape object.
    expect(state.bodies.get("body:block")?.shape).toBe(solid);
  });

  it("names the roundings without which a body can be hollowed, instead of advising walls that fail as well", async () => {
    // Takes the edges at the foot, but for those with their middle within 1 mm of x = 20. That
    // makes two roundings, which are the two keys expected below.
    const button = rounded(leaningBox, 3, ({ midpoint: [x, , z] }) => z === 0 && Math.abs(x - 20) > 1);
    const refused = expect.objectContaining({
      message: expect.stringContaining("hollow the body without them"),
      refs: { bodyId: "body:block", faceKeys: ["round#1", "round#2"] },
    });
    // The bottom has to be the open face: the roundings run into it smoothly, and failForRoundings
    // looks for just such edges.
    await expect(shell(button, { open: ["bottom"] })).rejects.toThrow(refused);
  });

  it("goes another way where the library crashes, as it may over screw holes near all corners", async () => {
    // Just the first call crashes. Later ones reach the library again, so another way that uses it
    // can succeed.
    vi.spyOn(oc.BRepOffsetAPI_MakeThickSolid.prototype, "MakeThickSolidByJoin").mockImplementationOnce(() => {
      throw new WebAssembly.RuntimeError("null function or function signature mismatch");
    });
    const { shape } = await shell(box);
    expect(volumeOf(shape)).toBeCloseTo(24_000 - 36 * 26 * 18, 4);
  });

  it("is refused where its faces leave a gap, though the library may call it valid", async () => {
    // A copy, because evaluateShell writes its result into the record of the body, and the check
    // needs the solid as it was before.
    const solid = { ...addBlock(model, box) };
    const { shape, faces } = await shell(box);
    // Drops the same face from the shape and from the names, so that the indices of both still
    // match.
    const torn = { shape: compoundOf(oc, topologyOf(shape).faces.slice(1)), faces: faces.slice(1) };
    const request = { solid, openFaces: new Set<number>(), thicknesses: new Map<number, number>() };
    expect(() => requireSoundWalls(context, request, torn, { thickness: 2, outward: false })).toThrow(noRoom(2));
  });

  it("names its walls after the faces that they belong to", async () => {
    const sides = ["back", "bottom", "front", "left", "right"];
    // Each new wall carries the key of the face it lies behind, after the id of the step. The
    // opened top is left as the rim and keeps its name.
    expect(keysOf(await shell(box))).toEqual([...sides, ...sides.map((side) => `s:inner:${side}`), "top"]);
    const outside = await shell(box, { direction: "outside", clearance: 0.2, walls: { left: 3 } });
    // The new faces of a case are marked as outer. Neither the clearance nor the thicker left wall
    // changes a name.
    expect(keysOf(outside)).toEqual([...sides, ...sides.map((side) => `s:outer:${side}`), "top"]);
    // A new hole upstream leaves them alone; it splits the rim.
    const holed = keysOf(await shell(make.cut(box, make.cylinder(3, 20, [20, 15, 0]))));
    expect(holed).toEqual([
      ...sides,
      "round",
      ...sides.map((side) => `s:inner:${side}`),
      "s:inner:round",
      "top#1",
      "top#2",
    ]);
  });
});

const boxSteps = (height: number) => [
  sketchStep("outline", rectangle([0, 0], 40, 30)),
  extrudeStep("box", "outline", { distance: height }),
];

it("keeps the names of its inner walls when an earlier step changes", async () => {
  const session = await openKernelSession();
  const whole = await session.evaluate(boxSteps(20));
  // The references are made once, from the box 20 high, and have to find their faces again when it
  // is 35 high.
  const refTo = (key: string) => faceRef(whole, "body:box", key);
  const shellStep = {
    id: "shell",
    name: "Shell",
    kind: "shell",
    suppressed: false,
    bodyId: "body:box",
    faces: [refTo("box:end:0")],
    thickness: 2,
    faceThickness: [{ face: refTo("box:start:0"), thickness: 4 }],
  };
  const results = [];
  for (const height of [20, 35]) {
    // oxlint-disable-next-line no-await-in-loop -- the second evaluation builds on the first
    results.push(await session.evaluate([...boxSteps(height), shellStep]));
  }
  // Sorted, since the test is about which names there are and not about their order.
  const keys = results.map(({ bodies }) => bodies.flatMap(({ faces }) => faces.map(({ key }) => key)).toSorted());
  expect(keys[1]).toEqual(keys[0]);
  expect(keys[0]).toContain("shell:inner:box:start:0");
  // The bottom is 4 thick, so the room is 16 high in the first box and 31 in the second.
  expect(results.map(({ errors, bodies }) => [errors, bodies[0]?.volume])).toEqual([
    [{}, expect.closeTo(1200 * 20 - 36 * 26 * 16, 4)],
    [{}, expect.closeTo(1200 * 35 - 36 * 26 * 31, 4)],
  ]);
});
