/*
 * Drives the placed maker parts as a user would: a tool is started on a shown model, clicked,
 * typed into and committed, and the resulting step or the bodies built from it are checked.
 * Running tools are treated as values: each click or choice gives a tool to go on with, and a
 * click that changes nothing gives back the same one, which is why some checks use toBe. History
 * rows are compared with what the tool makes, and gears are checked by measuring the clearance
 * between the real bodies.
 */
import { expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf, composePlacements, turnSteps } from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { measureClearance } from "#kernel/queries/clearance.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { SLANTED, stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceOf, rayThrough, refusal, startTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { onXY } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";
import { arcPoint } from "#view/handles/arc-point.ts";

import { makerModule } from "../maker-module.ts";
import { isMakerStep } from "../maker-step.ts";

import { generatorFeature, placedFrame } from "./draft.ts";
import { generatorHandles } from "./handles.ts";
import { generatorRows } from "./history-card.ts";
import { matingGearDraft } from "./mating-gear.ts";
import { PLACED_KINDS } from "./part-kinds.ts";

installModules([makerModule]);

/**
 * For tests that put together their own list of steps; the others evaluate by committing a tool.
 */
const session = await openKernelSession({ operations: { measureClearance } });
/**
 * Shared by many tests. A commit gives a new model and leaves this one as it was, so volumes can
 * be compared with it afterwards.
 */
const block = await showModel(blockStep("block", [-40, -40, -20], [40, 40, 0], { plane: SLANTED.ref }));
const TOP = faceOf("block", "top");

/**
 * Gives no rows for a missing step or for the maker kinds that aren't placed. The evaluation is
 * that of the block even when the step comes from another model, so tests whose rows depend on the
 * built bodies call generatorRows themselves. Without features a gear has no partner to report on.
 */
const rowsOf = (step: FeatureRecord | undefined, features: readonly FeatureRecord[] = []) =>
  step && isMakerStep(step) && step.kind !== "thread" && step.kind !== "screwOn"
    ? generatorRows(step, { features, evaluation: block.result })
    : [];

it.each(PLACED_KINDS)("builds the usual %s on a slanted face, and again with each value raised", async (kind) => {
  const tool = startTool(block, kind, TOP);
  const made = await tool.commit();
  // These three change the block itself and leave one body. The others stand beside it as new
  // bodies, a pin hinge as two, and must not touch its volume.
  const joins = ["livingHinge", "snapFit", "partPocket"].includes(kind);
  expect(made.result.bodies.length).toBe(joins ? 1 : kind === "pinHinge" ? 3 : 2);
  expect(made.body("block").volume !== block.body("block").volume).toBe(joins);
  // Types into one handle after the other on the running tool. The added 0.1 lifts a value of 0 as
  // well, and counts go up by whole numbers: 10 mm becomes 11.1 mm, 10 teeth become 12.
  const raised = tool.handles.reduce(
    (now, { label, value, unit }) => now.type(label, unit === "count" ? value + 2 : 1.1 * value + 0.1),
    tool,
  );
  // Handles are paired by position, so raising values must neither reorder them nor add new ones.
  // The commit after this has no expectation of its own: it fails the test by throwing.
  expect(raised.handles.map(({ value }, at) => value > (tool.handles[at]?.value ?? 0))).not.toContain(false);
  await raised.commit();
});

it.each([
  ["gear", "Operation", "New body"],
  ["fastener", "Part", "Hex nut (ISO 4032)"],
  ["fastener", "Part", "Socket head screw (ISO 4762)"],
  ["grommet", "Slit", "Closed"],
])(
  "cuts a %s (%s: %s) into the face that it stands on, from its tool and from the History",
  async (kind, ...choice) => {
    const standing = startTool(block, kind, TOP).choose(...choice);
    const cutting = standing.choose("Operation", "Cut");
    expect((await cutting.commit()).body("block").volume).toBeLessThan(block.body("block").volume - 5);
    // Strict equality also notices keys that hold undefined. Going back to a new body therefore
    // has to remove the target and the flip that cutting brought in, not just blank them.
    expect(cutting.choose("Operation", "New body").step).toStrictEqual(standing.step);
    // The patch from the History row, laid over the standing step, has to give exactly the step
    // that the tool makes. Should the row be missing, patches[0] is undefined and the comparison
    // fails.
    const patches = rowsOf(standing.step ?? undefined).flatMap((row) =>
      "choose" in row && row.label === "Operation" ? [row.choose("cut")] : [],
    );
    expect({ ...standing.step, ...patches[0] }).toStrictEqual(cutting.step);
  },
);

