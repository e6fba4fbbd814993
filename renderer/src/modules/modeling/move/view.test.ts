/*
 * Checks how drags, typed values and snapping change the move tool that is open in the document
 * store, and what the view and the scene make of it. The slice, the UI module and the tool are
 * registered once at the top; before each test the store gets the same two bodies and a fresh
 * tool. Input goes in through a drag session or a label's commit, and most results are read back
 * from the active tool. State is fetched anew for each step, so a second drag goes on from where
 * the first one ended.
 */
import { beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { hasOpenToolChange } from "#interface/project-file/open-tool-change.ts";
import { installUiModules } from "#interface/ui-modules/install-ui-modules.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerTool } from "#store/tools/tool-registry.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { dragPointer } from "#test/support/view/drag-pointer.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";
import { rotationTargets } from "#view/snapping/rotation-targets.ts";

import { modelingSlice } from "../modeling-slice.ts";
import { modelingUiModule } from "../modeling-ui-module.ts";

import type { MoveTool } from "./state.ts";
import { moveTool } from "./tool.ts";
import { moveViewportTool } from "./view.ts";

const { getState, setState } = documentStore;
documentStore.installStoreSlice("modeling", modelingSlice);
installUiModules([modelingUiModule]);
registerTool(moveTool);

/**
 * The gap from the box's right side at x 10 to the wall at x 30 is 20, and the wall's top at z 27
 * is 17 above the box's. The snapped offsets in the tests below come from these two numbers.
 */
const box = boxBody("box", [0, 0, 0], [10, 10, 10]);
const wall = boxBody("wall", [30, 0, 0], [32, 10, 27]);
const TOOL: MoveTool = {
  kind: "move",
  phase: "preview",
  bodyId: "box",
  pivot: [5, 5, 5],
  delta: { dx: 0, dy: 0, dz: 0 },
  rotation: { rx: 0, ry: 0, rz: 0 },
  copy: false,
};
/**
 * Replaces the whole tool, so a field that is left out goes back to its value in TOOL, not to the
 * one that an earlier call set.
 */
const start = (fields: Partial<MoveTool> = {}): void => setState({ activeTool: { ...TOOL, ...fields } });
const view = () => moveViewportTool.view({ state: getState(), preview: null });
/**
 * Looks straight along Y, so the x and z given here are those of the ray at any depth.
 */
const from = (x: number, z: number): Ray => ({ origin: [x, -100, z], direction: [0, 1, 0] });

/**
 * Does nothing, and reports nothing, when no label has the key, so a test has to check the result
 * in the store.
 */
const type = (key: string, value: number): void =>
  view()
    .labels?.find((label) => label.key === key)
    ?.commit(value);

function drag(target: PickTarget, ...places: readonly (readonly [x: number, z: number])[]): void {
  const [first = [5, 5] as const, ...others] = places;
  const session = moveViewportTool.beginDrag?.(target, dragPointer(from(...first)), getState());
  for (const place of others) session?.move(dragPointer(from(...place)));
  session?.end?.();
}

beforeEach(() => {
  setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [box, wall] } });
  // Offsets such as 4.123 have to show plain rounding and snapping to bodies, with no grid step
  // mixed in.
  getState().setSnapToGrid(false);
  start();
});

it("moves bodies along an arrow until one of their sides meets another body", () => {
  drag({ kind: "moveHandle", axis: 0 }, [5, 5], [9.123_456, 5]);
  expect(getState().activeTool).toMatchObject({ delta: { dx: 4.123, dy: 0, dz: 0 } });
  // Goes on from the 4.123 already there: 24.7 - 9 adds 15.7, and the sum of 19.823 is near enough
  // to 20 to snap.
  drag({ kind: "moveHandle", axis: 0 }, [9, 5], [24.7, 5]);
  // Its right side touches the wall.
  expect(getState().activeTool).toMatchObject({ delta: { dx: 20, dy: 0, dz: 0 } });
});

it.each<PickTarget>([
  { kind: "moveHandle", axis: 0 },
  { kind: "moveTile", plane: 1 },
])("puts bodies back where a drag of %j found them", (target) => {
  // Offsets other than zero tell a return to the start of the drag from a reset.
  start({ delta: { dx: 1, dy: 2, dz: 3 } });
  const session = moveViewportTool.beginDrag?.(target, dragPointer(from(5, 5)), getState());
  session?.move(dragPointer(from(9, 5)));
  expect(getState().activeTool).toMatchObject({ delta: { dx: expect.closeTo(5, 6) } });
  session?.revert?.();
  expect(getState().activeTool).toMatchObject({ delta: { dx: 1, dy: 2, dz: 3 } });
});

it("lines a copy up with the body that it was made from", () => {
  start({ copy: true });
  // The pointer rises by 9.8, which leaves the copy's bottom just short of the original's top at z
  // 10.
  drag({ kind: "moveHandle", axis: 2 }, [5, 5], [5, 14.8]);
  expect(getState().activeTool).toMatchObject({ delta: { dx: 0, dy: 0, dz: 10 } });
});

it("snaps both directions of a tile", () => {
  // 19.7 to the right snaps to 20 at the wall's side, and 17.2 upwards to 17, where both tops are
  // at z 27.
  drag({ kind: "moveTile", plane: 1 }, [5, 5], [24.7, 22.2]);
  expect(getState().activeTool).toMatchObject({ delta: { dx: 20, dy: 0, dz: 17 } });
});

