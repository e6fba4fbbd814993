/*
 * Runs the hooks of `extrudeViewportTool` against the shared document store, with two boxes as the
 * evaluated model. Each case puts a tool into the store through `start`, calls a hook, and then
 * checks either the view that is derived from the store or the tool that the hook left there. The
 * numbers follow from the boxes: the plate's top lies at z 10 with its centre at [20, 10], and the
 * tower's top at z 25.
 */
import { beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { dragPointer } from "#test/support/view/drag-pointer.ts";

import { modelingSlice } from "../modeling-slice.ts";

import type { ExtrudeTool } from "./state.ts";
import { extrudeViewportTool } from "./view.ts";

const { getState, setState } = documentStore;
documentStore.installStoreSlice("modeling", modelingSlice);

const plate = boxBody("plate", [0, 0, 0], [40, 20, 10]);
/**
 * Its top is 15 above the plate's, which is the distance that a drag catches on below.
 */
const tower = boxBody("tower", [60, 0, 0], [70, 10, 25]);
const evaluation = { ...EMPTY_EVALUATION, bodies: [plate, tower] };
const top = faceRefAt(evaluation, "plate", "+z");

/**
 * Replaces the whole tool instead of merging into it: a second call within a test drops the fields
 * that the first one gave. `fields` are laid over a join of 5 mm on the plate's top.
 */
function start(fields: Partial<ExtrudeTool> = {}): void {
  if (!top) throw new Error("The plate has no top");
  const tool: ExtrudeTool = {
    kind: "extrude",
    phase: "preview",
    operation: "join",
    operationLocked: false,
    contact: { bodyId: top.bodyId, faceKey: top.key, sign: 1 },
    profile: { kind: "face", face: top },
    distance: 5,
  };
  setState({ activeTool: { ...tool, ...fields } });
}
/**
 * Reads the store on each call, so it shows the tool as the last change left it.
 */
const view = () => extrudeViewportTool.view({ state: getState(), preview: null });
/** Level with a height, from the side. */
const level = (z: number): Ray => ({ origin: [20, -100, z], direction: [0, 1, 0] });

beforeEach(() => {
  setState({ evaluation });
  start();
});

it("pushes the profile with its arrow, up to other faces", () => {
  expect(view()).toMatchObject({
    arrow: { origin: [20, 10, 10], normal: [0, 0, 1], distance: 5 },
    labels: [
      { key: "extrude", value: 5, at: [20, 10, 22], pointing: [0, 0, 1], takesTyping: true },
      { key: "extrudeTaper" },
    ],
  });
  // The ray passes 8 above the plate's top while the distance is 5, so the drag keeps an offset of
  // 3.
  const drag = extrudeViewportTool.beginDrag?.({ kind: "extrudeHandle" }, dragPointer(level(18)), getState());
  // It was grabbed 3 mm above its tip.
  drag?.move(dragPointer(level(20.345_678)));
  // 20.345678 - 10 - 3: with no face near, the value stays unrounded.
  expect(getState().activeTool).toMatchObject({ distance: expect.closeTo(7.345_678, 9) });
  drag?.move(dragPointer(level(27.9)));
  // 27.9 - 10 - 3 is 14.9, near enough to the tower's top to become 15.
  expect(getState().activeTool).toMatchObject({ distance: 15 });
  // A free drag leaves out the snapping, so the same ray now gives 14.9.
  drag?.move(dragPointer(level(27.9), { free: true }));
  expect(getState().activeTool).toMatchObject({ distance: expect.closeTo(14.9, 9) });
  // Back to where it began, and not to the face that moves.
  drag?.move(dragPointer(level(13.1)));
  expect(getState().activeTool).toMatchObject({ distance: 0 });
  drag?.revert?.();
  expect(getState().activeTool).toMatchObject({ distance: 5 });
});

it("shows a second side and a taper where the tool has them", () => {
  start({ sides: "two", distance: 50, distance2: 3, taper: 10 });
  const { axis = [], angles = [] } = view().handles ?? {};
  // The second side runs against the normal, and its handle is drawn longer than the 3 mm that it
  // stands for.
  expect(axis).toMatchObject([{ handle: "extrude2", dir: [-0, -0, -1], length: 8, value: 3 }]);
  expect(angles).toMatchObject([{ handle: "extrudeTaper", center: [40, 10, 10], radius: 20, lever: 50, value: 10 }]);
  // The angle stands beyond the lever's knob, which it would cover in a cut.
  start({ distance: -10 });
  expect(view().labels?.at(-1)).toMatchObject({ at: [40, 10, 4], pointing: [0, 0, -1] });
  // Without a distance to set there is neither a length label nor a handle.
  start({ extent: "throughAll" });
  expect(view()).toMatchObject({ handles: { axis: [], angles: [] }, labels: [] });
});

// Free drags are rounded, lengths to 0.1 here and tapers to whole degrees, while typed values stay
// exact. A second side stops at 0 and a taper at 80; a zero offset or a taper that is next to
// nothing is stored as undefined.
it.each<[string, value: number, isFree: boolean, changed: Partial<ExtrudeTool>]>([
  ["extrude2", 12.34, true, { distance2: 12.3 }],
  ["extrude2", 3.175, false, { distance2: 3.175 }],
  ["extrude2", -4, false, { distance2: 0 }],
  ["extrudeStart", 0, false, { startOffset: undefined }],
  ["extrudeTaper", 12.6, true, { taper: 13 }],
  ["extrudeTaper", 95, false, { taper: 80 }],
  ["extrudeTaper", -0.0004, false, { taper: undefined }],
])("sets %s to %s (from a free drag: %s)", (handle, value, isFree, changed) => {
  // Both fields start out set, so the rows that expect undefined show a value being taken away.
  start({ startOffset: 2, taper: 3 });
  expect(extrudeViewportTool.applyHandleValue?.(handle, value, isFree)).toBe(true);
  expect(getState().activeTool).toMatchObject(changed);
});

it("takes clicks only while it goes up to an object", () => {
  const item = { kind: "face", bodyId: "tower", faceKey: "+z" } as const;
  const click = () => extrudeViewportTool.click?.({ state: getState(), pick: item, item, isDouble: false });
  // The tool has no `extent` yet, which counts as a distance, and a face is no sketch profile
  // either: both click handlers decline.
  expect(click()).toBe(false);
  start({ extent: "toObject" });
  expect(click()).toBe(true);
  expect(getState().activeTool).toMatchObject({ extentTarget: { kind: "face", face: { key: "+z" } } });
});

const TOWER_TOP = { kind: "face", bodyId: "tower", faceKey: "+z" } as const;
const TOWER = { kind: "body", bodyId: "tower" } as const;

// The extrusion starts at z 10 plus `startOffset`, and the tower spans z 0 to 25. From 10 its top
// lies above, so -10 turns to 10 and the cut to a join; from 30 it lies below, so 1 turns to -1.
// From 11 the tower reaches both ways and the direction stays; from -1 all of it lies above.
it.each<[string, item: SelectionItem, now: Partial<ExtrudeTool>, then: Partial<ExtrudeTool>]>([
  ["up, out of a cut", TOWER_TOP, { distance: -10, operation: "cut" }, { distance: 10, operation: "join" }],
  ["on, as it went", TOWER_TOP, { distance: 30 }, { distance: 30, operation: "join" }],
  ["back, from a start beyond it", TOWER_TOP, { distance: 1, startOffset: 20 }, { distance: -1, operation: "cut" }],
  ["on, to a body on both sides", TOWER, { distance: -10, startOffset: 1 }, { distance: -10 }],
  ["up, to a body above", TOWER, { distance: -10, startOffset: -11 }, { distance: 10, operation: "join" }],
])("turns to where the clicked object lies: %s", (_, item, now, then) => {
  start({ extent: "toObject", ...now });
  extrudeViewportTool.click?.({ state: getState(), pick: null, item, isDouble: false });
  expect(getState().activeTool).toMatchObject({ extentTarget: { kind: item.kind }, ...then });
});
