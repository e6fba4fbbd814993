/*
 * Drives the rendered overlay with pointer and key events and reads the outcome from the live pose
 * store and the layer's text. With the host below, client coordinates equal model X and Y, so a
 * pointer position can be read as a point on the ring. The stores outlive a single test, which is
 * why the first two tests put back the pose or the tool that they set.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { jointToolStore } from "#modules/assembly/index.ts";
import { commitAssembly } from "#store/assembly/commit-assembly.ts";
import { getPose, resetPose, setPose } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { acquireLease } from "#store/edit-lease.ts";
import { itemsStore } from "#store/items-store.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { motionCheckStore } from "../motion-check-store.ts";
import { setMotionPlaying } from "../player.ts";

import { JointHandlesOverlay } from "./joint-handles-overlay.tsx";

// Vitest hoists this above the imports, so the overlay gets the automatic mock too and
// `setMotionPlaying` merely records its calls.
vi.mock("../player.ts");
afterEach(() => {
  cleanup();
  // The Escape test presses a handle as well; its recorded call would otherwise show up in the
  // exact list that the last test compares.
  vi.clearAllMocks();
});

/** From above, a pixel to a millimetre. */
const host: Parameters<typeof JointHandlesOverlay>[0]["host"] = {
  project: ([x, y]) => [x, y],
  rayAt: ([x, y]) => ({ origin: [x, y, 100], direction: [0, 0, -1] }),
  redraw() {},
  endHover() {},
};

const at = (clientX: number, clientY: number, button = 0) => ({
  clientX,
  clientY,
  button,
  pointerId: 1,
  pointerType: "mouse",
});

/** The ring of an arm that gears turn. */
function showRing() {
  registerDocumentModel();
  // The box centre is 20 mm from the axis, which gives a ring of 0.85 × 20 = 17 mm. Hence the
  // presses at (17, 0), on the knob.
  const bodies = [boxBody("a", [0, -2, 0], [40, 2, 2])];
  documentStore.setState(({ evaluation }) => ({ evaluation: { ...evaluation, bodies } }));
  itemsStore.setState({ parent: { "body:a": "a" } });
  // The arm turns by −0.5 of the coupling, so an arm at 90° is stored as gears at −180.
  const couplings = [{ id: "gears", name: "Gears", gears: { arm: -0.5 }, limits: [-720, 720] }] as const;
  commitAssembly(assemblyOf([jointOf("arm", "base", "a")], { couplings }));
  motionCheckStore.setState({ barOpen: true });
  const pressView = vi.fn<() => void>();
  render(
    <div onPointerDown={pressView}>
      <JointHandlesOverlay host={host} />
    </div>,
  );
  const layer = screen.getByRole("img", { name: "Joint handles" });
  return { pressView, layer, ring: layer.querySelector("[data-joint-handle=arm]") ?? layer };
}

it("puts the joint back on Escape, wherever the pointer goes on to", () => {
  const { layer, ring } = showRing();
  const former = { values: { gears: 30 }, source: "pose" } as const;
  act(() => setPose(former.values, former.source));
  fireEvent.pointerDown(ring, at(17, 0));
  fireEvent.pointerMove(layer, at(0.3, 17));
  expect(getPose().source).toBe("user");
  fireEvent.keyDown(layer, { key: "Escape" });
  // The drag has ended by now, so this move must leave the pose alone.
  fireEvent.pointerMove(layer, at(-17, 0));
  fireEvent.pointerUp(layer, at(-17, 0));
  expect(getPose()).toEqual(former);
  act(resetPose);
});

it("leaves the view to the Joint tool, whose picks it would cover", () => {
  const { layer } = showRing();
  const nothing = {
    moving: null,
    fixed: null,
    kind: null,
    limits: null,
    limitsOff: false,
    reverse: false,
    error: null,
  };
  act(() => jointToolStore.setState({ jointTool: nothing }));
  expect(layer.isConnected).toBe(false);
  act(() => jointToolStore.setState({ jointTool: null }));
  expect(screen.getByRole("img", { name: "Joint handles" })).toBeTruthy();
});

it("takes a drag from the view and from the player, turns the coupling, and outlasts what hides the handles", () => {
  const { pressView, layer, ring } = showRing();
  // The right button goes through to the surrounding view; the left one is stopped at the handle
  // and halts the player. Hence one view press and one player call.
  fireEvent.pointerDown(ring, at(17, 0, 2));
  fireEvent.pointerDown(ring, at(17, 0));
  expect([pressView.mock.calls.length, vi.mocked(setMotionPlaying).mock.calls]).toEqual([1, [[false]]]);
  // A lease hides the handles, but a drag under way keeps the layer mounted until its release.
  act(() => void acquireLease({ holder: "external", label: "Agent" }));
  // The angle of (0.3, 17) is about 89°, which snaps to 90°.
  fireEvent.pointerMove(layer, at(0.3, 17));
  expect([getPose().values, layer.textContent]).toEqual([{ gears: -180 }, "arm 90°"]);
  fireEvent.pointerUp(layer, at(0.3, 17));
  expect(layer.isConnected).toBe(false);
});
