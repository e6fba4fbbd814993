/*
 * Runs the viewport tools of blends, shells and booleans directly against the document store, with
 * no rendering. It covers where the arrow and its label stand, which sizes a drag snaps to, how a
 * handle value becomes a size, and what clicks add or remove. A plate and a pin form the
 * evaluation that the tools look at. A tool has to be started before a view or a click, since the
 * active tool decides which viewport tool answers.
 */
import { beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { buildSnapIndex } from "#view/snapping/snap-index.ts";

import { booleanViewportTool } from "../boolean/view.ts";
import { blendViewportTool } from "../edge-blend/view.ts";
import { modelingSlice } from "../modeling-slice.ts";
import { shellViewportTool } from "../shell/view.ts";

const { getState, setState } = documentStore;
documentStore.installStoreSlice("modeling", modelingSlice);

const plate = boxBody("plate", [0, 0, 0], [40, 20, 10]);
/** Its wall is the fillet of an earlier step. */
const rounded = ((pin: ResultBody) => ({
  ...pin,
  faces: pin.faces.map((face) => (face.key === "wall" ? { ...face, key: "f:round:0" } : face)),
}))(cylinderBody("pin"));
const evaluation = { ...EMPTY_EVALUATION, bodies: [plate, rounded] };

const fillet = {
  kind: "edgeBlend",
  phase: "preview",
  blend: "fillet",
  bodyId: "plate",
  edges: [edgeRefAt(evaluation, "plate", "+x|+z")],
  size: 2,
} as const;
const shell = {
  kind: "shell",
  phase: "preview",
  bodyId: "pin",
  faces: [faceRefAt(evaluation, "pin", "top")],
  thickness: 1,
} as const;
const start = (activeTool: RegisteredTool): void => setState({ activeTool });
/**
 * The blend tool is the fallback, so it also answers when the active tool is of some other kind or
 * there is none.
 */
const viewportTool = () =>
  [shellViewportTool, booleanViewportTool].find(({ kinds }) => kinds[0] === getState().activeTool?.kind) ??
  blendViewportTool;
const view = () => viewportTool().view({ state: getState(), preview: null });

// Restores both bodies, as one test below puts a different plate in their place.
beforeEach(() => setState({ evaluation }));

it("shows the size at an arrow, and snaps it to sizes that the body suggests", () => {
  // Sends the snap axis through the real index, so the texts show the targets that a drag would
  // get. Without a snap the result is undefined.
  const snaps = () => {
    const axis = view().handles?.axis[0]?.snap?.();
    return (
      axis && buildSnapIndex(getState().evaluation.bodies, axis).targets.map(({ value, label }) => `${value} ${label}`)
    );
  };
  start(fillet);
  // The base is the middle of the edge where x is 40 and z is 10. The direction lies halfway
  // between the two face normals, so both components are one over the square root of two.
  expect(view()).toMatchObject({
    handles: {
      axis: [
        {
          handle: "blend",
          base: [40, 10, 10],
          dir: [expect.closeTo(Math.SQRT1_2), 0, expect.closeTo(Math.SQRT1_2)],
          length: 10,
        },
      ],
    },
    labels: [{ label: "Fillet radius", prefix: "R", value: 2, takesTyping: true }],
  });
  // The two faces at this edge measure 10 and 40 across it, and each suggests its half and its
  // whole.
  expect(snaps()).toEqual(["5 Half the face", "10 Across the face", "20 Half the face", "40 Across the face"]);
  start({ ...fillet, sizeMode: "chord", continuity: "g2" });
  expect(view().labels).toMatchObject([{ label: "Fillet chord width", prefix: "C" }]);
  expect(snaps()).toBeUndefined();
  start(shell);
  // The zeros are negative because the matcher tells -0 from 0. With a thickness of 1 the arrow is
  // 9 long, one less than for the fillet of size 2.
  expect(view()).toMatchObject({ handles: { axis: [{ handle: "shell", dir: [-0, -0, -1], length: 9 }] } });
  // Otherwise the value would cover the head of this arrow, which points down.
  expect(view().labels).toMatchObject([{ pointing: [-0, -0, -1] }]);
  // The suggestion rests on the wall of the pin, whose face key marks it as a fillet.
  expect(snaps()).toEqual(["5 Fillet radius"]);
});

// The plate is 3.175 thick and starts at a height of 100, where subtracting the two heights leaves
// a rounding error. A loose search first finds the value near 1.5875, then the check demands it to
// eight decimals.
it("snaps a fillet to exactly half a plate of an eighth of an inch, as more would fail", () => {
  setState({ evaluation: { ...evaluation, bodies: [boxBody("plate", [0, 0, 100], [40, 20, 103.175])] } });
  start(fillet);
  const half = view()
    .handles?.axis[0]?.snap?.()
    .values?.find(({ value }) => Math.abs(value - 1.5875) < 0.01);
  expect(half?.value).toBeCloseTo(1.5875, 8);
});

// A free drag is rounded, so 2.34 becomes 2.3, while 2.345 stays as typed. A size of 0.02 is
// raised to the minimum of 0.1, and NaN leaves the old size of 2 although the handle still reports
// the value as taken.
it.each([
  [2.34, true, 2.3],
  [2.345, false, 2.345],
  [0.02, false, 0.1],
  [Number.NaN, false, 2],
])("sets a size of %s (from a free drag: %s)", (value, isFree, size) => {
  start(fillet);
  expect(blendViewportTool.applyHandleValue?.("blend", value, isFree)).toBe(true);
  expect(getState().activeTool).toMatchObject({ size });
});

const click = (pick: PickTarget): boolean | undefined =>
  viewportTool().click?.({ state: getState(), pick, item: null, isDouble: false });
/**
 * Reads a field by name without narrowing the tool to its kind; a tool that lacks the field gives
 * null.
 */
const keys = (field: string): unknown => {
  const { activeTool } = getState();
  return activeTool && field in activeTool ? Object.entries(activeTool).find(([name]) => name === field)?.[1] : null;
};

it("adds what is clicked, and keeps the last one", () => {
  start(fillet);
  // This edge is the only one picked, so clicking it again does not remove it.
  click({ kind: "edge", bodyId: "plate", edgeKey: "+x|+z" });
  expect(keys("edges")).toHaveLength(1);
  click({ kind: "edge", bodyId: "plate", edgeKey: "-x|+z" });
  // Neither an edge of another body nor a face joins the list.
  click({ kind: "edge", bodyId: "pin", edgeKey: "top|wall" });
  click({ kind: "face", bodyId: "plate", faceKey: "+z" });
  expect(keys("edges")).toMatchObject([{ key: "+x|+z" }, { key: "-x|+z" }]);
  // The same click as at the start now removes the edge, because a second one remains.
  click({ kind: "edge", bodyId: "plate", edgeKey: "+x|+z" });
  expect(keys("edges")).toMatchObject([{ key: "-x|+z" }]);
  start(shell);
  click({ kind: "face", bodyId: "pin", faceKey: "top" });
  click({ kind: "face", bodyId: "pin", faceKey: "bottom" });
  expect(keys("faces")).toMatchObject([{ key: "top" }, { key: "bottom" }]);
  // A click on the target does not make it a tool body, and the only tool body stays when it is
  // clicked.
  start({ kind: "boolean", phase: "preview", targetBodyId: "plate", toolBodyIds: ["pin"] });
  click({ kind: "face", bodyId: "plate", faceKey: "+z" });
  click({ kind: "face", bodyId: "pin", faceKey: "top" });
  expect(keys("toolBodyIds")).toEqual(["pin"]);
});
