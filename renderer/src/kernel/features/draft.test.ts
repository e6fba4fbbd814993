/*
 * Checks drafts by comparing the volume of the tilted body with a formula, and refusals by their
 * message and the faces they blame. Steps are built by the draft helper and added to shown models,
 * whose faces are looked up by role. The later tests cover bodies where roundings, joined flush
 * blocks or cuts touch the tilted side.
 */
import { describe, expect, it } from "vitest";

import { writeStep } from "#kernel/exchange/step/write-step.ts";
import { pointAbove, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { judgeStep } from "#test/support/kernel/step-solids.ts";
import { arc, line } from "#test/support/sketch/written-sketch.ts";

const session = await openKernelSession({ operations: { writeStep } });

/**
 * Faces belong to body a, and the neutral plane is its bottom face unless the extra fields say
 * otherwise. These fields come last, so they can also replace the face list.
 */
const draft = (model: ShownModel, roles: readonly string[], angle: number, fields: object = {}) =>
  stepOf("draft", "d", {
    faces: roles.map((role) => model.face("a", `a:${role}`)),
    neutral: { kind: "face", face: model.face("a", "a:bottom") },
    angle,
    flip: false,
    ...fields,
  });
const SIDES = ["side:0", "side:1", "side:2", "side:3"];
/** Of a square frustum 10 high, by the half widths of its ends. */
const frustum = (a: number, b: number) => (40 / 3) * (a * a + a * b + b * b);
/**
 * Half the width at the top of a block that is 16 wide and 10 high. At 5° it is 8 - 0.875 = 7.125,
 * and at -45° it grows to 18.
 */
const narrowed = (degrees: number) => 8 - 10 * Math.tan((degrees * Math.PI) / 180);

describe.each(TEST_PLANES)("on $name", async (plane) => {
  const place = { plane: plane.ref, center: pointAbove(plane, 5, 6, 0), height: 10 };
  const block = await showModel(primitiveStep("a", "box", { ...place, width: 16, depth: 16 }));
  const rod = await showModel(primitiveStep("a", "cylinder", { ...place, radius: 8 }));

  // A bottom face as neutral plane has a normal that points down, the plane reference one that
  // points up, yet both must narrow the block upwards. With flip the same positive angle widens
  // it, hence the third value.
  it.each<[angle: number, fields: object, outwards?: boolean]>([
    [5, {}],
    [0.05, { neutral: plane.ref }],
    [-45, {}],
    [20, { flip: true }, true],
  ])("tilts sides by %d° with %j", async (angle, fields, outwards) => {
    const volume = frustum(8, narrowed(outwards ? -angle : angle));
    const drafted = await block.with(draft(block, SIDES, angle, fields));
    expect(drafted.body("a").volume).toBeCloseTo(volume, 4);
    // Later steps refer to faces by key, so a draft must keep the keys and their order.
    expect(drafted.body("a").faces.map(({ key }) => key)).toEqual(block.body("a").faces.map(({ key }) => key));
    // A round rod of the same half widths has π/4 of the square's area at every height, and so π/4
    // of its volume.
    expect((await rod.with(draft(rod, ["side"], angle, fields))).body("a").volume).toBeCloseTo(
      (volume * Math.PI) / 4,
      4,
    );
  });

  // At 44° each side moves in by 9.66 over the height of 10, but the middle is just 8 away, so
  // they meet below the top.
  it("refuses sides that run through each other", async () => {
    const steps = [
      [block, SIDES],
      [block, ["side:0", "side:2"]],
      [rod, ["side"]],
    ] as const;
    for (const [model, roles] of steps) {
      // oxlint-disable-next-line no-await-in-loop -- one kernel
      const { message, faceKeys } = await model.failure(draft(model, roles, 44));
      // The check is limited to the common beginning of the message, and all the chosen faces must
      // be blamed.
      expect([message?.slice(0, 12), faceKeys.length]).toEqual(["Draft failed", roles.length]);
    }
  });
});

const block = await showModel(blockStep("a", [0, 0, 0], [16, 16, 10]));

// The rounded edge moves when the draft turns from narrowing to widening, and the fillet must
// still lie between the top and side:1, with side:0 and side:2 at its ends.
it("keeps a later fillet on its edge when the angle changes", async () => {
  const filleted = await (await block.with(draft(block, SIDES, 5))).rounded("a", "a:top", "a:side:1");
  expect((await filleted.edited("d", { angle: -20 })).besideRound("a")).toEqual([
    "a:side:0",
    "a:side:1",
    "a:side:2",
    "a:top",
  ]);
});

// The last case blames the top alone, although side:0 was chosen with it.
it.each<[roles: string[], angle: number, message: string, faceKeys: string[]]>([
  [SIDES, 0.04, "Draft angle must be between 0.05° and 45° (negative adds material)", []],
  [["side:0", "side:0"], 5, "A face is listed twice", []],
  [["side:0", "top"], 5, "A face parallel to the neutral plane cannot be drafted; pick the side faces", ["a:top"]],
])("refuses %j at %d°", async (roles, angle, message, faceKeys) => {
  expect(await block.failure(draft(block, roles, angle))).toEqual({ message, faceKeys });
});

// The pocket's wall is 3 away from the side and 8 high. At that height 30° leans in by 4.62 and
// breaks through, while 15° leans in by 2.14 and leaves a wall.
it("refuses a side that would lean through a pocket", async () => {
  const pocket = await block.with(
    primitiveStep("p", "cylinder", { center: [11, 8, 0], radius: 2, height: 8, operation: "cut" }),
  );
  await expect(pocket.with(draft(pocket, ["side:0"], 30))).rejects.toThrow("try a smaller angle");
  await expect(pocket.with(draft(pocket, ["side:0"], 15))).resolves.toBeDefined();
});

it.each([2, -2])("tilts the common side of a rounded half and its mirror image by %d°", async (angle) => {
  const corners = {
    a: [0, 0],
    b: [20, 0],
    c: [20, 3],
    d: [5, 3],
    e: [3, 5],
    f: [3, 20],
    g: [0, 20],
    m: [5, 5],
  } as const;
  // The profile is an L with legs 3 thick and an inner rounding of radius 2 around m.
  const curves = {
    bottom: line("a", "b"),
    middle: line("b", "c"),
    floor: line("c", "d"),
    round: arc("m", "e", "d"),
    wall: line("e", "f"),
    rim: line("f", "g"),
    outside: line("g", "a"),
  };
  // The mirror plane at 20 touches the end of the floor, so the union joins two halves whose front
  // faces are flush.
  const tray = await showModel(
    sketchStep("s", { points: corners, curves }, { kind: "plane", plane: "XZ", offset: 0 }),
    extrudeStep("a", "s", { distance: 8 }),
    stepOf("mirror", "m", {
      bodyIds: ["body:a"],
      plane: { kind: "plane", plane: "YZ", offset: 20 },
      keepOriginal: true,
    }),
    stepOf("boolean", "u", { operation: "union", targetBodyId: "body:a", toolBodyIds: ["body:m:0"] }),
  );
  const { area, centroid } = tray.face("a", "a:start:0").signature;
  const drafted = await tray.with(
    stepOf("draft", "d", {
      faces: [tray.face("a", "a:start:0")],
      neutral: { kind: "face", face: tray.face("a", "a:side:0:bottom") },
      angle,
      flip: false,
    }),
  );
  // Material of depth 8 loses z times the tangent at height z. Summed over the face, that is its
  // area times the height of its centroid, whatever its outline.
  expect(drafted.body("a").volume).toBeCloseTo(area * (8 - centroid[2] * Math.tan((angle * Math.PI) / 180)), 4);
});

/** Of a block of 26 by 16 with one rounded corner, at that height, when the sides beside it lean inwards. */
function areaAt(height: number, angle: number): number {
  // The rounding's axis stays in place while both sides move in, so its radius shrinks by the same
  // amount: at 4° and height 10 from 3 to about 2.3. A negative angle makes it grow.
  const inwards = height * Math.tan((angle * Math.PI) / 180);
  return (26 - inwards) * (16 - inwards) - (1 - Math.PI / 4) * (3 - inwards) ** 2;
}

it.each([4, -4])("tilts a rounded corner by %d° along with its side after a flush block was joined", async (angle) => {
  const rounded = await block.rounded("a", "a:side:2", "a:side:3", 3);
  const longer = await rounded.with(blockStep("b", [16, 0, 0], [26, 16, 10], { operation: "join" }));
  // Only side:2 is chosen; the rounding passes the tilt on to side:3.
  const drafted = await longer.with(draft(longer, ["side:2"], angle));
  // The other side beside the corner goes along too.
  const volume = (10 / 6) * (areaAt(0, angle) + 4 * areaAt(5, angle) + areaAt(10, angle));
  expect(drafted.body("a").volume).toBeCloseTo(volume, 5);
});

/** Of a side whose rounded border can't lean with it. */
const TOO_LATE = { message: expect.stringContaining("draft it first, then round its edges"), faceKeys: ["a:side:3"] };

// The corner rounding links side:3 to side:2, whose upper edge has a rounding of its own. The
// blame must fall on the chosen side:3.
it("refuses a side that would take a round border along", async () => {
  const corner = await block.rounded("a", "a:side:2", "a:side:3", 3);
  const round = stepOf("fillet", "rim", { edges: [corner.edge("a", "a:top", "a:side:2")], radius: 1 });
  const longer = await corner.with(round, blockStep("b", [16, 0, 0], [26, 16, 5], { operation: "join" }));
  expect(await longer.failure(draft(longer, ["side:3"], 4))).toEqual(TOO_LATE);
});

// Here the round border is on the chosen side itself, and the union with the mirror image makes
// that side a joined flush face.
it("refuses a side that would leave a round border behind as a lip", async () => {
  const round = await block.rounded("a", "a:top", "a:side:3");
  const mirrored = await round.with(
    stepOf("mirror", "m", {
      bodyIds: ["body:a"],
      plane: { kind: "plane", plane: "YZ", offset: 16 },
      keepOriginal: true,
    }),
    stepOf("boolean", "u", { operation: "union", targetBodyId: "body:a", toolBodyIds: ["body:m:0"] }),
  );
  expect(await mirrored.failure(draft(mirrored, ["side:3"], 4))).toEqual(TOO_LATE);
});

it("puts corners where a countersink cuts a rounded corner so exactly that a STEP file keeps the body sound", async () => {
  const rounded = await block.rounded("a", "a:side:2", "a:side:3", 5);
  // At the top the cone reaches 1.414 + 3.6 = 5.014 from the rounding's axis, just 0.014 beyond
  // its radius of 5, so the cut meets the corner in a very thin sliver.
  const sink = { center: [4, 4, 0], radius: 0.6, radius2: 3.6, plane: onXY(7), height: 3 } as const;
  const sunk = await rounded.with(primitiveStep("sink", "cone", { ...sink, operation: "cut" }));
  const drafted = await sunk.with(draft(sunk, ["side:2"], 0.3));
  expect(judgeStep(await session.exportStep(drafted.steps))).toMatchObject({ valid: true, solids: 1 });
});

it("marks the one face that can't be tilted", async () => {
  const spiked = await block.with(
    primitiveStep("tip", "cone", {
      plane: onXY(10),
      center: [8, 8, 0],
      radius: 3,
      radius2: 0,
      height: 5,
      operation: "join",
    }),
  );
  // One face can lean and the cone's can't; the blame must single out the cone instead of listing
  // both.
  const faces = [spiked.face("a", "a:side:0"), spiked.face("a", "tip:side")];
  expect(await spiked.failure(draft(spiked, [], 5, { faces }))).toEqual({
    message: expect.stringContaining("on the highlighted face"),
    faceKeys: ["tip:side"],
  });
});