it("puts what is clicked into a hole in its middle, a screw in a counterbore onto the step", async () => {
  const plate = await showModel(
    blockStep("plate", [0, 0, 0], [30, 30, 12]),
    primitiveStep("rod", "cylinder", { center: [60, 0, 0], radius: 4, height: 12 }),
    blockStep("table", [0, 0, -30], [30, 30, -20]),
  );
  const top = { ...faceOf("plate", "top"), point: [10, 12, 12] } as const;
  const drilled = await startTool(plate, "partPocket", top).choose("Pocket", "Screw (counterbore)").click(top).commit();
  const screw = startTool(drilled, "fastener").choose("Part", "Socket head screw (ISO 4762)");
  // Clicks each cylindrical face of a body along a slanted ray. The plate has two, the screw's
  // hole and the counterbore, and both lead to the step; the rod is round on the outside, so
  // clicking it leaves the tool as it was.
  const clickRound = (id: string) =>
    drilled
      .body(id)
      .faces.filter(({ surface }) => surface === "cylinder")
      .map(({ key: faceKey, centroid }) =>
        screw.click({ kind: "face", bodyId: `body:${id}`, faceKey, ray: rayThrough(centroid, [1, 0, -3]) }),
      );
  // The counterbore's floor is at 8.6, 3.4 below the top at 12. The screw must take that face as
  // its plane, not the top that the pocket was put on.
  const seated = { plane: { face: { key: "made:floor" } }, center: near([10, 12, 8.6]) };
  expect(clickRound("plate").map(({ step }) => step)).toMatchObject([seated, seated]);
  expect(clickRound("rod")).toEqual([screw]);

  // Runs 0.4 beside the axis, down through the hole. It may hit nothing or the table below, and
  // both clicks must seat the screw in the plate.
  const down = rayThrough([10.4, 12, 0]);
  // Straight edges have no radius. The limit of 2 keeps the rims of the narrow hole and leaves out
  // that of the counterbore, whose floor is still hit more than 2 mm from the axis.
  const rims = drilled.body("plate").edges.filter(({ radius }) => radius !== null && radius < 2);
  const clicks = [
    screw.clickNothing(down),
    screw.click({ ...faceOf("table", "top"), point: [10.4, 12, -20], ray: down }),
    screw.click({
      ...faceOf("plate", "top"),
      faceKey: "made:floor",
      point: [12, 12.5, 8.6],
      ray: rayThrough([12, 12.5, 8.6]),
    }),
    ...rims.map(({ key: edgeKey }) => screw.click({ kind: "edge", bodyId: "body:plate", edgeKey, ray: down })),
  ];
  expect(clicks.map(({ step }) => step)).toMatchObject(clicks.map(() => seated));
  // A second click into the same hole changes nothing and gives back the same tool, which is how a
  // finishing click is told from a move.
  expect(clicks[0]?.clickNothing(down)).toBe(clicks[0]);
  const beside = { ...faceOf("plate", "top"), point: [20, 20, 12], ray: rayThrough([20, 20, 12]) } as const;
  expect(screw.click(beside).step).toMatchObject({ center: [20, 20, 12] });
  // A wider screw isn't drawn in either: the pick is on the plate's top, 5 mm from the axis, and
  // the centre stays there.
  const nearHole = { ...beside, point: [15, 12, 12], ray: rayThrough([15, 12, 12]) } as const;
  expect(screw.choose("Size", "M12").click(nearHole).step).toMatchObject({ center: [15, 12, 12] });

  const trap = startTool(drilled, "partPocket", faceOf("plate", "bottom")).choose("Pocket", "Nut trap");
  // From below, the ray has to point up to look into the hole. The trap keeps the bottom face as
  // its plane and only its centre moves onto the axis.
  const up = rayThrough([10.4, 12, 0], [0, 0, 1]);
  expect(trap.clickNothing(up).step).toMatchObject({ plane: trap.step?.["plane"], center: near([10, 12, 0]) });
});

/**
 * The ray goes through the point, so where it meets the plane of a flat face is the point itself,
 * and centres can be compared with what was clicked.
 */
const onBoard = (faceKey: string, point: Vec3) =>
  ({ kind: "face", bodyId: "body:board", faceKey, point, ray: rayThrough(point) }) as const;

