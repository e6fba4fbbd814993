/*
 * Tests the section actions and the card's options against the real document store, without
 * rendering. Each test starts from one box of 10 on a side and drives the plane choice through the
 * same handlers that the card would call. The camera and the pose of the body come from sources
 * that a test can replace, and both are cleared afterwards.
 */
import { afterEach, beforeEach, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { sectionDistance } from "#foundation/viewing/section/section-plane.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { DEFAULT_VIEW_STATE, viewedSection } from "#store/document/view-state.ts";
import { near } from "#test/support/values/near.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";

import { sectionFacePickStore } from "./face-pick.ts";
import { turnSectionOn } from "./section-actions.ts";
import { sectionPanelOptions } from "./section-options.ts";

const state = () => documentStore.getState();
const top: SelectionItem = { kind: "face", bodyId: "lid", faceKey: "+z" };
/**
 * The source registered below reads this variable at each call, so a test poses the body by
 * assigning to it.
 */
let pose: ReadonlyMap<string, Float32Array> | null = null;
registerSceneTransformSource({ id: "test", order: 1, transforms: () => pose });

beforeEach(() => {
  const bodies = [boxBody("lid", [0, 0, 0], [10, 10, 10])];
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies }, viewState: DEFAULT_VIEW_STATE, selection: [] });
});
afterEach(() => {
  pose = null;
  setCameraPoseSource(null);
});

/**
 * Builds the options afresh from the current stores, as a render would, and then calls the handler
 * of the one with this id. An id that is absent or not a choice changes nothing, which the
 * expectations that follow would show.
 */
function choose(id: string, value: string): void {
  const view = state().viewState;
  const isPicking = sectionFacePickStore.getState().isOn;
  const option = sectionPanelOptions({ view, isPicking, isSketching: false }).find((each) => each.id === id);
  if (option?.kind === "choice") option.onChange(value);
}
const choosePlane = (value: string): void => choose("plane", value);

it.each<[string, yaw: number, pitch: number, seen: object]>([
  ["from above", 0, Math.PI / 2, { sectionAxis: "Z", sectionFlipped: false }],
  ["from the left", Math.PI, 0, { sectionAxis: "X", sectionFlipped: true }],
  ["from a corner", DEFAULT_CAMERA.yaw, DEFAULT_CAMERA.pitch, { sectionAxis: "Y", sectionFlipped: true }],
])("takes away what faces the viewer %s", (_, yaw, pitch, seen) => {
  // The first two rows must move away from this start. The corner row expects exactly Y and
  // flipped, so a slanted view has to leave the earlier choice alone. The offset is 5 in each row,
  // half way through the box.
  state().setSectionAxis("Y");
  state().setSectionFlipped(true);
  setCameraPoseSource(() => ({ ...DEFAULT_CAMERA, yaw, pitch }));
  turnSectionOn(state());
  expect(state().viewState).toMatchObject({ ...seen, sectionEnabled: true, sectionOffset: 5 });
});

it("cuts half way behind the selected face, and comes back there", () => {
  // The top face lies at z = 10 with its normal up, so an offset of −5 puts the cut at z = 5, the
  // middle of the box.
  state().setSelection([top]);
  choosePlane("face");
  const section = { sectionPlane: { normal: [0, 0, 1], label: "Face of lid" }, sectionOffset: -5 };
  expect(state().viewState).toMatchObject(section);
  // Switching off and on again must bring back both the plane and its offset.
  state().setSectionEnabled(false);
  turnSectionOn(state());
  expect(state().viewState).toMatchObject(section);
});

it("cuts a body where a pose has put it", () => {
  // A quarter turn about X, then 100 along X: what looked up looks to −Y.
  pose = new Map([["lid", Float32Array.of(1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 100, 0, 0, 1)]]);
  state().setSelection([top]);
  choosePlane("face");
  // The stored section is taken as it is viewed, with the pose applied, and is put together again
  // below for the distance.
  const { plane, ...section } = viewedSection(state().viewState);
  // The middle of the top face, (5, 5, 10), becomes (105, −10, 5), and its normal +Z becomes −Y.
  // Along that normal the origin is at 10; the offset of −5 brings the cut to 5.
  const down: Vec3 = [0, -1, 0];
  expect(plane).toMatchObject({ normal: near(down, 2), origin: [105, -10, 5] });
  expect(sectionDistance({ ...section, plane })).toBeCloseTo(5);
});

it("shows the model and waits for a face while none is selected, until an axis or the cut alone is chosen", () => {
  // Starts with the cut alone and nothing selected, so choosing a face must both bring the model
  // back and start the wait.
  state().setViewToggle("sectionOnly", true);
  choosePlane("face");
  expect([sectionFacePickStore.getState().isOn, state().viewState.sectionOnly]).toEqual([true, false]);
  choose("show", "2d");
  expect([sectionFacePickStore.getState().isOn, state().viewState.sectionOnly]).toEqual([false, true]);
  // Starts a second wait, so that the axis chosen next has one to end.
  choosePlane("face");
  choosePlane("X");
  expect([sectionFacePickStore.getState().isOn, state().viewState.sectionAxis]).toEqual([false, "X"]);
});
