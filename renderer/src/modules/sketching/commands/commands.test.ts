/*
 * Checks the sketching commands against the real document store, from choosing a sketch or plane
 * to edits of a closed sketch and the handover to another tool. Most cases put a selection and an
 * evaluated body or plane into the store, run a command by its id, and then look at the session or
 * the stored features. The closed-sketch cases call the edit functions directly and also check the
 * message they answer with. Several commands start work without returning it, so order and waiting
 * matter in these tests.
 */
import { describe, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { combineHotkeyRevertProbes } from "#store/commands/hotkey-revert.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { commandForKey } from "#store/commands/shortcuts.ts";
import { documentStore } from "#store/document/document-store.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { drawPlate, model, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { editSketchCurves, renameSketchDimensionById, setSketchDimensionValue } from "./closed-sketch-edits.ts";
import { giveWay } from "./give-way.ts";

withSketching();

const outline = sketchStep("outline", rectangle([0, 0], 20, 10));
const face = (faceKey: string): SelectionItem => ({ kind: "face", bodyId: "box", faceKey });
const edge = (edgeKey: string): SelectionItem => ({ kind: "edge", bodyId: "box", edgeKey });
const curve = (featureId: string, entityId: string): SelectionItem => ({ kind: "sketchCurve", featureId, entityId });
const reason = (id: string) => findCommand(id)?.availability(model()).reason;

/**
 * Selection and evaluation are set together, because the face and edge keys of the selection are
 * looked up on the evaluated box of 30 by 20 by 10.
 */
function selectOnBox(...selection: SelectionItem[]): void {
  documentStore.setState({
    selection,
    evaluation: { ...EMPTY_EVALUATION, bodies: [boxBody("box", [0, 0, 0], [30, 20, 10])] },
  });
}

// Each row changes one condition of the same stored outline: its fields, or what is selected. A
// result with featureId "outline" means the stored sketch was reopened, while isNew means another
// one was begun.
it.each<[string, SelectionItem[], object, expected: object]>([
  ["goes on in the last sketch on the grid", [], {}, { featureId: "outline" }],
  ["leaves a suppressed sketch", [], { suppressed: true }, { isNew: true }],
  ["leaves a sketch above the grid", [], { plane: { kind: "plane", plane: "XY", offset: 5 } }, { isNew: true }],
  ["starts on the selected face", [face("+x")], {}, { isNew: true, plane: { face: { key: "+x" } } }],
  ["starts on the grid with an edge selected", [edge("+x|+z")], {}, { isNew: true, plane: { plane: "XY" } }],
])("a drawing tool %s", (_what, selection, fields, expected) => {
  model().loadDocument([{ ...outline, ...fields }]);
  selectOnBox(...selection);
  runCommandIfEnabled("sketch.circle");
  expect(session()).toMatchObject({ ...expected, tool: { kind: "circle" } });
});

it.each(["datum", "feature"] as const)("draws on a plane that is selected as a %s", (kind) => {
  // The frame and the center agree on a height of 40 above XY. The new sketch refers to the plane
  // by its feature id, whichever kind of selection led to it.
  const frame = principalPlaneFrame("XY", 40);
  const plane = { featureId: "lid", kind: "plane", frame, center: [0, 0, 40], size: 20 } as const;
  documentStore.setState({
    selection: [{ kind, featureId: "lid" }],
    evaluation: { ...EMPTY_EVALUATION, datums: [plane] },
  });
  runCommandIfEnabled("sketch.circle");
  expect(session()).toMatchObject({ isNew: true, plane: { kind: "construction", featureId: "lid" } });
});

it("gives the letters that draw to the model too, and the others only to a sketch", () => {
  expect(["L", "T", "Shift+H"].map((key) => commandForKey(key, "model")?.id)).toEqual([
    "sketch.line",
    undefined,
    undefined,
  ]);
  expect(commandForKey("Shift+R", "sketch")?.id).toBe("sketch.fillet");
});

it("opens the sketch of the selected curves with them selected", () => {
  // Both sketches hold the same geometry, so only the feature id tells their curves apart. Curves
  // from two sketches name no single sketch, and editing is refused.
  model().loadDocument([outline, { ...outline, id: "other" }]);
  model().setSelection([curve("outline", "a"), curve("other", "b")]);
  expect(reason("sketch.edit")).toBe("Select a sketch.");
  model().setSelection([curve("other", "b")]);
  runCommandIfEnabled("sketch.edit");
  expect(session()).toMatchObject({ featureId: "other", selection: ["b"] });
  // With the session open, the model command is refused, and the constraint command now judges the
  // session's own selection, where the one curve "b" is too few.
  expect([reason("sketch.new"), reason("sketch.constrain.parallel")]).toEqual([
    "Finish the current sketch first.",
    "Select two lines.",
  ]);
});

// Two of the four top edges are projected one by one, giving 2 projections. All four make up the
// whole face, which is projected as a single item, giving 1. The selection still holds one entity
// for each edge, so 2 and 4.
it.each([
  [["+x|+z", "+y|+z"], 2],
  [["+x|+z", "+y|+z", "-x|+z", "-y|+z"], 1],
])("offsets the edges %s on their face", async (keys, projections) => {
  // The first edge borders the faces +x and +z, the second -x and -z, so they have no face in
  // common.
  selectOnBox(edge("+x|+z"), edge("-x|-z"));
  expect(reason("sketch.offsetEdges")).toBe("The edges must all border one planar face (the sketch goes there).");
  selectOnBox(...keys.map(edge));
  runCommandIfEnabled("sketch.offsetEdges");
  // The command does not hand back its promise, so the test has to wait for the session and the
  // reactions to settle before it reads the result.
  await sketching().whenIdle();
  await everybodyReacted();
  expect(session()).toMatchObject({
    plane: { face: { key: "+z" } },
    sketch: { projections: { length: projections } },
    selection: { length: keys.length },
    tool: { kind: "offset" },
  });
});

/**
 * The probes must be made before the command runs, since they have to know the state that revert
 * goes back to.
 */
const revertedAfter = (id: string): boolean => {
  const probes = combineHotkeyRevertProbes();
  runCommandIfEnabled(id);
  return probes.revert();
};

it("takes back a letter that opened a sketch or chose a tool, but none that changed the sketch", async () => {
  selectOnBox(face("+z"));
  // Array elements are evaluated from left to right, so the session and the selection are read
  // after the revert. No session is left, and the face is selected again.
  expect([revertedAfter("sketch.line"), sketching().session, model().selection]).toEqual([true, null, [face("+z")]]);
  runCommandIfEnabled("sketch.new");
  await drawPlate();
  expect([revertedAfter("sketch.trim"), revertedAfter("sketch.construction")]).toEqual([true, true]);
  expect(session()).toMatchObject({ tool: { kind: "rectangle" }, construction: false });
  sketching().select(["l1"]);
  // Made after the selection, so the toggle is the only change that follows. It alters a line of
  // the sketch itself, and revert answers false.
  const probes = combineHotkeyRevertProbes();
  await sketching().toggleConstructionOfSelection();
  expect(probes.revert()).toBe(false);
});

/**
 * Draws the plate in a new session and stores it. The feature id is read before finish, while
 * there still is a session to read it from.
 */
async function storedPlate(): Promise<string> {
  sketching().begin();
  await drawPlate();
  const { featureId } = session();
  await sketching().finish();
  return featureId;
}

describe("a sketch that is not open", () => {
  it("takes numbers, formulas and names, and loses curves", async () => {
    const id = await storedPlate();
    // The comma is taken as a decimal sign, so the first dimension becomes 12.5. The second is
    // twice that, 25, and point p3 ends up at x 12.5 and y 25.
    expect(await setSketchDimensionValue(id, "m1", "12,5 mm")).toBeNull();
    expect(await setSketchDimensionValue(id, "m2", "d1 * 2")).toBeNull();
    expect(renameSketchDimensionById(id, "m1", "width")).toBeNull();
    expect(model().features).toMatchObject([
      {
        entities: expect.arrayContaining([{ id: "p3", kind: "point", x: 12.5, y: 25 }]),
        dimensions: [{ name: "width" }, { expression: "width * 2" }],
      },
    ]);
    // "gone" is ignored because "l3" still exists. In the next call "l3" has been deleted too, so
    // nothing is left to edit and the call is refused.
    expect(await editSketchCurves(id, ["l3", "gone"], "delete")).toBeNull();
    expect(await editSketchCurves(id, ["l3"], "construction")).toBe("Those curves are no longer in the sketch");
  });

  it("loses a region together with the steps on it, in one step of undo", async () => {
    // The extrusion uses both circles. After circle0 is deleted its place in the list is held by
    // "#", and circle1 keeps its position. A single undo must bring back the sketch and the
    // extrusion together.
    const profile = { kind: "sketch", featureId: "discs", regions: ["circle0", "circle1"] } as const;
    model().loadDocument([sketchStep("discs", circles([0, 0, 5], [20, 0, 5])), extrudeStep("e", "discs", { profile })]);
    const before = model().features;
    expect(await editSketchCurves("discs", ["circle0"], "delete")).toBeNull();
    expect(model().features[1]).toMatchObject({ profile: { regions: ["#", "circle1"] } });
    model().undo();
    expect(model().features).toEqual(before);
  });

  it("is left alone by what can't be solved, and by an answer that comes too late", async () => {
    const id = await storedPlate();
    const { features } = model();
    expect(await setSketchDimensionValue(id, "m1", "0")).toMatch(/The last valid sketch is kept\.$/);
    // The features are compared with those from before both attempts, so this covers the
    // unsolvable 0 as well as the blank text.
    expect([await setSketchDimensionValue(id, "m1", " "), model().features]).toEqual(["Enter a value", features]);
    // Not awaited on purpose: the rename happens while the solver's answer is pending and replaces
    // the stored feature, so the late answer is refused although no geometry differs.
    const late = setSketchDimensionValue(id, "m1", "50");
    model().renameFeature(id, "Plate");
    expect(await late).toBe("The sketch changed meanwhile; try again");
  });
});

// The tool is active before giveWay stores the sketch. Afterwards there must be one feature in the
// document and the same tool must be running, whether it is in a preview or still collecting
// picks.
it.each([
  { kind: "shell", phase: "preview", thickness: 2 },
  { kind: "pick", phase: "collectingReferences", commandId: "tools.mirror", step: 0, picks: [[]], problem: null },
] as const)("keeps what was drawn, and the $kind tool that takes over", async (activeTool) => {
  sketching().begin({ plane: "XY" });
  await drawPlate();
  documentStore.setState({ activeTool });
  await giveWay();
  expect(model().features).toHaveLength(1);
  expect(model().activeTool).toMatchObject(activeTool);
  model().cancel();
});