it("shows bodies where they will be, and the outline of where they were", () => {
  const read = documentSceneReader();
  const scene = () => read(getState(), { hoveredHandle: null, hidesGizmo: false });
  expect(scene().ghostBodies).toEqual([]);
  start({ rotation: { rx: 0, ry: 0, rz: 90 }, delta: { dx: 7, dy: 0, dz: 0 } });
  const moved = scene();
  expect(moved.ghostBodies).toEqual([box]);
  // A quarter turn about [5, 5, 5] takes the corner at the origin to [10, 0, 0], and the offset of
  // 7 makes that 17. Entries 12 to 14 of the matrix hold this translation.
  const matrix = moved.bodyTransforms?.get("box");
  // About the pivot, then along X.
  expect(matrix && [...matrix].slice(12, 15)).toEqual([17, 0, 0]);
  setState({ hover: { kind: "body", bodyId: "wall" } });
  // Compares identity, not content: a change of hover must not produce a new matrix for a body
  // that has not moved.
  expect(scene().bodyTransforms?.get("box")).toBe(matrix);
  start({ copy: true, delta: { dx: 7, dy: 0, dz: 0 } });
  expect(scene().bodies.map(({ id }) => id)).toEqual(["box", "wall", "box::copy"]);
  expect(scene()).toMatchObject({ previewNewBodyIds: ["box::copy"], ghostBodies: [] });
});

it("takes offsets and angles as they are typed", () => {
  type("move:1", 3.175);
  type("ring:2", 33.333_333);
  expect(getState().activeTool).toMatchObject({ delta: { dy: 3.175 }, rotation: { rz: 33.333_333 } });
  // This also sets dy back to 0, so the 0 expected below shows that typing is ignored while the
  // tool is unlinking.
  start({ unlinking: true });
  type("move:1", 3.175);
  expect(getState().activeTool).toMatchObject({ delta: { dy: 0 } });
});

it("is asked about before the window closes as long as something has moved", () => {
  // The order counts: typing 0 after 3 takes the change back, so that the angle typed next has to
  // count by itself.
  const isAskedAbout = [3, 0].map((offset) => {
    type("move:1", offset);
    return hasOpenToolChange(getState());
  });
  type("ring:2", 15);
  expect([...isAskedAbout, hasOpenToolChange(getState())]).toEqual([true, false, true]);
});

it.each<[Partial<MoveTool>, label: string]>([
  [{}, "X offset"],
  [{ copy: true, delta: { dx: 0, dy: 0, dz: 12.3 } }, "Z offset"],
  [{ rotation: { rx: 0, ry: 30, rz: 0 } }, "Rotate Y"],
])("takes digits typed over the view: %j", (fields, label) => {
  start(fields);
  const { typedValue, labels = [] } = view();
  expect(typedValue).toEqual({ negative: true });
  // An array must match in length too, so exactly one label may take the typing.
  expect(labels.filter(({ takesTyping }) => takesTyping)).toMatchObject([{ label }]);
});

it("offers a region of a sketch only what stays in its plane", () => {
  const frame = principalPlaneFrame("XY", 0);
  start({ bodyId: "", sketch: { featureId: "s", regionKey: "r", frame }, axes: [frame.u, frame.v, frame.normal] });
  const { gizmo, labels = [], handles } = view();
  expect(gizmo).toMatchObject({ hiddenAxes: [2], tiles: [2] });
  expect(labels.map(({ label }) => label)).toEqual(["X offset", "Y offset"]);
  expect(handles?.angles).toEqual([]);
});

it("turns until faces are parallel", () => {
  const leaning: MoveTool["axes"] = [
    [1, 0, 0],
    [0, Math.SQRT1_2, Math.SQRT1_2],
    [0, -Math.SQRT1_2, Math.SQRT1_2],
  ];
  // Neither the 45° lean of the axes nor the 30° already turned shifts the targets, which stay at
  // quarter turns.
  start({ rotation: { rx: 30, ry: 0, rz: 0 }, axes: leaning });
  const rotation = view().handles?.angles[0]?.snap?.();
  const angles = rotation ? rotationTargets(rotation).map(({ value }) => Math.round(value)) : [];
  expect(angles).toEqual([-90, 0, 90, 180]);
});

it("puts the pivot on what is under the pointer, as it is shown", () => {
  start({ delta: { dx: 0, dy: 0, dz: 20 } });
  const pivot = { kind: "toolHandle", handle: "pivot" } as const;
  const session = moveViewportTool.beginDrag?.(pivot, dragPointer(from(0, 0)), getState());
  const face = { kind: "face", bodyId: "box", faceKey: "-y" } as const;
  const edge = { kind: "edge", bodyId: "box", edgeKey: "-y|+z" } as const;
  // The box is shown 20 higher, so z 26 is z 6 on the body itself. The pivot is kept without that
  // offset and lands on the middle of the face, with the third axis pointing out of it.
  session?.move(dragPointer(from(3, 26), { pickAt: () => face }));
  expect(getState().activeTool).toMatchObject({
    pivot: [5, 0, 5],
    axes: [
      [1, 0, 0],
      [0, 0, 1],
      [0, -1, 0],
    ],
  });
  // An edge is easily missed by a few pixels.
  session?.move(dragPointer(from(9.9, 29.6), { pickAt: ([, y]) => (y < 200 ? edge : face) }));
  expect(getState().activeTool).toMatchObject({ pivot: [10, 0, 10] });
  session?.revert?.();
  expect(getState().activeTool).toMatchObject({ pivot: TOOL.pivot, axes: undefined });
});
