/*
 * Tests how joints and gear couplings are proposed from geometry: pins in bores, screws, flat
 * faces, threads and gears. Most cases build solids in a real kernel session, wrap them with
 * contextOf into a scene where each body is its own component, and compare what suggestJoints or
 * proposeJoint returns. suggestJoints looks over the whole scene, while proposeJoint takes two
 * picks, the moving part first. The session is opened once and shared, so the cases differ just in
 * the steps they evaluate.
 */
import { beforeAll, describe, expect, it } from "vitest";

import { vecCross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { EMPTY_ASSEMBLY, type Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { addJoint } from "#foundation/model/assembly/edits/joints.ts";
import { cylinderCrests, isThreadedCylinder } from "#foundation/model/crests/cylinder-crest.ts";
import { measureThreadLead, snapLead } from "#foundation/model/crests/thread-lead.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { KernelSession } from "#kernel/session/kernel-session.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { ellipse } from "#test/support/kernel/profile-steps.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";
import { circles, extrudeStep, faceRef, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { gearCouplingProposal } from "./gear-coupling.ts";
import { proposalAxis, type JointPick, type ProposalContext } from "./joint-proposal.ts";
import { proposeJoint } from "./propose-joint.ts";
import { screwLimits } from "./screw-joint.ts";
import { suggestJoints } from "./suggest-joints.ts";

let kernel: KernelSession;
// Opening the kernel can outlast the usual hook timeout, so it gets two minutes.
beforeAll(async () => {
  kernel = await openKernelSession();
}, 120_000);

/** Each body is a component of its name. */
function contextOf(
  bodies: readonly ResultBody[],
  {
    grounded = "",
    joints = [],
    features = [],
  }: { grounded?: string; joints?: Assembly["joints"]; features?: FeatureRecord[] } = {},
): ProposalContext {
  // Kernel bodies have ids such as "body:ring", box bodies plain ones such as "base". Both end up
  // with the bare name as component id.
  const names = bodies.map(({ id }) => id.replace("body:", ""));
  const components = names.map((id) => ({ id, name: id, folderId: id, grounded: id === grounded }));
  // The tree's keys put "body:" before the whole body id, so the ring is found under
  // "body:body:ring". Each value is the folder, which has the same name as the component.
  const parent = Object.fromEntries(bodies.map(({ id }, index) => [`body:${id}`, names[index] ?? ""]));
  const evaluation = { bodies, sketches: [] };
  const scene = buildAssemblyScene({ ...EMPTY_ASSEMBLY, components, joints }, features, evaluation, { parent });
  return { scene, evaluation, features };
}

const face = (bodyId: string, key: string): JointPick => ({ kind: "face", bodyId, key });
/**
 * A partial match on the moving part, to be spread into a larger expectation.
 */
const child = (componentId: string) => ({ child: { componentId } });

/** A ring, 8 high, around the middle of a pin Ø5. */
const pinInRing = (bore: number, plane = onXY) => [
  sketchStep("outside", circles([30, -20, 9]), plane(2)),
  extrudeStep("ring", "outside", { distance: 8 }),
  sketchStep("inside", circles([30, -20, bore / 2]), plane(2)),
  extrudeStep("bore", "inside", { distance: 8, operation: "cut" }),
  sketchStep("disc", circles([30, -20, 2.5]), plane(0)),
  extrudeStep("pin", "disc", { distance: 12 }),
];

/**
 * Takes an offset as onXY does, so pinInRing can use either; here the pin lies along Y.
 */
const upright = (offset = 0) => ({ kind: "plane", plane: "XZ", offset }) as const;

describe("pins and bores", () => {
  it("moves the bore on the pin unless it is grounded, and leaves joined parts alone", async () => {
    const { bodies } = await kernel.evaluate(pinInRing(5.4));
    // The bore's radius is 2.7 and the pin's 2.5, which leaves a gap of 0.2. The ring spans 2 to
    // 10 along a pin from 0 to 12, so they overlap by its full 8.
    expect(suggestJoints(contextOf(bodies))).toMatchObject([
      { kind: "revolute", gap: 0.2, overlap: 8, ...child("ring") },
    ]);
    // The order of the bodies must not decide which part moves.
    expect(suggestJoints(contextOf(bodies.toReversed()))).toMatchObject([child("ring")]);
    expect(suggestJoints(contextOf(bodies, { grounded: "ring" }))).toMatchObject([child("pin")]);
    // It goes along with the pin until it has a joint.
    const bought = contextOf(bodies, { features: [stepOf("importStep", "ring", {})] });
    // An imported part without a joint is a rider in the scene. The next check makes sure that
    // this doesn't count as being joined already.
    expect([...bought.scene.riders.values()]).toEqual([["body:ring"]]);
    expect(suggestJoints(bought)).toMatchObject([child("ring")]);
    expect(suggestJoints(contextOf(bodies, { joints: [jointOf("j", "ring", "pin", { suppressed: true })] }))).toEqual(
      [],
    );
  });

  // The pegs have the smaller gap, 0.1 against 0.2 at the hinge. But two parallel pegs 28 mm apart
  // keep a part from turning, so a hinge goes before them where there is one.
  it.each([
    ["slides a half off its two pins", ["base", "half"], { kind: "slider", gap: 0.1 }],
    ["turns a lid about its hinge, although it has pegs", ["box", "lid"], { kind: "revolute", gap: 0.2 }],
  ])("%s", async (_name, joined, expected) => {
    const X: Vec3 = [1, 0, 0];
    // Each peg starts 4 mm down in the base and stands out 3 mm above its top at 10. The bores of
    // the other half are open for 4 mm, so the pegs don't touch their ends.
    const pins = [6, 34].map((x): Vec3 => [x, 5, 6]);
    const base: MakeShape = ({ fuse, box, cylinder }) =>
      fuse(box([40, 30, 10], [0, 0, 0]), ...pins.map((foot) => cylinder(2, 7, foot)));
    const half: MakeShape = ({ cut, box, cylinder }) =>
      cut(box([40, 30, 10], [0, 0, 10]), ...pins.map((foot) => cylinder(2.1, 8, foot)));
    const shapes: Readonly<Record<string, MakeShape>> = {
      base,
      half,
      // The base with an arm at its back that carries a rod along X, radius 2, as the hinge pin.
      box: (solids, oc) =>
        solids.fuse(base(solids, oc), solids.box([4, 16, 15], [0, 30, 5]), solids.cylinder(2, 40, [0, 40, 15], X)),
      // The other half with a lug between x 15 and 25, bored to radius 2.2 around the same line as
      // the rod.
      lid: (solids, oc) =>
        solids.cut(
          solids.fuse(half(solids, oc), solids.box([10, 16, 10], [15, 30, 10])),
          solids.cylinder(2.2, 40, [0, 40, 15], X),
        ),
    };
    const named = Object.entries(shapes).map(([name, make]) => [`body:${name}`, make]);
    const { bodies } = await kernel.evaluate(shapeSteps(Object.fromEntries(named)));
    // The four shapes are evaluated together and overlap in space, so those outside the case have
    // to be left out.
    const shown = bodies.filter(({ name }) => joined.includes(name.replace("body:", "")));
    expect(suggestJoints(contextOf(shown))).toMatchObject([expected]);
  });

  it("takes a wide gap only when it is asked to", async () => {
    const context = contextOf((await kernel.evaluate(pinInRing(8))).bodies);
    // Radius 4 around radius 2.5 leaves 1.5. The default limit rejects that, and a limit of
    // exactly 1.5 still accepts it.
    expect([suggestJoints(context), suggestJoints(context, 1.5)]).toMatchObject([[], [{ gap: 1.5 }]]);
  });

  // The slice keeps the last two steps, the disc and the pin, without the ring. The pin's axis
  // runs along Y through x 30, z -20, and the middle of the lid lies at the same height, 40 mm to
  // one side or the other.
  it.each([40, -40])("turns about a circular edge so that a part %i mm beside it rises", async (side) => {
    const [pin] = (await kernel.evaluate(pinInRing(6, upright).slice(4))).bodies;
    const key = pin?.edges.find(({ curve }) => curve === "circle")?.key ?? "";
    const lid = boxBody("lid", [25 + side, 0, -21], [35 + side, 5, -19]);
    const context = contextOf([lid, ...(pin ? [pin] : [])]);
    const proposal = proposeJoint(context, face("lid", "+z"), { kind: "edge", bodyId: "body:pin", key });
    expect(proposal).toMatchObject({ kind: "revolute", axis: { kind: "edge" } });
    const axis = "problem" in proposal ? null : proposalAxis(proposal, context.evaluation);
    // Axis direction crossed with arm is the velocity at a positive turn. Its z must be +40 on
    // both sides, so the axis has to point along -Y for a lid at +40 and along +Y for one at -40.
    expect(axis && vecCross(axis.direction, vecSub([30 + side, 0, -20], axis.origin))[2]).toBeCloseTo(40, 4);
  });
});

/**
 * A shank of radius 1.5 from z -9 to 3 with a wider head on top, from 3 to 6. The head thus rests
 * on a plate that is 3 thick and lies on z 0.
 */
const screwAt =
  (x: number): MakeShape =>
  ({ fuse, cylinder }) =>
    fuse(cylinder(1.5, 12, [x, 20, -9]), cylinder(2.75, 3, [x, 20, 3]));
/**
 * A pin of radius 1.2 from z -8 to 12, with a wheel of radius 4 between 4 and 8.
 */
const axleAt =
  (x: number): MakeShape =>
  ({ fuse, cylinder }) =>
    fuse(cylinder(1.2, 20, [x, 20, -8]), cylinder(4, 4, [x, 20, 4]));

describe("screws", () => {
  const [LEFT, RIGHT] = [10, 40];
  type Box = readonly [size: Vec3, corner: Vec3];
  const FRAME: Box = [
    [50, 40, 10],
    [0, 0, -10],
  ];
  // Fuses the boxes first and drills afterwards, so the holes at both places go through whatever
  // box is there. An arm with one screw therefore has an empty second hole.
  const plate = (radius: number, first: Box, ...others: readonly Box[]): MakeShape => {
    const holes = [LEFT, RIGHT].map((x): Vec3 => [x, 20, -30]);
    return ({ cut, fuse, box, cylinder }) =>
      cut(
        fuse(box(...first), ...others.map((each) => box(...each))),
        ...holes.map((foot) => cylinder(radius, 60, foot)),
      );
  };
  const X: Vec3 = [1, 0, 0];
  // A box with an ear at its front edge, bored along X, so that two of these side by side form a
  // hinge.
  const lug =
    (x: number, radius: number, body: Box): MakeShape =>
    ({ cut, fuse, box, cylinder }) =>
      cut(fuse(box(...body), box([5, 8, 10], [x, -8, 0])), cylinder(radius, 60, [-30, -4, 5], X));
  // The radius tells what a hole is for. A shank of 1.5 has 0.2 of play in 1.7 but is too thick
  // for 1.25, where it holds. The axles, at 1.2, turn in 1.25 with a gap of 0.05. The corner is
  // the frame with a wall that starts at y 25, just where the arm ends.
  const shapes: Readonly<Record<string, MakeShape>> = {
    frame: plate(1.25, FRAME),
    corner: plate(1.25, FRAME, [
      [50, 15, 5],
      [0, 25, 0],
    ]),
    arm: plate(1.7, [
      [40, 10, 3],
      [5, 15, 0],
    ]),
    roof: plate(1.25, [
      [50, 40, 3],
      [0, 0, 9],
    ]),
    screw: screwAt(LEFT),
    second: screwAt(RIGHT),
    axle: axleAt(LEFT),
    other: axleAt(RIGHT),
    box: lug(0, 1.7, [
      [30, 30, 20],
      [0, 0, -20],
    ]),
    lid: lug(5, 1.25, [
      [30, 30, 3],
      [0, 0, 0],
    ]),
    // The head lies outside the ear of the box. The shank passes through that ear from x 0 to 5
    // and bites into the ear of the lid from 5 to 10.
    pivot: ({ fuse, cylinder }) => fuse(cylinder(1.5, 12, [0, -4, 5], X), cylinder(2.75, 3, [-3, -4, 5], X)),
  };

  // Filled before the cases run. The table below is read earlier, while tests are collected, so it
  // can hold just names.
  let bodies: readonly ResultBody[] = [];
  beforeAll(async () => {
    const named = Object.entries(shapes).map(([name, make]) => [`body:${name}`, make]);
    ({ bodies } = await kernel.evaluate(shapeSteps(Object.fromEntries(named))));
  });

  // One screw leaves the arm free to turn; a second one, or a wall along its side, holds it. The
  // closed lid touches its box and must still be free to open. In the last case two axles in two
  // plates make four pairs of pin and bore, and no screw steps are given.
  it.each([
    ["hold a cover when there are two", ["frame", "arm"], ["screw", "second"], ["fixed"]],
    ["leave an arm that has only one free to turn", ["frame", "arm"], ["screw"], ["revolute"]],
    ["hold it there if it lies along a wall", ["corner", "arm"], ["screw"], ["fixed"]],
    ["let a closed lid open", ["box", "lid"], ["pivot"], ["revolute"]],
    ["are no axles with wheels", ["frame", "roof", "axle", "other"], [], Array(4).fill("revolute")],
  ])("%s", (_name, joined, screws, kinds) => {
    // A body counts as a screw here through a fastener step with its name, placed on the second of
    // the joined parts.
    const features = screws.map((id) =>
      stepOf("fastener", id, { plane: { kind: "face", face: { bodyId: `body:${joined[1]}`, key: "" } } }),
    );
    const shown = bodies.filter(({ name }) => [...joined, ...screws].includes(name.replace("body:", "")));
    expect(suggestJoints(contextOf(shown, { features })).map(({ kind }) => kind)).toEqual(kinds);
  });
});

/**
 * The base ends at z 0, so z is the gap below the sled. The sled measures 5 along X and 20 along
 * Y, which makes Y its long direction.
 */
const sledAt = (z: number) => boxBody("sled", [10, 5, z], [15, 25, 3]);

describe("flat faces", () => {
  const base = boxBody("base", [0, 0, -5], [50, 40, 0]);

  // A gap of 0.03 still counts as touching for two picked faces, 0.06 doesn't and gives a fixed
  // joint. The slider runs along Y; either sense will do.
  it.each([
    [
      0.03,
      {
        kind: "slider",
        lastAxis: { direction: [expect.closeTo(0), expect.toSatisfy((y) => Math.abs(y) === 1), expect.closeTo(0)] },
      },
    ],
    [0.06, { kind: "fixed", alternatives: [] }],
  ])("%f mm apart", (gap, expected) => {
    expect(proposeJoint(contextOf([base, sledAt(gap)]), face("sled", "-z"), face("base", "+z"))).toMatchObject(
      expected,
    );
  });

  it("suggests a slider on the grounded part, and only for parts that touch", () => {
    expect(suggestJoints(contextOf([sledAt(0), base], { grounded: "base" }))).toMatchObject([
      { kind: "slider", ...child("sled") },
    ]);
    // Unasked suggestions are stricter than picks: the gap of 0.03 that gives a slider above gives
    // nothing here.
    expect(suggestJoints(contextOf([sledAt(0.03), base]))).toEqual([]);
  });

  // The front of the drawer and that of the cabinet both lie at y 0, where the knob ends. The knob
  // covers x 30 to 50 and z 10 to 30, which is within the drawer and clear of the cabinet's rim,
  // so a shared plane alone must not join them.
  it("joins a knob to its drawer, and not to the cabinet that ends in the same plane", async () => {
    const { bodies } = await kernel.evaluate(
      shapeSteps({
        "body:cabinet": ({ cut, box }) => cut(box([80, 60, 40], [0, 0, 0]), box([70, 50, 30], [5, 0, 5])),
        "body:drawer": ({ box }) => box([69, 45, 28], [5.5, 0, 5]),
        "body:knob": ({ box }) => box([20, 10, 20], [30, -10, 10]),
      }),
    );
    const parts = suggestJoints(contextOf(bodies, { grounded: "cabinet" })).map(({ parent, child: moving }) => [
      parent,
      moving,
    ]);
    const [cabinet, drawer, knob] = ["cabinet", "drawer", "knob"].map((componentId) => ({ componentId }));
    expect(parts).toMatchObject([
      [cabinet, drawer],
      [drawer, knob],
    ]);
  });

  // At 69 by 49 the drawer is wider than deep, so its longest edge points at the sides. Those
  // stand 0.5 mm away at both ends, which rules out X; along Y there is a wall at the back but
  // none in front.
  it("slides a wide drawer out of its cabinet, not into the sides, wherever it is picked", async () => {
    const { bodies } = await kernel.evaluate(
      shapeSteps({
        "body:cabinet": ({ cut, box }) => cut(box([80, 60, 40], [0, 0, 0]), box([70, 50, 30], [5, 0, 5])),
        "body:drawer": ({ box }) => box([69, 49, 28], [5.5, 0, 5]),
      }),
    );
    const context = contextOf(bodies, { grounded: "cabinet" });
    // For index 0, the cabinet, the wanted normal is +1, its inner floor; for index 1, the drawer,
    // it is -1, its underside. Both lie at z 5.
    const [floor, bottom] = bodies.map(({ id, faces }, index) =>
      face(id, faces.find(({ normal, centroid }) => normal?.[2] === 1 - 2 * index && centroid[2] === 5)?.key ?? ""),
    );
    const alongY = [expect.closeTo(0), expect.toSatisfy((y) => Math.abs(y) === 1), expect.closeTo(0)];
    const outwards = { kind: "slider", lastAxis: { direction: alongY } };
    expect(suggestJoints(context)).toMatchObject([outwards]);
    expect(floor && bottom && proposeJoint(context, bottom, floor)).toMatchObject(outwards);
  });

  // The lid rests on the rim at z 30, and its plug reaches 3 mm down with 0.2 of play on all four
  // sides. That leaves no direction to slide in.
  it("doesn't slide a lid that reaches into its box", async () => {
    const { bodies } = await kernel.evaluate(
      shapeSteps({
        "body:box": ({ cut, box }) => cut(box([80, 50, 30], [0, 0, 0]), box([76, 46, 28], [2, 2, 2])),
        "body:lid": ({ fuse, box }) => fuse(box([80, 50, 3], [0, 0, 30]), box([75.6, 45.6, 3], [2.2, 2.2, 27])),
      }),
    );
    expect(suggestJoints(contextOf(bodies, { grounded: "box" }))).toEqual([]);
  });

  // The upper disc stands on z 0, where the lower one and the base both end. A round face has no
  // straight edge to give a direction, so it comes from the 50 mm edge of the base, and two discs
  // get a fixed joint.
  it("slides a disc along an edge of the other face, and not at all on another disc", async () => {
    const discs = [0, -4].flatMap((offset) => [
      sketchStep(`outline${offset}`, circles([20, 20, 5]), onXY(offset)),
      extrudeStep(`disc${offset}`, `outline${offset}`, { distance: 4 }),
    ]);
    const { bodies } = await kernel.evaluate(discs);
    const [bottom, top] = bodies.map(({ id, faces }, index) =>
      face(id, faces.find(({ normal }) => normal?.[2] === 2 * index - 1)?.key ?? ""),
    );
    const context = contextOf([...bodies, base]);
    const [onBase, onDisc] = [face("base", "+z"), top].map(
      (fixed) => bottom && fixed && proposeJoint(context, bottom, fixed),
    );
    expect(onBase).toMatchObject({ kind: "slider", axis: { edge: { bodyId: "base", signature: { length: 50 } } } });
    expect(onDisc).toMatchObject({ kind: "fixed" });
  });

  // The sled hovers 2 mm above the base, so the parts don't touch and the proposal is fixed. It
  // carries the picked edge as its axis all the same, and addJoint uses that once the kind is
  // overridden.
  it("proposes a picked straight edge as the axis for whoever wants the parts to move", () => {
    const context = contextOf([base, sledAt(2)]);
    const edge = base.edges.find(({ length }) => length === 50);
    const proposal = proposeJoint(context, face("sled", "+x"), { kind: "edge", bodyId: "base", key: edge?.key ?? "" });
    expect(proposal).toMatchObject({ kind: "fixed" });
    const joint = "problem" in proposal ? null : addJoint(context.scene.assembly, proposal, { kind: "slider" }).joint;
    expect(joint).toMatchObject({ kind: "slider", axis: { edge: { key: edge?.key } } });
  });

  // With one body in the scene, the first pair lies on a single component, and the second names a
  // body that doesn't exist.
  it("says what is wrong with the picks", () => {
    const context = contextOf([base]);
    expect(
      [face("base", "+x"), face("gone", "+x")].map((pick) => proposeJoint(context, face("base", "+z"), pick)),
    ).toEqual([
      { problem: "Both picks are on the same component: pick the other part second" },
      { problem: "Pick a face or edge on each of the two parts" },
    ]);
  });
});

/** The neck has an M8 thread. */
async function neckAndCap(size: string): Promise<readonly ResultBody[]> {
  const model = [
    sketchStep("disc", circles([0, 0, 4]), onXY(0)),
    extrudeStep("neck", "disc", { distance: 9 }),
    sketchStep("outside", ellipse([0, 0], 9, 7), onXY(1)),
    extrudeStep("cap", "outside", { distance: 8 }),
    sketchStep("inside", circles([0, 0, 3.4]), onXY(1)),
    extrudeStep("bore", "inside", { distance: 8, operation: "cut", targetBodyId: "body:cap" }),
  ];
  // Evaluated twice: a thread step refers to a face of the result, so the plain bodies must exist
  // before the threads can be put on them.
  const plain = await kernel.evaluate(model);
  const threads = ["neck", "cap"].map((name) => {
    // The cap is elliptic outside, so its bore is the cylinder that is found; on the neck it is
    // the shaft.
    const [narrowest] = plain.bodies
      .filter(({ id }) => id === `body:${name}`)
      .flatMap(cylinderCrests)
      .toSorted((a, b) => a.radius - b.radius);
    const side = faceRef(plain, `body:${name}`, narrowest?.face.key ?? "");
    const fields = { family: "metric", length: { kind: "full" }, fit: "normal", modelled: true };
    return stepOf("thread", `${name}-thread`, { face: side, size: name === "cap" ? size : "M8", ...fields });
  });
  return (await kernel.evaluate([...model, ...threads])).bodies;
}

describe("threads", () => {
  // The expected leads are the pitch times the number of starts: 1 for M6, 0.75 where the size
  // says so, and 2 for two starts. Each case lies on another plane.
  it.each([
    [{ size: "M6" }, "XY", 1, "right"],
    [{ size: "M6x0.75", leftHanded: true }, "XZ", 0.75, "left"],
    [{ size: "M6", starts: 2 }, "YZ", 2, "right"],
  ] as const)(
    "measures %j on %s from every crest, and finds the axis",
    async (fields, plane, lead, hand) => {
      // Far from the origin, so that an axis found slightly askew or beside its place would show.
      const rod = [
        sketchStep("disc", circles([130, -20, 3]), { kind: "plane", plane, offset: 0 }),
        extrudeStep("rod", "disc", { distance: 5 }),
      ];
      const plain = await kernel.evaluate(rod);
      const side = faceRef(
        plain,
        "body:rod",
        plain.bodies[0]?.faces.find(({ surface }) => surface === "cylinder")?.key ?? "",
      );
      const thread = {
        face: side,
        family: "metric",
        length: { kind: "full" },
        fit: "normal",
        modelled: true,
        ...fields,
      };
      const { bodies } = await kernel.evaluate([...rod, stepOf("thread", "thread", thread)]);
      const crests = bodies.flatMap(cylinderCrests).filter(isThreadedCylinder);
      // The set shrinks to a single entry just when all crests agree on lead and hand.
      expect(new Set(crests.map(measureThreadLead).map((found) => `${found?.lead} ${found?.hand}`))).toEqual(
        new Set([`${lead} ${hand}`]),
      );
      const { normal } = principalPlaneFrame(plane, 0);
      for (const { origin, dir } of crests) {
        expect(Math.abs(vecDot(dir, normal))).toBeCloseTo(1, 9);
        // The normal has length 1, so the cross product is as long as the distance from the found
        // origin to the true axis.
        expect(vecLength(vecCross(vecSub(origin, side.signature.centroid), normal))).toBeLessThan(2e-4);
      }
    },
    120_000,
  );

  // Threads fit when their leads agree within one percent. M8 has 1.25, so M8x1 is off by 0.25 and
  // nothing is suggested.
  it.each([
    ["M8", [{ kind: "screw", lead: 1.25, ...child("cap") }]],
    ["M8x1", []],
  ])("joins a neck M8 and a cap with the thread %s by a screw joint if they fit", async (size, expected) => {
    expect(suggestJoints(contextOf(await neckAndCap(size)))).toMatchObject(expected);
  });

  // Flanks of a thread and the elliptic wall of the cap both have the surface kind "other", so the
  // kind alone can't tell them apart. Keys that contain "thread" mark what the thread step made.
  it("takes any place on a thread for the thread, and a curved wall for none", async () => {
    const bodies = await neckAndCap("M8");
    const picksOn = (bodyId: string): readonly JointPick[] => {
      const { faces = [], edges = [] } = bodies.find(({ id }) => id === bodyId) ?? {};
      const curved = edges.filter(({ curve }) => curve === "other");
      return [
        ...faces.filter(({ surface }) => surface === "other").map(({ key }) => face(bodyId, key)),
        ...curved.map(({ key }): JointPick => ({ kind: "edge", bodyId, key })),
      ];
    };
    const context = contextOf(bodies);
    const [[onNeck], onCap] = [picksOn("body:neck"), picksOn("body:cap")];
    if (!onNeck) throw new Error("no thread");
    const kinds = onCap.map((pick) => [pick.key.includes("thread"), proposeJoint(context, pick, onNeck)] as const);
    // Makes sure that the loop below meets a pick off the thread at all.
    expect(kinds).toContainEqual([false, expect.objectContaining({ kind: "fixed" })]);
    for (const [isOnThread, joint] of kinds) expect(joint).toMatchObject({ kind: isOnThread ? "screw" : "fixed" });
  });

  it("takes a lead for a standard one only when it is very near", () => {
    // 1.498 snaps to 1.5 and 0.9071 to 28 threads per inch, while 1.37 is near no standard lead
    // and stays as measured.
    expect([1.498, 1.37, 0.9071].map(snapLead)).toEqual([1.5, 1.37, 25.4 / 28]);
  });

  it("limits a screw to the entry and to two turns before the end", () => {
    // With a lead of 1.5, a turn of 720 degrees is 3 mm, and 960 degrees are 4 mm. The left-handed
    // screw below has the same travel with both ends negated and swapped.
    expect(screwLimits(10, 3, { lead: 1.5, hand: "right" })).toEqual([-720, 960]);
    expect(screwLimits(10, 3, { lead: 1.5, hand: "left" })).toEqual([-960, 720]);
    // 2400 degrees are 10 mm, the first argument, although the second is 50; there is no travel
    // left the other way.
    expect(screwLimits(10, 50, { lead: 1.5, hand: "right" })).toEqual([-2400, 0]);
  });
});

it("turns meshing gears and copies of them against each other, whichever way their axes point", () => {
  // Marks the third body as a copy of "a", so it stands for the gear with 20 teeth although
  // another step created it.
  const instance = { featureId: "copies", index: 0, sourceBodyId: "a", placement: [] };
  const bodies = [{ createdBy: "a" }, { createdBy: "b" }, { createdBy: "copies", instance }].map((fields, at) =>
    boxBody("abc".charAt(at), [0, 0, 0], [1, 1, 1], fields),
  );
  const features = [stepOf("gear", "a", { teeth: 20 }), stepOf("gear", "b", { teeth: 40 })];
  const coupled = (driven: string, z: number, steps = features) => {
    const [a, b] = [
      jointOf("a", "base", "a"),
      jointOf("b", "base", driven, { lastAxis: { origin: [0, 0, 0], direction: [0, 0, z] } }),
    ];
    // External gears turn against each other: 20 teeth on 40 give -0.5, and a driven axis that
    // points the other way flips the sign. The copy has 20 teeth as well and gives -1. Without the
    // first gear step nothing is found for the driver.
    return gearCouplingProposal(contextOf(bodies, { joints: [a, b], features: steps }), a, b);
  };
  expect([coupled("b", 1), coupled("b", -1), coupled("c", 1), coupled("b", 1, features.slice(1))]).toMatchObject([
    { gears: { a: 1, b: -0.5 } },
    { gears: { a: 1, b: 0.5 } },
    { gears: { a: 1, b: -1 } },
    { problem: "Both joints must turn a gear (Add › Gear)" },
  ]);
});

const gearStep = (id: string, teeth: number) => stepOf("gear", id, { teeth, module: 1, pressureAngle: 20 });
const turnsAt = (x: number, id: string) =>
  jointOf(id, "base", id, { axis: { kind: "world", axis: "Z", origin: [x, 0, 0] } });

it("couples a wheel through the pinion that was joined to it, where that is what reaches the next gear", () => {
  const features = [gearStep("motor", 18), gearStep("wheel", 45), gearStep("pinion", 17), gearStep("out", 51)];
  const [motor, wheel, out] = ["motor", "wheel", "out"].map((id) =>
    boxBody(id, [0, 0, 0], [1, 1, 1], { createdBy: id }),
  );
  if (!motor || !wheel || !out) throw new Error("No bodies");
  // Some faces get the wheel's name and the others the pinion's, as if two gears had been fused
  // into one body. The body itself is still created by the wheel.
  const faces = wheel.faces.map((side, index) => ({ ...side, key: `${index < 3 ? "wheel" : "pinion"}:${side.key}` }));
  // With module 1 the axles stand half the sum of the teeth apart: (18 + 45) / 2 = 31.5, then (17
  // + 51) / 2 = 34 further, at 65.5. The wheel with its 45 teeth would need 48 to mesh with the
  // last gear, so the pinion fits better there.
  const [a, b, c] = [turnsAt(0, "motor"), turnsAt(31.5, "wheel"), turnsAt(65.5, "out")];
  const context = contextOf([motor, { ...wheel, faces }, out], { joints: [a, b, c], features });
  expect([gearCouplingProposal(context, a, b), gearCouplingProposal(context, b, c)]).toMatchObject([
    { gears: { motor: 1, wheel: -18 / 45 } },
    { gears: { wheel: 1, out: -17 / 51 } },
  ]);
});