it("centres parts on round ends, and puts what has a bore over them", async () => {
  const board = await showModel(
    blockStep("board", [0, 0, 0], [60, 40, 4]),
    primitiveStep("axle", "cylinder", {
      plane: onXY(4),
      center: [20, 20, 4],
      radius: 2.4,
      height: 12,
      operation: "join",
      targetBodyId: "body:board",
    }),
    primitiveStep("boss", "cylinder", {
      plane: onXY(4),
      center: [45, 20, 4],
      radius: 4,
      height: 8,
      operation: "join",
      targetBodyId: "body:board",
    }),
  );
  const axleEnd = onBoard("axle:top", [21, 19.5, 16]);
  const gear = startTool(board, "gear");
  // The axle is 4.8 mm wide and goes through the usual bore, so the gear is flipped to go over the
  // axle instead of standing on its end.
  expect(gear.click(axleEnd).step).toMatchObject({ center: [20, 20, 16], flip: true });
  // A bore of 4 is too narrow for 4.8 and leaves flip unset. Typing 5 afterwards sets it without
  // another click, because the draft remembers the width of the post.
  const narrow = gear.type("Bore", 4).click(axleEnd);
  expect([narrow, narrow.type("Bore", 5)].map(({ step }) => step?.["flip"])).toEqual([undefined, true]);
  // A click on the axle's side means its foot: the gear lands on the board at height 4, around the
  // axle, and the lowest point of its body confirms that.
  const around = gear.click(onBoard("axle:side", [22.4, 20, 9]));
  expect(around.step).toMatchObject({ center: [20, 20, 4] });
  expect((await around.commit()).box("made")[0][2]).toBeCloseTo(4, 6);

  const cased = await board.with(
    blockStep("case", [0, 0, 4], [12, 12, 20], { operation: "join", targetBodyId: "body:board" }),
  );
  // The rounded edge of the case is a cylindrical face too, but only a quarter of one and not a
  // post. A gear clicked on it must stay where it was.
  const rounded = await cased.rounded("board", "case:side:0", "case:side:1", 3);
  const corner = rounded.body("board").faces.find(({ key }) => key.startsWith("round:"));
  const turned = startTool(rounded, "gear");
  expect(turned.click(onBoard(corner?.key ?? "", corner?.centroid ?? [0, 0, 0]))).toBe(turned);

  const screw = await startTool(board, "fastener").choose("Part", "Socket head screw (ISO 4762)").commit();
  const tip = { kind: "face", bodyId: "body:made", faceKey: "made:bottom", point: [0.6, 0.5, -12] } as const;
  // Clicked from below, 12 mm down at the tip, the nut goes to the axis and is flipped so that it
  // sits on the screw, not in front of it.
  const nut = startTool(screw, "fastener").click({ ...tip, ray: rayThrough(tip.point, [0, 0, 1]) });
  expect(nut.step).toMatchObject({ center: [0, 0, -12], flip: true });
  // In the view the small end is mostly edges.
  const edges = screw.body("made").edges.filter(({ curve, midpoint }) => curve === "circle" && midpoint[2] < -11);
  // The ray is off the axis here too. The expected list has two entries, so the end must have
  // exactly two circular edges, and each must give the same step as the end face.
  const onRims = edges.map(({ key: edgeKey }) =>
    startTool(screw, "fastener").click({ ...tip, kind: "edge", edgeKey, ray: rayThrough([0.9, 0.8, -12], [0, 0, 1]) }),
  );
  expect(onRims.map(({ step }) => step)).toEqual([nut.step, nut.step]);

  const insert = startTool(board, "partPocket", { kind: "face", bodyId: "body:board", faceKey: "board:top" });
  // The boss is 8 mm wide, within the 2.5 pocket widths up to which an end counts as having room
  // for one pocket only, so the click snaps to its middle. The board's top is no such end and
  // keeps the click.
  expect(insert.click(onBoard("boss:top", [46.5, 21, 12])).step).toMatchObject({ center: [45, 20, 12] });
  expect(insert.click(onBoard("board:top", [50, 30, 4])).step).toMatchObject({ center: [50, 30, 4] });
});

