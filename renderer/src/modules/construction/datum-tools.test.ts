/*
 * Drives the plane and axis tools against a real kernel model by clicking, typing and choosing,
 * then compares the result with known geometry. Committed datums are checked by their distance
 * from given points, and handles by whether they end on the datum. Further tests cover which
 * commands a selection recommends, how they start, and that an agent's definition gives the same
 * step as the tool. The model is built once and shared; tests that start a tool through the
 * document store cancel it at the end.
 */
import { describe, expect, it } from "vitest";

import { vecAdd, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import type { DraftPick } from "#store/tools/draft-pick.ts";
import { pointAbove, stepOf, TEST_PLANES } from "#test/support/kernel/growing-model.ts";
import { edgeNear, faceNear } from "#test/support/kernel/nearest-item.ts";
import { startTool, stepOfAgent, type RunningTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { near } from "#test/support/values/near.ts";
import { arcPoint } from "#view/handles/arc-point.ts";

import { axisCommands, planeCommands, sectionAtPlane } from "./commands.ts";
import { constructionModule } from "./construction-module.ts";

// Has to run at the top level: the last table starts tools while the tests are still being
// collected, before a hook could run.
installModules([constructionModule]);

const XY = { kind: "plane", plane: "XY", offset: 0 };
/**
 * The block's top lies at z = 10 and its right side at x = 40. The rod has radius 5 and stands at
 * x = 60 up to z = 20. The lid lies at z = 50, and the hinge is the X axis, where XY and XZ meet.
 */
const model = await showModel(
  blockStep("block", [0, 0, 0], [40, 30, 10]),
  primitiveStep("rod", "cylinder", { center: [60, 0, 0], radius: 5, height: 20 }),
  stepOf("constructionPlane", "lid", { name: "Lid", definition: { kind: "offset", base: XY, distance: 50 } }),
  stepOf("constructionAxis", "hinge", { definition: { kind: "planes", a: XY, b: { ...XY, plane: "XZ" } } }),
);
/**
 * The point for `wall` is the middle of the rod's axis, 5 from its round face and 10 from both
 * ends.
 */
const [top, right, wall] = [faceNear(model, 20, 15, 10), faceNear(model, 40, 15, 5), faceNear(model, 60, 0, 10)];
/**
 * `front` is the upper edge at y = 0, `back` the lower edge at y = 30 and `rim` the upper circle
 * of the rod.
 */
const [front, back, rim] = [edgeNear(model, 20, 0, 10), edgeNear(model, 20, 30, 0), edgeNear(model, 60, 0, 20)];
const lid = { kind: "datum", featureId: "lid" } as const;
const lidStep = { kind: "feature", featureId: "lid" } as const;
const hinge = { kind: "datum", featureId: "hinge" } as const;

const plane = (mode: string, on = model) => startTool(on, "constructionPlane").choose("Plane type", mode);
const axis = (mode: string) => startTool(model, "constructionAxis").choose("Axis type", mode);
/**
 * Gives the pick a ray straight down at x and y, which decides between an edge's end and its
 * middle. Without a ray a straight edge always yields its middle.
 */
const fromAbove = (edge: typeof front, x: number, y: number): DraftPick => ({
  ...edge,
  ray: { origin: [x, y, 100], direction: [0, 0, -1] },
});

/**
 * Throws when the step yields no datum, so that a failed step isn't mistaken for a wrong position.
 */
function madeDatum({ result }: ShownModel): Datum {
  const datum = result.datums?.find(({ featureId }) => featureId === "made");
  if (!datum) throw new Error("The step made nothing");
  return datum;
}

/** How far a point is from the plane or the axis. */
function distanceFrom({ kind, frame: { origin, normal } }: Datum, point: Vec3): number {
  // The length of the offset along the normal, which for an axis is its direction. Both formulas
  // below rely on the normal having length 1.
  const along = vecDot(vecSub(point, origin), normal);
  // For an axis this is Pythagoras: the distance to the origin squared, less the part along the
  // axis squared. Rounding can push that difference just below zero for a point on the axis, and
  // `Math.abs` keeps the root from becoming NaN.
  return kind === "plane" ? Math.abs(along) : Math.sqrt(Math.abs(vecDistance(point, origin) ** 2 - along ** 2));
}

// prettier-ignore
it.each<[string, () => RunningTool, through: readonly Vec3[]]>([
  ["above a face", () => plane("Offset").click(top, wall, hinge), [[0, 0, 20], [9, 9, 20]]],
  ["below a plane", () => plane("Offset").click(top, lid).type("Plane offset", -3), [[0, 0, 47], [9, 9, 47]]],
  ["beside a world plane", () => plane("Offset").choose("Reference plane", "YZ"), [[10, 0, 0], [10, 9, 9]]],
  ["upright on an edge", () => plane("At angle").click(front, top).type("Plane angle", 90), [[0, 0, 0], [9, 0, 9]]],
  [
    "through the last three points",
    () => plane("Three points").click(back, fromAbove(front, 38, 0), fromAbove(back, 22, 30), top, rim),
    [[40, 0, 10], [20, 30, 0], [60, 0, 20]],
  ],
  ["between the last two planes", () => plane("Midplane").click(right, top, lid), [[0, 0, 30], [9, 9, 30]]],
  ["along an edge", () => axis("Along edge").click(front, top), [[-5, 0, 10], [50, 0, 10]]],
  ["through a circle", () => axis("Along edge").click(rim), [[60, 0, 0], [60, 0, 9]]],
  ["through two points", () => axis("Two points").click(rim, fromAbove(front, 1, 0)), [[60, 0, 20], [0, 0, 10]]],
  ["of a cylinder", () => axis("Cylinder axis").click(wall, top), [[60, 0, 0], [60, 0, 9]]],
  ["where planes meet", () => axis("Plane intersection").choose("Second plane", "XY").click(right), [[40, 0, 0], [40, 9, 0]]],
])("makes a plane or an axis %s", async (_case, work, through) => {
  // The rows hold functions, so the tool is started and worked inside the test that commits it.
  const datum = madeDatum(await work().commit());
  // Each listed point must lie on the datum. The top at z = 10 with the initial distance of 10
  // gives a plane at 20, and the lid at 50 with -3 gives one at 47. The lid and the top, at 50 and
  // 10, have their midplane at 30.
  expect(through.map((point) => distanceFrom(datum, point))).toEqual(through.map(() => expect.closeTo(0, 4)));
});

/** Where the end of the tool's arc is drawn. */
function knobOf(tool: RunningTool): Vec3 {
  // Takes the first handle; a mode supplies one at most.
  const [arc] = tool.handles;
  if (arc?.kind !== "angle") throw new Error("The tool has no arc");
  return arcPoint(arc, arc.value);
}

describe.each(TEST_PLANES)("on a rod that stands on $name", async (base) => {
  // The rod stands on the origin of the base plane, so `pointAbove` with u, v and a height gives
  // points relative to its axis.
  const on = { plane: base.ref, center: pointAbove(base, 0, 0, 0) };
  const rod = await showModel(primitiveStep("rod", "cylinder", { ...on, radius: 5, height: 20 }));

  it.each([
    [3, 4],
    [-4, -3],
  ])("a tangent plane touches where it was clicked, and its arc ends there (%d, %d)", async (u, v) => {
    // Both pairs lie on the round face, since 3² + 4² = 5², but on different sides of the rod.
    // That shows whether the angle is measured properly all the way round.
    const point = pointAbove(base, u, v, 7);
    // `faceNear` finds the round face from the middle of the axis; the clicked point then replaces
    // the one that came with the pick.
    const tool = plane("Tangent", rod).click({ ...faceNear(rod, ...pointAbove(base, 0, 0, 10)), point });
    const datum = madeDatum(await tool.commit());
    // The plane has to pass through the clicked point, while the end of the arc is expected 1.5
    // away from it.
    expect([distanceFrom(datum, point), distanceFrom(datum, knobOf(tool))]).toEqual(near([0, 1.5], 3));
  });

  it.each([0, 20])("a plane turns with its arc about the rim at %d", async (height) => {
    // This definition carries its own point and normal, so it needs no mesh in the document. With
    // the base's u as normal, the plane stands upright and contains the rod's axis.
    const upright = { kind: "meshFacet", point: on.center, normal: base.frame.u, size: 9 };
    const part = await rod.with(stepOf("constructionPlane", "lid", { definition: upright }));
    const tool = plane("At angle", part)
      .click(lid, edgeNear(part, ...pointAbove(base, 1, 1, height)))
      .type("Plane angle", 25);
    // The end of the arc must lie on the plane that was made, which fails if the two turn in
    // opposite directions or start from different places.
    expect(distanceFrom(madeDatum(await tool.commit()), knobOf(tool))).toBeCloseTo(0, 3);
  });
});

it.each<DraftPick>([front, back, hinge, { kind: "worldAxis", axis: "Y" }])(
  "turns with its arc about %o",
  async (pick) => {
    // 25 differs from the initial 45, so the typed angle has to reach both the plane and the arc.
    const tool = plane("At angle").click(top, pick).type("Plane angle", 25);
    expect(distanceFrom(madeDatum(await tool.commit()), knobOf(tool))).toBeCloseTo(0, 4);
  },
);

it.each([20, -20])("an offset plane lies where its arrow ends (%d)", async (offset) => {
  const tool = plane("Offset").click(top).type("Plane offset", offset);
  const [arrow] = tool.handles;
  if (arrow?.kind !== "linear") throw new Error("The tool has no arrow");
  // The end is worked out from direction and length together, so it doesn't matter which of them
  // carries the sign of a negative offset.
  const end = vecAdd(arrow.base, vecScale(arrow.dir, arrow.length));
  expect(distanceFrom(madeDatum(await tool.commit()), end)).toBeCloseTo(0);
});

it("keeps the reference and the direction when the way of defining changes, and nothing else", () => {
  const first = plane("Offset").click(top).type("Plane offset", 3);
  expect(first.step).not.toHaveProperty("flip");
  // The edge clicked after the change is the first point: the face picked for the offset plane
  // doesn't count as one.
  const other = first.choose("Direction", "Flipped").choose("Plane type", "Three points").click(front);
  // One point of three is no definition yet, so the step is null.
  expect([other.step, other.prompt]).toEqual([null, expect.stringContaining("point 2 of 3")]);
  // The face is the one clicked at first, but the distance is back at its initial 10: the typed 3
  // is not carried over.
  const definition = { base: { face: { key: top.faceKey } }, distance: 10 };
  const tool = other.choose("Plane type", "Offset");
  expect(tool.step).toMatchObject({ definition, flip: true });
  // The reference already is this face, and the offset mode has no use for a round face or an
  // edge. Nothing changes, so the very same tool object is expected.
  expect(tool.choose("Reference plane", "Face").click(top, wall, front)).toBe(tool);
});

/**
 * Writes to the one store that all tests share and returns its state after the change, as commands
 * expect to receive it.
 */
function stateWith(...selection: readonly SelectionItem[]) {
  documentStore.setState({ kernelStatus: "ready", evaluation: model.result, features: model.steps, selection });
  return documentStore.getState();
}

it.each<[readonly SelectionItem[], readonly string[]]>([
  [[lid], ["Offset Plane", "Section at Plane"]],
  [[lidStep], ["Offset Plane", "Section at Plane"]],
  [[hinge], []],
  [[top, front, { kind: "body", bodyId: "body:rod" }], ["Plane at Angle"]],
  [[top, right, front], []],
  [[front, back, rim], ["Plane Through Three Points"]],
  [[top, right], ["Midplane"]],
  [[{ kind: "mesh", meshId: "scan" }], ["Plane on Mesh", "Axis of Mesh Hole"]],
])("recommends commands for selection %#", (selection, labels) => {
  const state = stateWith(...selection);
  const commands = [...planeCommands, ...axisCommands, sectionAtPlane];
  // The filter keeps the order of the command lists, so the labels must be in that order too. A
  // body beside a face and an edge doesn't prevent the angle command, whereas a second face does.
  expect(commands.filter((command) => command.availability(state).recommended).map(({ label }) => label)).toEqual(
    labels,
  );
});

it("starts a command on what is selected, and no second one meanwhile", () => {
  const command = planeCommands.find(({ id }) => id === "construct.planeThreePoints");
  command?.run(stateWith(front, back, rim));
  const state = documentStore.getState();
  // These edges were selected without a ray, so the two straight ones give their middles and the
  // circle its centre.
  const points = [{ kind: "edgeMid" }, { kind: "edgeMid" }, { kind: "circleCenter" }];
  expect(state.activeTool).toMatchObject({ phase: "preview", draft: { points } });
  // Asked while the first tool is still open, and therefore before the cancel below.
  expect(command?.availability(state).reason).toBe("Finish the running tool first.");
  state.cancel();
});

it.each([lid, lidStep])("starts an offset plane on the $kind that is selected", (item) => {
  planeCommands.find(({ id }) => id === "construct.planeOffset")?.run(stateWith(item));
  const state = documentStore.getState();
  // Whether the plane or its step in the history was selected, the base is the same reference to a
  // construction plane.
  expect(state.activeTool).toMatchObject({ draft: { base: { kind: "construction", featureId: "lid" } } });
  state.cancel();
});

it.each([lid, lidStep])("cuts the view at the plane whose $kind is selected", (item) => {
  sectionAtPlane.run(stateWith(item));
  // The lid is XY moved by 50, hence the upward normal and the origin at z = 50. The label is the
  // name of the step.
  const sectionPlane = { normal: [0, 0, 1], origin: [0, 0, 50], label: "Lid" };
  expect(documentStore.getState().viewState).toMatchObject({ sectionEnabled: true, sectionPlane });
});

/**
 * Refers to a face or an edge as an agent does, by body and selector, in place of the key that a
 * click provides.
 */
const named = (bodyId: string, select: string) => ({ bodyId: `body:${bodyId}`, select });
const onFace = (select: string) => ({ kind: "face", face: named("block", select) });
/**
 * Lowest in y, highest in z and straight: the same edge as `front`.
 */
const frontEdge = named("block", "<Y and >Z and %LINE");

// prettier-ignore
it.each<[string, RunningTool, definition: object]>([
  ["an offset plane", plane("Offset").click(top), { kind: "offset", base: onFace("+Z"), distance: 10 }],
  ["an offset plane from a plane", plane("Offset").click(lid), { kind: "offset", base: { kind: "construction", featureId: "lid" }, distance: 10 }],
  ["an offset plane from a world plane", plane("Offset").choose("Reference plane", "YZ"), { kind: "offset", base: { kind: "plane", plane: "YZ" }, distance: 10 }],
  ["a turned plane", plane("At angle").click(front, top), { kind: "angle", base: onFace("+Z"), axis: { kind: "edge", edge: frontEdge }, angle: 45 }],
  ["a plane through points", plane("Three points").click(front, back, rim), { kind: "threePoints", points: [{ kind: "edgeMid", edge: frontEdge }, { kind: "edgeMid", edge: named("block", ">Y and <Z and %LINE") }, { kind: "circleCenter", edge: named("rod", ">Z and %CIRCLE") }] }],
  ["a midplane", plane("Midplane").click(top).choose("First plane", "XY").click(top), { kind: "midplane", a: { kind: "plane", plane: "XY" }, b: onFace("+Z") }],
  ["a tangent plane", plane("Tangent").click(wall), { kind: "tangent", face: named("rod", "%CYLINDER"), angle: 0 }],
  ["an axis along an edge", axis("Along edge").click(front), { kind: "edge", edge: frontEdge }],
  ["an axis through points", axis("Two points").click(front, rim), { kind: "twoPoints", a: { kind: "edgeMid", edge: frontEdge }, b: { kind: "circleCenter", edge: named("rod", ">Z and %CIRCLE") } }],
  ["the axis of a cylinder", axis("Cylinder axis").click(wall), { kind: "cylinder", face: named("rod", "%CYLINDER") }],
  ["an axis between planes", axis("Plane intersection").click(top, right), { kind: "planes", a: onFace("+Z"), b: onFace("+X") }],
])("%s is the step that an agent gets", (_, tool, definition) => {
  // The selectors must resolve to the very references that clicking produced. An explicit `flip:
  // false` has to vanish, because the tool's step has no such field.
  expect(stepOfAgent(model, tool.draft.kind, { definition, flip: false })).toEqual(tool.step);
  // Choosing gives another tool and leaves `tool` as it was, so one row serves both directions.
  const flipped = tool.choose("Direction", "Flipped").step;
  expect(stepOfAgent(model, tool.draft.kind, { definition, flip: true })).toEqual(flipped);
});
