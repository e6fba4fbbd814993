/*
 * Mounts the whole viewport in a browser and drives it through the stores and the pointer. The
 * outcome is read from the camera pose, the selection and hover, the canvas pixels and the
 * requests for frames. The stores outlive a single test, so beforeEach resets the state that the
 * tests start from before it renders. Checks that need a settled view first wait with rest, for
 * the camera, or asleep, for the drawing.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { StrictMode } from "react";
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";
import { userEvent } from "vitest/browser";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { DEFAULT_PREFERENCES } from "#foundation/viewing/preferences/preferences.ts";
import { projectThumbnail } from "#interface/project-file/thumbnail.ts";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { currentCameraPose } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { createStore } from "#store/observable.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import "../theme.css";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";
import { registerViewportTool } from "#view/extensions/viewport-tools.ts";

import { ModelViewport } from "./model-viewport.tsx";

const { getState, setState } = documentStore;
/**
 * Holds nothing and serves as a signal: setting it to a new object tells the subscribers that
 * bodies may have moved.
 */
const livePose = createStore(() => ({}));
registerSceneTransformSource({ id: "test", order: 1, transforms: () => null, subscribe: livePose.subscribe });
const show = (...bodies: readonly ResultBody[]): void => setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
const pose = (): CameraPose => {
  const current = currentCameraPose();
  if (!current) throw new Error("There is no 3D view.");
  return current;
};
/** Until nothing moves any more. */
async function rest(): Promise<void> {
  let last: CameraPose | null = null;
  await vi.waitFor(
    () => {
      const before = last;
      last = pose();
      // Compared by identity, so rest ends when two looks 60 ms apart find the same pose object.
      // The first look compares with null and fails, so there are at least two.
      expect(last).toBe(before);
    },
    { interval: 60 },
  );
}

beforeEach(() => {
  // Without animation the camera arrives at once, so a test can read the pose right after it
  // changes the state.
  preferencesStore.setState({ ...DEFAULT_PREFERENCES, animateCamera: false, renderQuality: "standard" });
  // A new generation stands for another document, and the first bodies of each document are
  // framed.
  setState(({ documentGeneration }) => ({
    documentGeneration: documentGeneration + 1,
    evaluation: EMPTY_EVALUATION,
    evaluationPending: false,
    selection: [],
  }));
  document.body.style.margin = "0";
  // Strict mode mounts everything twice, on the same canvas.
  const host = document.createElement("div");
  // This size puts the middle of the view at 200, 150, where the tests click.
  host.style.cssText = "position: relative; width: 400px; height: 300px";
  document.body.append(host);
  render(
    <StrictMode>
      <ModelViewport />
    </StrictMode>,
    { container: host },
  );
});
afterEach(() => {
  // Unmounts while the host is still in the page, so the view's own clean-up finds its elements.
  cleanup();
  document.body.replaceChildren();
});

const canvas = (): HTMLCanvasElement => {
  const element = document.querySelector("canvas");
  if (!element) throw new Error("The view has no canvas.");
  return element;
};