it("puts pockets into the middle of posts that are partly sunk into a wall", async () => {
  const onBase = { operation: "join", targetBodyId: "body:board" } as const;
  // The centre is at y = 4 with a radius of 4.5, so the post reaches through the wall, which is 2
  // mm thick. The low one ends beneath the wall's top, the level one flush with it at 20.
  const post = (id: string, x: number, height: number) =>
    primitiveStep(id, "cylinder", { ...onBase, plane: onXY(0), center: [x, 4, 0], radius: 4.5, height });
  const cased = await showModel(
    blockStep("board", [0, 0, 0], [60, 40, 4]),
    blockStep("wall", [0, 0, 4], [60, 2, 20], onBase),
    post("low", 20, 15),
    post("level", 40, 20),
  );
  // Gives the board's top an arc that belongs to no post. The last click, at [54, 34, 4], must not
  // be drawn to that arc's middle.
  const model = await cased.rounded("board", "board:side:1", "board:side:2", 5);
  const onLow = { kind: "face", bodyId: "body:board", faceKey: "low:top" } as const;
  const insert = startTool(model, "partPocket", onLow);
  const clicked = ([x, y, z]: Vec3, faceKey: string) => insert.click(onBoard(faceKey, [x, y, z])).step?.["center"];
  // Already centred before any click: a selected face without a point goes through the same search
  // for an end.
  expect(insert.step).toMatchObject({ center: [20, 4, 15] });
  expect(clicked([21, 5, 15], "low:top")).toEqual([20, 4, 15]);
  // Found by height and direction, not by key, since the flush top runs into that of the wall.
  const level = model.body("board").faces.find(({ normal, centroid }) => normal?.[2] === 1 && centroid[2] > 19);
  expect(clicked([41, 5, 20], level?.key ?? "")).toEqual([40, 4, 20]);
  expect(clicked([54, 34, 4], "board:top")).toEqual([54, 34, 4]);
});

it("puts a screw that is clicked anywhere into a countersunk hole in its middle", async () => {
  const plate = await showModel(blockStep("plate", [0, 0, 0], [30, 30, 6]));
  const sunk = await plate.with(
    stepOf("hole", "hole", {
      face: plate.face("plate", "plate:top"),
      placements: [{ kind: "point", u: 10, v: 12 }],
      holeType: "countersink",
      diameter: 3.4,
      countersinkDiameter: 6.3,
      extent: { kind: "through" },
    }),
  );
  const screw = startTool(sunk, "fastener").choose("Part", "Socket head screw (ISO 4762)");
  const cone = sunk.body("plate").faces.find(({ surface }) => surface === "cone");
  // On the cone: the rim has a radius of 3.15, and this point is 3 mm from the axis and 0.15 below
  // the top.
  const slope: Vec3 = [13, 12, 5.85];
  const clicks = [
    screw.clickNothing(rayThrough([10.4, 12, 0])),
    screw.click({ ...faceOf("plate", "top"), faceKey: cone?.key ?? "", point: slope, ray: rayThrough(slope) }),
  ];
  // The screw stays on the plate's top over the axis, unlike in a counterbore, as a cone offers no
  // flat step to stand on.
  const seated = { plane: { face: { key: "plate:top" } }, center: near([10, 12, 6]) };
  expect(clicks.map(({ step }) => step)).toMatchObject([seated, seated]);
});

it("joins a part in the open to the last body before it, not to one that is made later", async () => {
  const made = await startTool(block, "knob").commit();
  // The later block comes after the knob in the list. Joining to it would make the knob depend on
  // a body that doesn't exist yet at its turn.
  const features = [...made.steps, blockStep("later", [80, 0, 0], [90, 10, 10])];
  const step = made.steps.find((each) => isMakerStep(each, "knob"));
  const rows = step ? generatorRows(step, { features, evaluation: await session.evaluate(features) }) : [];
  const patches = rows.flatMap((row) => ("choose" in row && row.label === "Operation" ? [row.choose("join")] : []));
  expect(patches).toEqual([{ operation: "join", targetBodyId: "body:block" }]);
});

it.each([
  ["knob", "Height", 15, 8],
  ["grommet", "Panel hole diameter", 10, 60],
])("makes a %s whose %s is far from the usual one, and back", async (kind, label, usual, typed) => {
  // Started without a face, so the part is a body of its own. Going back must give the very same
  // step: no value that was adapted to the odd size may be left behind.
  const tool = startTool(block, kind);
  const changed = tool.type(label, typed);
  expect((await changed.commit()).body("made").volume).toBeGreaterThan(0);
  expect(changed.type(label, usual).step).toStrictEqual(tool.step);
});

