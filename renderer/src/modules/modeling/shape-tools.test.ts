/** The tools that make shapes and move whole bodies, used on a model that the kernel built, and their History cards. */
import { describe, expect, it } from "vitest";

import { vecAdd, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { draftGuides, draftMeta } from "#store/tools/draft-tools.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { edgeNear, faceNear } from "#test/support/kernel/nearest-item.ts";
import { polyline, square } from "#test/support/kernel/profile-steps.ts";
import { startTool, type RunningTool } from "#test/support/kernel/running-tool.ts";
import { blockStep, primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { circles, onXY, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { near } from "#test/support/values/near.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { modelingModule } from "./modeling-module.ts";

// Runs at the top level because the model and the tools in the tables below are built while the
// file loads, before any test or hook.
registerDocumentModel();
installModules([agentApiModule, modelingModule]);

const { PI } = Math;
const on = (plane: "XZ" | "YZ", offset = 0) => ({ kind: "plane", plane, offset }) as const;
/** Upright construction lines, named by where they stand. */
const centreLines = (...places: readonly number[]): WrittenSketch => ({
  points: Object.fromEntries(places.flatMap((x) => [[`low${x}`, [x, 0]] as const, [`high${x}`, [x, 9]] as const])),
  curves: Object.fromEntries(
    places.map((x) => [`at${x}`, { kind: "line", a: `low${x}`, b: `high${x}`, construction: true }] as const),
  ),
});

/**
 * One model shared by all the tests, in which the expected numbers depend on these places. The
 * plate measures 20 × 10 × 4, so its volume is 800, and the cube has 6³ = 216. The shelf lies at z
 * = 1, and the post is the upright line through x = 20, y = 0. Moving a step means working out the
 * tables again.
 */
const model = await showModel(
  blockStep("plate", [0, 20, 0], [20, 30, 4]),
  blockStep("cube", [30, 20, 0], [36, 26, 6]),
  primitiveStep("pin", "cylinder", { center: [50, 20, 0], radius: 2, height: 10 }),
  primitiveStep("ball", "sphere", { center: [70, 20, 0], radius: 3 }),
  sketchStep("ring", rectangle([5, 10], 4, 2), on("XZ")),
  sketchStep("centred", together(rectangle([5, 10], 4, 2), centreLines(1, 7, 11)), on("XZ")),
  sketchStep("aside", rectangle([5, 10], 4, 2), on("XZ", -7)),
  sketchStep("across", square(2), on("XZ")),
  sketchStep("groove", rectangle([4, 1], 2, 2), on("XZ", 25)),
  sketchStep("path", polyline([0, 0], [0, -10], [10, -10])),
  sketchStep("outer", circles([25, 2, 1], [28, 2, 1], [60, 2, 1]), on("XZ")),
  sketchStep("through", polyline([0, 0], [0, 35])),
  sketchStep("behind", square(2), on("XZ", 40)),
  sketchStep("low", square(10, -30)),
  sketchStep("high", square(4, -30), onXY(12)),
  sketchStep("top", square(4, -30), on("XZ", 30)),
  sketchStep("rail", polyline([-35, 0], [-34, 6], [-32, 12]), on("XZ")),
  sketchStep("dot", circles([5, 25, 2]), onXY(9)),
  stepOf("constructionPlane", "shelf", { name: "Shelf", definition: { kind: "offset", base: onXY(), distance: 1 } }),
  stepOf("constructionAxis", "post", { definition: { kind: "planes", a: on("XZ"), b: on("YZ", 20) } }),
);

const body = (name: string) => ({ kind: "body", bodyId: `body:${name}` }) as const;
/**
 * Without a region key this stands for the sketch as a whole.
 */
const sketch = (featureId: string) => ({ kind: "sketchProfile", featureId }) as const;
/** The region about a place in the XZ plane. */
function regionAt(featureId: string, x: number): SelectionItem {
  // Compares the X of the region's centre alone, within 1 mm. That is enough to tell the circles
  // at 25 and 28 apart; a place without a region gives an empty key.
  const regions = model.result.sketches.find((each) => each.featureId === featureId)?.profiles ?? [];
  return { ...sketch(featureId), regionKey: regions.find(({ center }) => Math.abs(center[0] - x) < 1)?.key ?? "" };
}
/**
 * Used in selections that start a tool, while the sketchLine below is what a click on the running
 * tool delivers.
 */
const curve = (featureId: string, entityId: string) => ({ kind: "sketchCurve", featureId, entityId }) as const;
const line = (featureId: string, entityId: string) => ({ kind: "sketchLine", featureId, entityId }) as const;
const datum = (featureId: string) => ({ kind: "datum", featureId }) as const;
const face = (...point: Vec3) => faceNear(model, ...point);
const edge = (...point: Vec3) => edgeNear(model, ...point);
/**
 * The tools all start from the same model. A refused selection throws here with its reason, and
 * for a tool in a table that happens while the file loads.
 */
const start = (kind: string, ...selection: readonly SelectionItem[]) => startTool(model, kind, ...selection);
/**
 * Goes back to choosing what moves, for tests that click targets: with a full selection these
 * tools are past that step.
 */
const inFirstStep = (tool: RunningTool): RunningTool => tool.goTo(0);

const [plate, cube] = [body("plate"), body("cube")];
const [plateTop, cubeBottom, cubeLeft] = [face(10, 25, 4), face(33, 23, 0), face(30, 23, 3)];
const [pinSide, pinRim, ballFace] = [face(50, 20, 5), edge(50, 20, 10), face(70, 20, 3)];
const worldZ = { kind: "worldAxis", axis: "Z" } as const;

/** Of the bodies that are new or have changed: the volumes, the smallest first, and the box around them all. */
function outcome({ result }: ShownModel) {
  // Bodies are compared by rounded box and volume, not by id, so one that was altered in place
  // counts as changed. Untouched bodies drop out.
  const same = new Set(model.result.bodies.map(({ min, max, volume }) => String(rounded([min, max, volume]))));
  const changed = result.bodies.filter(({ min, max, volume }) => !same.has(String(rounded([min, max, volume]))));
  // With no changed body, Math.min and Math.max of nothing give Infinity and -Infinity. Such a use
  // leaves its box out of the table.
  const corner = (end: "min" | "max") =>
    [0, 1, 2].map((axis) => Math[end](...changed.map((each) => each[end][axis] ?? 0)));
  return {
    volumes: changed.map(({ volume }) => volume).toSorted((a, b) => a - b),
    box: [...corner("min"), ...corner("max")],
  };
}

/**
 * The volumes run from smallest to largest, and the box is the minimum corner followed by the
 * maximum. A turned volume is the angle times the radius of the profile's centre times its area.
 * The ring spans 5 to 9 in X and 2 in height, so its centre is at radius 7, its area is 8 and a
 * full turn gives 2π × 7 × 8. About the post at x = 20 the radius is 13.
 */
type Use = readonly [what: string, tool: RunningTool, volumes: readonly number[], box?: readonly number[]];

// prettier-ignore
const USES: readonly Use[] = [
  ["revolves about the nearer world axis", start("revolve", sketch("ring")), [2 * PI * 7 * 8], [-9, -9, 10, 9, 9, 12]],
  ["revolves about the nearest centre line beside it", start("revolve", sketch("centred")), [2 * PI * 4 * 8]],
  ["revolves about its rim off the origin", start("revolve", sketch("aside")), [PI * 4 * 4]],
  ["revolves about a selected construction axis", start("revolve", sketch("ring"), datum("post")), [2 * PI * 13 * 8]],
  ["revolves a part of a turn about a chosen axis", start("revolve", sketch("ring")).choose("Revolve axis", "X").type("Revolve angle", -90), [(PI / 2) * 11 * 8]],
  ["revolves several regions of a sketch", start("revolve", regionAt("outer", 25), regionAt("outer", 60), worldZ), [2 * PI * PI * 85]],
  ["revolves a cut inside a body", start("revolve", sketch("groove")), [800 - PI * 4 * 2 + PI * 4 * 2 * (1 / 3 - Math.sqrt(3) / (4 * PI))]],
  ["winds a helix", start("revolve", sketch("ring")).choose("Revolve path", "Helix").choose("Helix hand", "Left-hand").type("Helix height", -6), [4 * PI * 7 * 8], [-9, -9, 4, 9, 9, 12]],
  ["sweeps straight and tapers", start("sweep", sketch("across")).type("Path length", 30).type("End scale", 2), [10 * (4 + 8 + 16)]],
  ["sweeps along curves", start("sweep", sketch("across"), curve("path", "line0")).click(line("path", "line1")).choose("Sweep corners", "Mitre"), [80]],
  ["sweeps a face along an edge", start("sweep", cubeLeft, edge(10, 20, 0)).choose("Operation", "New body"), [36 * 20]],
  ["lofts", start("loft", sketch("low"), sketch("high")).choose("Loft sides", "Straight").choose("Loft connector", "On"), [4 * (100 + 40 + 16)]],
  ["mirrors at the body's side", start("mirror", plate), [800], [20, 20, 0, 40, 30, 4]],
  ["mirrors in place at a chosen plane", start("mirror", plate).choose("Mirror plane", "XZ").type("Mirror plane offset", 0).choose("Keep original", "Mirror in place"), [800], [0, -30, 0, 20, -20, 4]],
  ["mirrors across a clicked face", start("mirror", plate, worldZ).click(cubeLeft), [800], [40, 20, 0, 60, 30, 4]],
  ["mirrors about a construction axis", start("mirror", plate, datum("post")), [800], [20, -30, 0, 40, -20, 4]],
  ["patterns along an edge, with a gap", start("pattern", cube, edge(0, 20, 2)).type("Pattern count", 2), [216]],
  ["patterns along a construction axis", start("pattern", plate, datum("post")).type("Pattern count", 0), [800], [0, 20, -9, 20, 30, -5]],
  ["patterns in three directions", start("pattern", cube).choose("Pattern directions", "Three").type("Third direction count", 1).choose("Pattern spacing", "Total"), [216, 216, 216, 216, 216], [30, 20, 0, 58, 37, 6]],
  ["patterns round a circular edge", start("pattern", cube, pinRim).type("Pattern count", 2).choose("Pattern angle", "Angle between").choose("Pattern copies", "Uniform"), [216], [64, 14, 0, 70, 20, 6]],
  ["splits the longest side", start("split", plate).type("Split plane offset", 5), [200, 600]],
  ["splits two bodies at a construction plane", start("split", plate, cube, datum("shelf")), [36, 180, 200, 600]],
  ["splits with a profile, then a plane as well", start("split", plate).click(sketch("dot"), datum("shelf")), [4 * PI, 12 * PI, 200 - 4 * PI, 600 - 12 * PI]],
  ["rotates about the centre", start("rotateAxis", plate), [800], [5, 15, 0, 15, 35, 4]],
  ["rotates a copy of a face's body about an edge", start("rotateAxis", plateTop, edge(10, 20, 0)).type("Rotation angle", 180).choose("Rotate or copy", "Copy"), [800], [0, 10, -4, 20, 20, 0]],
  ["aligns faces with a gap and a slide", start("align", cubeBottom, plateTop).type("Align gap", 1).type("Slide 1", 7), [216], [14, 22, 5, 20, 28, 11]],
  ["aligns faces where they are", start("align", cubeLeft, face(20, 25, 2)).choose("Centre", "Keep position"), [216], [20, 20, 0, 26, 26, 6]],
  ["aligns a cylinder to an axis", start("align", pinSide, worldZ).type("Offset along the axis", 5), [40 * PI], [-2, -2, 0, 2, 2, 10]],
  ["aligns a sketch", start("align", sketch("dot"), plateTop), []],
];

// The for form hands over the row as one array, hence the destructuring. The tapered sweep is a
// frustum: areas 4 and 16 over a length of 30 give 30 / 3 × (4 + 8 + 16). The groove turns about
// its lower edge at z = 1 with radius 2, so the segment that falls below the plate's underside at
// z = 0 is added back to what the cut removes.
it.for(USES)("%s", async ([, tool, volumes, box]) => {
  const made = outcome(await tool.commit());
  // Where no box is given, the made one is compared with itself, which leaves just the volumes to
  // check.
  expect(made).toEqual({ volumes: near(volumes, 1), box: box ? near(box, 1) : made.box });
});

/**
 * Opened once and shared by the documents of the API tests below.
 */
const kernel = await openModelKernel();

it.for(USES)("%s: the API makes and keeps the same step", async ([, tool]) => {
  // A new document for each use, since the call appends a step and the comparison takes the last
  // one.
  const document = await openDocument(model.steps, kernel);
  const client = new ApiClient(document);
  const lastStep = () => document.store.getState().features.at(-1);
  // Takes off what the document assigns itself and sends the rest as parameters, as an outside
  // caller would.
  const { id: _id, name: _name, suppressed: _suppressed, kind, ...params }: Partial<FeatureRecord> = tool.step ?? {};
  expect(await client.call("feature.create", { kind, params })).not.toHaveProperty("code");
  // Sends the same parameters again, so the comparison below also shows that an edit loses or
  // alters nothing.
  expect(await client.call("feature.edit", { featureId: lastStep()?.id, params })).not.toHaveProperty("code");
  // An edit writes down what the sides of a turned body are called, and by what the pieces of a split one are known.
  const known = { sideNames: undefined, knownPieces: undefined };
  // The tool's step goes by this id and name, so they are put in place of the document's own.
  // toEqual passes over fields that are undefined, which takes the two known ones out of the
  // comparison.
  expect(rounded({ ...lastStep(), id: "made", name: "Made", ...known })).toEqual(rounded(tool.step));
});

// prettier-ignore
it.each<readonly [string, readonly SelectionItem[], string]>([
  ["revolve", [sketch("ring"), sketch("low")], "Select one sketch profile or planar face (and optionally an axis edge)."],
  ["sweep", [sketch("gone")], "The profile is not evaluated yet."],
  ["loft", [sketch("low"), pinSide], "Select two or more profiles on different planes, in order."],
  ["mirror", [plateTop], "Select the bodies, sketches or faces to mirror."],
  ["split", [body("gone")], "The body is not evaluated yet."],
  ["rotateAxis", [plate, pinRim, edge(10, 20, 0)], "Select what to rotate"],
  ["align", [datum("shelf"), plateTop], "Select the moving face, edge or profile first."],
  ["align", [cubeLeft, cubeBottom], "The two references must be on different bodies or sketches."],
  ["align", [ballFace, plateTop], "Align a plane to a plane, an axis to an axis, or a centre to a centre or an axis."],
])("%s refuses a selection: %#", (kind, selection, reason) => {
  // toThrow looks for the text within the message, so the opening words are enough for a reason
  // that goes on.
  expect(() => start(kind, ...selection)).toThrow(reason);
});

describe("clicks", () => {
  // Each click has no effect for its own reason: it repeats what is set, would remove the last
  // item that is needed, or does not fit the tool.
  it.each([
    ["the axis that a revolve has", start("revolve", sketch("ring")), worldZ],
    ["the only curve of a path", start("sweep", sketch("across"), curve("path", "line0")), line("path", "line0")],
    ["the profile of a sweep", start("sweep", sketch("across")), sketch("across")],
    ["the only body to mirror", start("mirror", plate), plateTop],
    ["an arc, for a linear pattern", start("pattern", plate), pinRim],
    ["the body that is split", start("split", plate), plate],
    ["a face of a body that turns", inFirstStep(start("rotateAxis", plate)), plateTop],
    ["the last thing to turn", inFirstStep(start("rotateAxis", plate)), plate],
    ["the moving body as the target", start("align", cubeBottom, plateTop), cubeLeft],
    ["a sphere as the target of a plane", start("align", cubeBottom, plateTop), ballFace],
    ["a datum as what moves", inFirstStep(start("align", cubeBottom, plateTop)), datum("shelf")],
  ])("leave the very draft: %s", (_, tool, pick) => {
    const { draft } = tool;
    // Compares identity and not content, so an equal copy fails too.
    expect(tool.click(pick).draft).toBe(draft);
  });

  it("propose the operation of a new profile until one is chosen", () => {
    const tool = start("revolve", sketch("ring")).click(sketch("groove"));
    // The groove lies inside the plate, which suggests a cut there. The ring touches no body, so
    // going back to it drops the target.
    expect(tool.step).toMatchObject({ operation: "cut", targetBodyId: plate.bodyId });
    expect(tool.click(sketch("ring")).step).not.toHaveProperty("targetBodyId");
    // Once an operation is chosen by hand, a new profile no longer replaces it.
    expect(tool.click(sketch("ring")).choose("Operation", "Join").click(sketch("groove")).step).toMatchObject({
      operation: "join",
    });
  });

  it.each([
    ["revolve", [sketch("outer"), worldZ]],
    ["sweep", [sketch("across"), curve("through", "line0")]],
    ["loft", [sketch("across"), sketch("behind")]],
  ])("let a %s cut what is in its way, not what was made last", (kind, selection) => {
    // The plate is the first body of the model and the ball the last, so a target taken by age
    // would show up here. The shapes pass through the plate, yet the proposal stays a new body
    // until Cut is chosen.
    const tool = start(kind, ...selection);
    expect(tool.step).toMatchObject({ operation: "new" });
    expect(tool.choose("Operation", "Cut").step).toMatchObject({ operation: "cut", targetBodyId: plate.bodyId });
  });

  it("chain touching curves and edges into guides, and take them out again", () => {
    // The first and third edges meet at the corner [0, 20, 0] and become one guide, although the
    // second is clicked between them. That one runs along y = 30 at z = 4, touches neither and
    // stays a guide of its own.
    const edges = [edge(10, 20, 0), edge(10, 30, 4), edge(0, 20, 2)];
    const tool = start("loft", sketch("low"), sketch("high"), curve("rail", "line1")).click(
      line("rail", "line0"),
      ...edges,
    );
    // The curves keep the order of the clicks, line1 before line0.
    expect(tool.step).toMatchObject({
      guides: [{ curves: ["line1", "line0"] }, { edges: [{}, {}] }, { edges: [{}] }],
    });
    // Clicking all of them again removes the guides, and the field goes with the last one.
    expect(tool.click(...edges, line("rail", "line0"), line("rail", "line1")).step).not.toHaveProperty("guides");
  });

  it("keep a loft's options fit for its profiles", () => {
    const closed = start("loft", sketch("low"), sketch("high"))
      .choose("Loft connector", "On")
      .click(sketch("top"))
      .choose("Loft closed", "Periodic");
    // A connector has one point for each profile, so the third profile adds a third point.
    expect(closed.step).toMatchObject({ periodic: true, connectors: [[{}, {}, {}]] });
    const tool = closed.click(sketch("top")).choose("Loft start", "G1 tangent").type("Start magnitude", 9);
    // Taking the profile out again removes its point from the connector. The magnitude of 9 is
    // held at 3.
    expect(tool.step).toMatchObject({ start: { magnitude: 3 }, connectors: [[{}, {}]] });
    // One profile is too few for a loft, so there is no step to make.
    expect(tool.click(sketch("high")).step).toBeNull();
  });

  it("gather the elements of a split", () => {
    // The two lines of the path go into one element, so with the face there are 2 elements, while
    // the choice below counts 2 sketch curves. Clicking the cube adds a second body to split.
    const tool = start("split", plate).click(cubeLeft, line("path", "line0"), line("path", "line1"), cube);
    expect(draftMeta(tool.draft).prompt).toMatch(/^2 bodies\. Split with 2 elements\./);
    // Elements bring their own places, so no offset handle is left to drag.
    expect(tool.choose("Split with", "1 plane, 2 sketch curves").handles).toEqual([]);
    expect(tool.choose("Split with", "Plane").step).not.toHaveProperty("elements");
  });

  it("turn faces only a little, and let a body take their place", () => {
    // An angle of -120 is fine for a body but too far for a face. Adding the face brings it to
    // -15, with the direction kept.
    const tool = inFirstStep(start("rotateAxis", plate)).type("Rotation angle", -120).click(cubeLeft, sketch("dot"));
    expect(tool.step).toMatchObject({ angle: -15 });
    expect(draftMeta(tool.draft).prompt).toMatch(/^1 body, 1 face, 1 sketch\. Click/);
    // Clicking the cube replaces its face, so the prompt no longer counts one. The world axis then
    // moves the tool on to its second step, whose prompt begins with Drag.
    expect(draftMeta(tool.click(cube, worldZ).draft).prompt).toMatch(/^2 bodies, 1 sketch\. Drag/);
  });

  it("never move the target's body along", () => {
    // The plate is selected as well, but it carries the target face. Were it moved along, the
    // target would move with it, so just the pin is taken.
    const tool = start("align", cubeBottom, plateTop, body("pin"), plate);
    expect(tool.step).toMatchObject({ bodyIds: ["body:pin"] });
    // A new target on the pin takes the pin out in turn, and the field goes with the last body.
    expect(tool.click(face(50, 20, 10)).step).not.toHaveProperty("bodyIds");
  });
});

/**
 * Sends values through the snapping of the first slide handle. Without such a handle the result is
 * an empty list, which fails the comparisons below.
 */
const snapped = (tool: RunningTool, ...values: readonly number[]) =>
  tool.handles.flatMap((handle) =>
    handle.id === "slide0" && handle.kind === "linear" ? values.map((value) => handle.snapTo?.(value)) : [],
  );

describe("handles", () => {
  const helix = () => start("revolve", sketch("ring")).choose("Revolve path", "Helix");

  // Most values stop at the nearest limit, but a pitch of 0.05 is ignored and the 3 stays. A new
  // helix has 3 turns of pitch 3, so it is 9 high; typing 720 degrees keeps that height over 2
  // turns, which gives a pitch of 4.5.
  it.each([
    [start("revolve", sketch("ring")), "Revolve angle", -0.05, { angle: -0.1 }],
    [helix(), "Turns", 250, { helix: { pitch: 3, turns: 200 } }],
    [helix(), "Helix angle", 720, { helix: { pitch: 4.5, turns: 2 } }],
    [helix(), "Pitch", 0.05, { helix: { pitch: 3 } }],
    [start("sweep", sketch("across")), "Twist", 5000, { twist: 3600 }],
    [start("sweep", sketch("across")), "Path length", 0, { path: { end: near([0, 0.1, 0], 9) } }],
    [start("pattern", cube), "Pattern spacing", 0.05, { pattern: { spacing: 0.1 } }],
    [start("pattern", cube, pinRim), "Pattern angle", -90, { pattern: { angle: 90 } }],
  ])("hold a value within its limits: %#", (tool, label, value, fields) => {
    expect(tool.type(label, value).step).toMatchObject(fields);
  });

  it("keep the height of a helix as it was typed", () => {
    // 50 / 30 turns has no finite decimal form, so a height worked out again from a rounded count
    // could miss the 50.
    const tool = helix().type("Pitch", 30).type("Helix height", 50);
    expect(tool.handles).toContainEqual(expect.objectContaining({ label: "Helix height", value: 50 }));
  });

  it("store no neutral values", () => {
    const sweep = start("sweep", sketch("across"))
      .type("Twist", 30)
      .type("End scale", 2)
      .type("End scale", 1)
      .choose("Sweep orientation", "Parallel to profile")
      .choose("Sweep orientation", "Normal to path");
    // The strict comparison also fails on fields left behind as undefined, so a value set back to
    // neutral must leave no trace in the step.
    expect(sweep.step).toStrictEqual(start("sweep", sketch("across")).step);
    const align = start("align", cubeBottom, plateTop)
      .type("Turn", 9)
      .type("Slide 2", 1)
      .type("Turn", 0)
      .type("Slide 2", 0);
    expect(align.step).toStrictEqual(start("align", cubeBottom, plateTop).step);
  });

  it("snap a slide where corners line up, also after a turn", () => {
    const tool = start("align", plateTop, cubeBottom);
    // The faces start centred on each other, with half lengths of 10 and 3 along the slide.
    // Corners line up at 10 - 3 = 7 and 10 + 3 = 13 either way, and 4 is too far from both to
    // snap.
    expect(snapped(tool, 6.8, 4, -13.3)).toEqual([7, 4, -13]);
    // After a quarter turn the plate's half width of 5 counts, so corners meet at 2 and 8. Now 6.8
    // stays as typed.
    expect(snapped(tool.type("Turn", 90), 6.8, 2.2)).toEqual([6.8, 2]);
  });

  // Both orders are run because the loft direction, and with it the axis of the arc, may turn
  // over.
  it.each([
    ["low", "high"],
    ["high", "low"],
  ])("turn a connector the way of its arc, from %s to %s", (first, second) => {
    const tool = start("loft", sketch(first), sketch(second))
      .choose("Loft connector", "On")
      .type("Connector on profile 2", 90);
    const [arc] = tool.handles;
    // The point a quarter turn on from the arc's reference direction: axis × ref, scaled by the
    // radius and added to the centre. The stored connector point must be there, or the handle
    // would turn one way and the connector the other.
    const end = arc?.kind === "angle" ? vecAdd(arc.center, vecScale(vecCross(arc.axis, arc.ref), arc.radius)) : [];
    expect(tool.step).toMatchObject({ connectors: [[{}, near(end, 2)]] });
  });

  it("mirror half a part at its very side, also where that lies between micrometres", async () => {
    // The side at 30.1625 falls between two thousandths of a millimetre. A plane rounded to three
    // decimals would leave a gap or an overlap between the halves.
    const half = await showModel(blockStep("half", [0, 0, 0], [30.1625, 10, 5]));
    const made = await startTool(half, "mirror", { kind: "body", bodyId: "body:half" }).commit();
    expect(made.result.bodies.map(({ min }) => min[0])).toEqual([0, expect.closeTo(30.1625, 8)]);
  });

  it("stand on the plane that the guide shows", () => {
    const tool = start("mirror", plate);
    // The plane starts at the plate's side, x = 20, level with the middle of the body. The snap
    // zero is the same point moved to x = 0, so the typed number is the plane's X coordinate.
    expect(tool.handles).toMatchObject([{ prefix: "X =", base: near([20, 25, 2]), snap: { zero: near([0, 25, 2]) } }]);
    // The drawn plane is checked corner by corner, so handle and guide cannot drift apart
    // unnoticed.
    expect(
      draftGuides(tool.draft, model.result)
        .planes.flat()
        .map(([x]) => x),
    ).toEqual([20, 20, 20, 20]);
  });
});