/** The colour in the middle of the picture, from 0 to 255. */
function middleColour(): readonly number[] {
  // A canvas gives the same context again when asked for the same kind, so this is the one that
  // the view draws with.
  const gl = canvas().getContext("webgl2");
  const pixel = new Uint8Array(4);
  // readPixels reads from whatever framebuffer is bound; null binds the canvas itself.
  gl?.bindFramebuffer(gl.FRAMEBUFFER, null);
  gl?.readPixels(canvas().width / 2, canvas().height / 2, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  return [...pixel.subarray(0, 3)];
}

it("frames the first bodies of each document, leaves the camera alone afterwards, and takes it back for an empty one", async () => {
  const start = pose();
  show(cylinderBody("a"));
  expect(pose().distance).toBeLessThan(start.distance / 5);
  const framed = pose();
  // The second body is far off, at 500 along x, so framing again would change the pose.
  show(cylinderBody("a"), cylinderBody("b", [500, 0, 0]));
  await rest();
  expect(pose()).toBe(framed);
  const features = [sketchStep("s", rectangle([0, 0], 5, 5))];
  // The old bodies are still in the evaluation here. The camera has to wait until the new
  // document's evaluation is no longer pending.
  setState({ documentGeneration: getState().documentGeneration + 1, evaluationPending: true, features });
  expect(pose()).toBe(framed);
  setState({ evaluationPending: false });
  // Both bodies are framed now, around 0 and 500 along x, so the target lies midway, at 250.
  expect(pose().target[0]).toBeCloseTo(250, 6);
  setState({ documentGeneration: getState().documentGeneration + 1, evaluation: EMPTY_EVALUATION, features: [] });
  // Compared by content, as the starting pose may come back as another object.
  expect(pose()).toEqual(start);
});

it("keeps the saved camera of a project that is opened", async () => {
  const saved: CameraPose = { target: [1, 2, 3], distance: 77, yaw: 1, pitch: 0.5, fov: 0 };
  setState({ documentGeneration: getState().documentGeneration + 1, evaluationPending: true });
  // Sent while the evaluation is pending, so the saved pose is there before the first bodies,
  // whose framing must not replace it.
  uiStore.getState().sendCamera({ kind: "pose", pose: saved });
  setState({ evaluationPending: false });
  show(cylinderBody("a"));
  await rest();
  expect(pose()).toMatchObject(saved);
});

it("selects what is clicked, and turns about it", async () => {
  show(cylinderBody("a"));
  await rest();
  // A channel above 60 in the middle is taken as the sign that the body has been drawn.
  await vi.waitFor(() => expect(Math.max(...middleColour())).toBeGreaterThan(60));
  await userEvent.click(canvas(), { position: { x: 200, y: 150 } });
  expect(getState().selection).toMatchObject([{ kind: "face", bodyId: "a" }]);
  // This corner lies beside the cylinder, and a click on nothing clears the selection.
  await userEvent.click(canvas(), { position: { x: 20, y: 280 } });
  expect(getState().selection).toEqual([]);

  const { yaw } = pose();
  // A press that moves 50 pixels turns the view. It starts on the cylinder, yet must not select
  // the face as a click would.
  await userEvent.dragAndDrop(canvas(), canvas(), {
    sourcePosition: { x: 200, y: 150 },
    targetPosition: { x: 250, y: 150 },
  });
  expect(pose().yaw).toBeLessThan(yaw);
  expect(getState().selection).toEqual([]);
});

it("forgets what was pointed at when the pointer goes on to the view cube", async () => {
  show(cylinderBody("a"));
  await rest();
  // The pointer is moved again on each try, until the face under it has reached the store.
  await vi.waitFor(async () => {
    await userEvent.hover(canvas(), { position: { x: 200, y: 150 } });
    expect(getState().hover).toMatchObject({ bodyId: "a" });
  });
  await userEvent.hover(screen.getByRole("button", { name: "Top view" }));
  await vi.waitFor(() => expect(getState().hover).toBeNull());
});

it("draws as sharply as the screen that the window is moved to", async () => {
  await rest();
  // Twice the pixels for the same 400 by 300 view make a canvas of 800 by 600.
  vi.stubGlobal("devicePixelRatio", 2);
  onTestFinished(() => void vi.unstubAllGlobals());
  // The stub sends no event, so the pointer gives the view a reason to draw again.
  await userEvent.hover(canvas(), { position: { x: 200, y: 150 } });
  await vi.waitFor(() => expect([canvas().width, canvas().height]).toEqual([800, 600]));
});

it("goes on drawing after the graphics card was lost", async () => {
  show(cylinderBody("a"));
  await vi.waitFor(() => expect(Math.max(...middleColour())).toBeGreaterThan(60));
  const loss = canvas().getContext("webgl2")?.getExtension("WEBGL_lose_context");
  loss?.loseContext();
  // The loss is reported by a later event, and a browser allows the restoring only after a
  // listener has prevented that event's default.
  await new Promise((resolve) => setTimeout(resolve, 50));
  loss?.restoreContext();
  await vi.waitFor(() => expect(Math.max(...middleColour())).toBeGreaterThan(60));
});

/** Resolves once the view has let five pictures of the screen go by without asking for one. */
async function asleep(): Promise<void> {
  // Taken before the spy is set, so the frames that this helper waits for don't count as the
  // view's.
  const nextFrame = requestAnimationFrame.bind(window);
  const asked = vi.spyOn(window, "requestAnimationFrame");
  onTestFinished(() => asked.mockRestore());
  const afterFrames = (count: number): Promise<void> =>
    new Promise((resolve) => void nextFrame(() => resolve(count > 1 ? afterFrames(count - 1) : undefined)));
  await vi.waitFor(
    async () => {
      // Each try counts afresh; one request within the five frames makes it fail and start over.
      asked.mockClear();
      await afterFrames(5);
      expect(asked).not.toHaveBeenCalled();
    },
    { timeout: 20_000 },
  );
  asked.mockRestore();
}

it("asks for no frames while nothing happens, and wakes for the pointer and the camera", async () => {
  preferencesStore.setState({ animateCamera: true });
  show(cylinderBody("a"));
  // Leaves no hover from an earlier test, so the one found below comes from this pointer move.
  getState().setHover(null);
  await asleep();
  await userEvent.hover(canvas(), { position: { x: 203, y: 152 } });
  await asleep();
  expect(getState().hover).toMatchObject({ bodyId: "a" });
  const job = { jobId: 1, channel: "document", revision: 1, startedAt: 0, progress: null } as const;
  const asked = vi.spyOn(window, "requestAnimationFrame");
  const query = { what: "the clearance query", cancel() {} };
  // None of these shows in the picture, so the view must sleep on.
  setState({ kernelActivity: job, kernelQuery: query, recentCommandIds: ["print.analysis"] });
  expect(asked).not.toHaveBeenCalled();
  asked.mockRestore();
  setState({ kernelActivity: null, kernelQuery: null });
  getState().requestCamera("top");
  // The camera is animated in this test, so the top view is reached only after several frames.
  await asleep();
  // Looking straight down is a quarter turn of pitch; the sign is left open.
  expect(Math.abs(pose().pitch)).toBeCloseTo(Math.PI / 2, 2);
});

it.each([false, true])(
  "asks for a frame when bodies move, unless Measure shows them at rest: %s",
  async (isMeasuring) => {
    getState().setMeasureEnabled(isMeasuring);
    await asleep();
    const asked = vi.spyOn(window, "requestAnimationFrame");
    livePose.setState({});
    // One change asks for one frame, however many bodies there are; while measuring it asks for
    // none.
    expect(asked).toHaveBeenCalledTimes(isMeasuring ? 0 : 1);
    asked.mockRestore();
    // The store is shared, so measuring would go on in the next test.
    getState().setMeasureEnabled(false);
  },
);

const middlePixels = async (gridVisible: boolean): Promise<Uint8Array> => {
  // The axes are hidden both times, so that only the grid can make a difference.
  setState(({ viewState }) => ({ viewState: { ...viewState, gridVisible, axesVisible: false } }));
  await asleep();
  const gl = canvas().getContext("webgl2");
  // Four bytes for each pixel of an 80 by 40 patch, 12,800 in all.
  const pixels = new Uint8Array(4 * 80 * 40);
  gl?.bindFramebuffer(gl.FRAMEBUFFER, null);
  gl?.readPixels(canvas().width / 2 - 40, canvas().height / 2 - 20, 80, 40, gl.RGBA, gl.UNSIGNED_BYTE, pixels);
  return pixels;
};
/**
 * Counts the bytes that differ, so one pixel can add up to four.
 */
const pixelsOfGrid = async (): Promise<number> => {
  // The entries are awaited from left to right, so the picture without the grid is finished before
  // the grid is turned on.
  const [without, withGrid] = [await middlePixels(false), await middlePixels(true)];
  return withGrid.filter((value, index) => value !== without[index]).length;
};

it("hides the grid beneath a thin plate", async () => {
  show(boxBody("plate", [-100, -100, 0], [100, 100, 0.2]));
  expect(await pixelsOfGrid()).toBe(0);
  // From -10 to -9.8 the plate lies below the grid, which has to show again. This also proves that
  // the count can find a grid at all.
  show(boxBody("plate", [-100, -100, -10], [100, 100, -9.8]));
  expect(await pixelsOfGrid()).toBeGreaterThan(100);
});

it("puts the model alone into the project's picture, not what a running tool would make of it", async () => {
  show(cylinderBody("a"));
  await asleep();
  const alone = await projectThumbnail(getState(), null);
  const made = cylinderBody("made", [5, 0, 0]);
  registerViewportTool({
    kinds: ["test.copy"],
    // The tool adds a body to those shown, so a picture taken with the tool's changes would differ
    // from the first.
    view: () => ({ bodies: (bodies) => ({ bodies: [...bodies, made], newIds: ["made"], ghosts: [] }) }),
  });
  setState({ selection: [{ kind: "body", bodyId: "a" }], activeTool: { kind: "test.copy", phase: "preview" } });
  const whileWorking = await projectThumbnail(getState(), null);
  // Ended before the checks, so a failing one doesn't leave the tool running for later tests.
  setState({ activeTool: null });
  expect(alone).toMatch(/^data:image/u);
  expect(whileWorking).toBe(alone);
});

it("says so when the browser has no WebGL", () => {
  // The view from beforeEach already has its context, so another one is mounted once getContext
  // answers null.
  cleanup();
  const contexts = vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(null);
  onTestFinished(() => contexts.mockRestore());
  render(<ModelViewport />);
  expect(screen.getByRole("alert")).toHaveTextContent("WebGL 2 is not available");
});