it("keeps typed values in their ranges", () => {
  const gear = startTool(block, "gear");
  // Teeth stop at the minimum of 6, and a negative rotation is taken round the circle: −30 becomes
  // 330.
  expect(gear.type("Teeth", 3.6).type("Rotation", -30).step).toMatchObject({ teeth: 6, rotation: 330 });
  // The number of grips doesn't carry over to the lobed style as typed; 40 becomes 5.
  expect(startTool(block, "knob").type("Grips", 40).choose("Grip", "Lobed").step).toMatchObject({
    style: "lobed",
    count: 5,
  });
  expect(startTool(block, "fastener").choose("Part", "Socket head screw (ISO 4762)").step).toMatchObject({
    length: 12,
  });
});

it("shows the length that was typed for a screw, though it is no standard one", () => {
  // The badge lists lengths to choose from, so a typed one needs an entry of its own, or the
  // current value would have no label.
  const screw = startTool(block, "fastener").choose("Part", "Socket head screw (ISO 4762)").type("Screw length", 12.7);
  const { value, options } = screw.badge("Length");
  expect(options.find((option) => option.value === value)?.label).toBe("12.7 mm");
});

it.each(["top", "bottom", "side:1", "side:2"])("turns a gear on the face %s as its arc is dragged", async (role) => {
  const plate = await showModel(blockStep("plate", [0, 0, 0], [30, 30, 10]));
  const { step, handles } = startTool(plate, "gear", faceOf("plate", role)).type("Rotation", 30);
  const arc = handles.find(({ label }) => label === "Rotation");
  if (arc?.kind !== "angle" || !step || !isMakerStep(step, "gear")) throw new Error("No arc, or no gear");
  const { origin, u } = placedFrame(plate.result, step) ?? {};
  // At radius 1 the arc's end has to be one unit from the origin along the frame's turned u axis.
  // That ties the direction of the handle to that of the part on faces that look different ways. A
  // lost frame leaves undefined to compare with, which fails.
  expect(arcPoint({ ...arc, radius: 1 }, arc.value)).toEqual(origin && u && near(vecAdd(origin, u)));
});

it("puts a pocket where its face is clicked, and nowhere without a face", async () => {
  const plate = await showModel(blockStep("plate", [0, 0, 0], [30, 30, 10]));
  const top = faceOf("plate", "top");
  expect(refusal(plate, "partPocket", { kind: "datum", featureId: "slanted" })).toBe(
    "Select the planar face to cut the pocket into.",
  );
  const tool = startTool(plate, "partPocket", top).choose("Pocket", "Magnet");
  // The click is ignored, not refused: the tool keeps its face.
  expect(tool.click({ kind: "datum", featureId: "slanted" })).toBe(tool);
  // The point lies 3 mm below the face, as on something drawn in the pocket. Following the ray
  // back to the plane at height 10 gives x = 8 − 3 = 5, so the centre is [5, 9, 10].
  const moved = tool.click({ ...top, point: [8, 9, 7], ray: rayThrough([8, 9, 7], [1, 0, -1]) });
  expect(moved.step).toMatchObject({ center: [5, 9, 10], size: "6x3", targetBodyId: "body:plate" });
  const depth = rowsOf({
    ...(await moved.commit()).steps.at(-1),
    id: "p",
    name: "P",
    kind: "partPocket",
    suppressed: false,
    depth: 4,
  }).find((row) => "patch" in row);
  // Typing 0 clears the depth. The key has to be there with undefined, so that laying the patch
  // over the step overwrites the 4.
  expect(depth?.patch(0)).toStrictEqual({ depth: undefined });
});

it.each([
  [40, { plane: onXY(), rotation: 0, teeth: 20 }],
  [15, { plane: { kind: "plane", plane: "XZ", offset: 3 }, rotation: 37, teeth: 13, flip: true, profileShift: 0.4 }],
] as const)("makes a mate of %d teeth that stays clear through a whole tooth's turn of %j", async (teeth, fields) => {
  const usual = { module: 1.5, pressureAngle: 20, profileShift: 0, faceWidth: 3, backlash: 0.1, bore: 5 };
  const gear: GearFeature = {
    id: "a",
    name: "A",
    kind: "gear",
    suppressed: false,
    center: [5, 6, 7],
    operation: "new",
    ...usual,
    ...fields,
  };
  // The block's evaluation is enough, as both gears lie on base planes and on no face.
  const proposed = matingGearDraft(gear, block.result);
  const handles = generatorHandles(proposed, block.result);
  // The tooth count is changed through its handle, not by setting the parameter, so the mate can
  // follow with its place and rotation as it does while dragging.
  const draft = handles.find(({ id }) => id === "teeth")?.apply(proposed, teeth) ?? proposed;
  const steps = [gear, generatorFeature(draft, { id: "b", name: "B" })];
  // Turns a gear about its own axis, taken from its frame, so flipped and tilted gears work as
  // well.
  const turned = (place: typeof gear | typeof draft, degrees: number) => {
    const { origin, n } = placedFrame(block.result, place) ?? { origin: [0, 0, 0], n: [0, 0, 1] };
    return columnMatrixOf(composePlacements(turnSteps(origin, n, degrees)));
  };
  // The share is of one tooth's pitch. For 20 and 40 teeth a share of 0.2 turns the gear by 3.6°
  // and the mate back by 1.8°. The slip turns the mate alone.
  const relationAt = async (share: number, slip = 0) => {
    const angle = (360 / gear.teeth) * share;
    const poses = { "body:a": turned(gear, angle), "body:b": turned(draft, slip - (angle * gear.teeth) / teeth) };
    return (await session.measureClearance(steps, { pairs: [{ a: "body:a", b: "body:b" }], poses })).pairs[0]?.relation;
  };
  expect(new Set(await Promise.all([0, 0.2, 0.4, 0.6, 0.8].map((share) => relationAt(share))))).toEqual(
    new Set(["clear"]),
  );
  // Guards the check above: gears that are too far apart would be clear as well. One degree out of
  // step must make the teeth collide.
  expect(await relationAt(0, 1)).toBe("overlap");
  expect(rowsOf(gear, steps)).toContainEqual({
    note: expect.stringMatching(/^With B: .* ratio .*, .* backlash 0\.2 mm$/u),
  });

  const turnNotes = (rotation: number) => {
    const off = { ...gear, rotation };
    // Only the first gear is replaced by the turned one; the mate stays where it was fitted to the
    // original rotation.
    return rowsOf(off, [off, ...steps.slice(1)]).filter((row) => "note" in row && row.note.includes("rotation"));
  };
  expect(turnNotes(gear.rotation)).toEqual([]);
  expect(turnNotes(gear.rotation + 2)).toEqual([{ note: "The teeth stand in each other: take 2° from the rotation" }]);
  expect(turnNotes(gear.rotation - 2)).toEqual([{ note: "The teeth stand in each other: add 2° to the rotation" }]);
});

it("puts the third gear of a train beside the first, and in mesh with the second", async () => {
  // Keeps the gear alone, without the block, which it can do because it was started on no face.
  const train = [await startTool(block, "gear").type("Teeth", 13).commit()].flatMap(({ steps }) => steps.slice(-1));
  for (const id of ["second", "third"]) {
    const [last] = train.filter((step) => isMakerStep(step, "gear")).slice(-1);
    // oxlint-disable-next-line no-await-in-loop -- each is put beside the ones before it
    const evaluation = await session.evaluate(train);
    // The train so far is passed along, so a free side can be found: the third gear mustn't land
    // where the first one is.
    if (last) train.push(generatorFeature(matingGearDraft(last, evaluation, train), { id, name: id }));
  }
  const [first, second, third] = (await session.evaluate(train)).bodies.map(({ id }) => id);
  const pairs = [second, first].map((a) => ({ a: a ?? "", b: third ?? "" }));
  const gaps = (await session.measureClearance(train, { pairs })).pairs;
  expect(gaps).toMatchObject([{ relation: "clear" }, { relation: "clear" }]);
  // The first pair is second and third: a gap this small means they mesh. For first and third it
  // is enough to be clear.
  expect(gaps[0]?.distance).toBeLessThan(0.2);
});

it.each([
  { dx: 30, dy: -12, rz: 4 },
  { dx: 30, dz: 9, rx: 90, ry: 20 },
])("puts a mate beside a gear that was moved by %j", async (motion) => {
  const usual = { dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz: 0, pivot: [1, 2, 3], copy: false };
  const made = await startTool(block, "gear", TOP).type("Teeth", 13).commit();
  const moved = await made.with(stepOf("transform", "moved", { ...usual, ...motion, bodyId: "body:made" }));
  const gear = moved.steps.find((step) => isMakerStep(step, "gear"));
  if (!gear) throw new Error("No gear");
  // The gear's own step knows nothing of the move, so the mate can only find it through the
  // evaluation after the transform.
  const mate = generatorFeature(matingGearDraft(gear, moved.result), { id: "mate", name: "Mate" });
  const steps = [...moved.steps, mate];
  const [pair] = (await session.measureClearance(steps, { pairs: [{ a: "body:made", b: "body:mate" }] })).pairs;
  expect(pair).toMatchObject({ relation: "clear" });
  expect(pair?.distance).toBeLessThan(0.2);
  const model = { features: steps, evaluation: await session.evaluate(steps) };
  expect(generatorRows(gear, model)).toContainEqual({
    note: expect.stringMatching(/^With Mate: .* backlash 0\.2 mm$/u),
  });
});

it.each([
  ["nutTrap", "Nut trap", "Hex nut (ISO 4032)"],
  ["screwClearance", "Screw (counterbore)", "Socket head screw (ISO 4762)"],
])("leaves room in a %s for its part", async (_, pocketLabel, partLabel) => {
  // Centred on the origin, where a part started without a face goes, so it lines up with the
  // pocket in the middle of the top.
  const plate = await showModel(blockStep("plate", [-15, -15, -30], [15, 15, 0]));
  for (const size of ["M2", "M5", "M12"]) {
    const pocket = startTool(plate, "partPocket", faceOf("plate", "top"))
      .choose("Pocket", pocketLabel)
      .choose("Size", size)
      .type("Rotation", 20);
    const part = startTool(plate, "fastener").choose("Part", partLabel).choose("Size", size).type("Rotation", 20).step;
    // oxlint-disable no-await-in-loop -- one kernel
    const cut = await pocket.commit();
    const floor = cut.body("plate").faces.find(({ normal, centroid }) => normal?.[2] === 1 && centroid[2] < 0);
    // The part is lifted by 0.01 so that resting on the floor doesn't count as contact. Without a
    // floor the height is NaN and the test can't pass quietly.
    const plane = onXY((floor?.centroid[2] ?? NaN) + 0.01);
    const steps = [...cut.steps, ...(part ? [{ ...part, id: "part", plane }] : [])];
    const [pair] = (await session.measureClearance(steps, { pairs: [{ a: "body:plate", b: "body:part" }] })).pairs;
    expect(pair).toMatchObject({ relation: "clear" });
    // Nothing may stand out of the plate, whose top is at 0; the 0.011 covers the lift and a
    // little rounding.
    expect((await session.evaluate(steps)).bodies.at(-1)?.max[2]).toBeLessThanOrEqual(0.011);
  }
});

it("calls the gear of a pair that has too few teeth by its name", () => {
  const wheel = startTool(block, "gear").type("Teeth", 24).step;
  if (!wheel || !isMakerStep(wheel, "gear")) throw new Error("No gear");
  const gear = { ...wheel, id: "wheel", name: "Gear 1" };
  // The distance fits the pair: (24 + 12) / 2 teeth at module 1.5 make 27 mm, so the rows take
  // them for mates. Seen from either gear, the note must appear once and name the small one.
  const pinion = { ...gear, id: "pinion", name: "Gear 2", teeth: 12, center: [27, 0, 0] as const };
  for (const step of [gear, pinion]) {
    const notes = rowsOf(step, [gear, pinion]).flatMap((row) => ("note" in row ? [row.note] : []));
    expect(notes.filter((note) => note.includes("is undercut"))).toEqual(["Gear 2 is undercut (fewer than 18 teeth)"]);
  }
});

it("tells no ratios of a gear that the kernel refuses", async () => {
  const made = await startTool(block, "gear", TOP).commit();
  const gear = made.steps.findLast((step) => isMakerStep(step, "gear"));
  // The copy without teeth would divide by zero in a ratio. The good gear must report only its own
  // diameters, 20 · 1.5 = 30 and two modules more at the tips, and the bad one nothing.
  const gears = gear ? [gear, { ...gear, id: "toothless", teeth: 0 }] : [];
  const model = { features: gears, evaluation: await session.evaluate([...block.steps, ...gears]) };
  expect(gears.map((step) => generatorRows(step, model).filter((row) => "note" in row))).toEqual([
    [{ note: "Pitch Ø30 · tip Ø33" }],
    [],
  ]);
});
