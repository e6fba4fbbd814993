/*
 * Drives the overlay as a user would, with pointer events and keys, and reads the outcome from the
 * session. Every test starts with a solved plate of 40 by 20 whose corner is at the origin, seen
 * from above at a fixed distance, with the select tool. Solving is asynchronous, so the tests wait
 * for the session to be idle before they look, or hold the solver back to type ahead of it. New
 * sizes follow the plate's two, which is why many checks skip the first two values.
 */
import { act, cleanup, fireEvent, render, renderHook, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { DEFAULT_CAMERA, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { applyStandardView } from "#foundation/viewing/camera/standard-views.ts";
import { watchFocusOrigin } from "#interface/kit/key-for-control.ts";
import { installEscapeRouting } from "#interface/kit/layers/escape-chain.ts";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { setCameraCommandSink } from "#store/camera-channel.ts";
import { setNotifier } from "#store/notices.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";
import { draw, drawPlate, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { sketchSolver } from "#test/support/sketch/sketch-solver.ts";
import { click } from "#test/support/sketch/tool-events.ts";

import { setBundledFontLoader } from "../fonts/load-font.ts";
import { SketchCardStack } from "../panels/sketch-card.tsx";
import { sketchSessionStore } from "../session/store.ts";

import { layOutAnnotations } from "./annotations.ts";
import { createOverlayMarks } from "./overlay-marks.ts";
import { planeView } from "./plane-view.ts";
import { SketchOverlay } from "./sketch-overlay.tsx";
import type { SketchSurface } from "./sketch-surface.ts";
import { useSketchCamera } from "./use-sketch-camera.ts";

// The spy keeps the real functions and records their calls, which the test of the label layout
// counts.
vi.mock("./annotations.ts", { spy: true });
withSketching();
const FONT_FILE = createRequire(import.meta.url).resolve("@fontsource/inter/files/inter-latin-400-normal.woff");

/**
 * Without perspective, half the height of 300 pixels shows distance * tan(22.5°). From 150 mm a
 * pixel is thus about 0.207 mm everywhere on the plane.
 */
const viewFrom = (distance: number) =>
  planeView(applyStandardView("top", { ...DEFAULT_CAMERA, fov: 0, distance }), 900, 600, session().frame);
let surface: SketchSurface;
let showFrom: (distance: number) => void;

beforeEach(async () => {
  preferencesStore.getState().resetPreferences();
  uiStore.getState().setHomeOpen(false);
  onTestFinished(installEscapeRouting(window));
  sketching().begin({ plane: "XY" });
  await drawPlate();
  sketching().setTool("select");
  const view = viewFrom(150);
  // Client coordinates pass through unchanged, so what a test gives as clientX is already a pixel
  // of the view. The other members do nothing.
  const host = {
    toView: (place: Vec2) => place,
    pickAt: () => null,
    adoptTouches() {},
    openContextMenu() {},
    endHover() {},
  };
  // This view stays at 150 mm; showFrom changes just the one that is rendered.
  surface = { host, view: () => view, marks: createOverlayMarks() };
  const { rerender } = render(<SketchOverlay view={view} surface={surface} />);
  showFrom = (distance) => rerender(<SketchOverlay view={viewFrom(distance)} surface={surface} />);
});
afterEach(cleanup);

const idle = () => act(() => sketching().whenIdle());
const sizes = () => session().sketch.dimensions.map(({ value }) => value);
const label = (name: string) => screen.getByRole("button", { name: new RegExp(`^Dimension ${name}`, "u") });
const glyphs = () => [...document.querySelectorAll("[data-constraint]")].map((glyph) => glyph.textContent).join("");

/**
 * Takes a position on the plane in mm and presses and releases at its pixel, without a move in
 * between.
 */
function pressAt(position: Vec2): void {
  const overlay = document.querySelector("[data-sketch-overlay]") ?? document.body;
  const [clientX = 0, clientY = 0] = surface.view().toScreen(position) ?? [];
  fireEvent.pointerDown(overlay, { clientX, clientY });
  fireEvent.pointerUp(overlay, { clientX, clientY });
}

/** Nothing is solved until the answered function is called. */
function holdSolver(): () => void {
  const hold = new EventTarget();
  const isFree = new Promise((resolve) => hold.addEventListener("free", resolve));
  // Requests wait on one shared promise. Once that is resolved, later requests go straight through
  // to the real solver.
  setSketchSolverFactory(() => ({ solve: (request) => isFree.then(() => sketchSolver.solve(request)) }));
  return () => void hold.dispatchEvent(new Event("free"));
}

/**
 * The double click opens the field of the width, and the wait lets a solve that the keys start
 * come to its end.
 */
async function retype(keys: string): Promise<void> {
  fireEvent.doubleClick(label("d1"));
  await userEvent.keyboard(keys);
  await idle();
}

// Enter without a change and Escape after a digit both leave the history at the one step of the
// plate. The 2 then counts as inches, and is stored as 50.8 mm.
it("takes a dimension in the user's unit, and nothing after Escape or without a change", async () => {
  act(() => preferencesStore.getState().setPreference("units", "in"));
  await retype("{Enter}");
  await retype("3{Escape}");
  expect([sizes(), session().past.length]).toEqual([[40, 20], 1]);
  await retype("2{Enter}");
  expect([sizes(), label("d1").textContent]).toEqual([[50.8, 20], "2 in"]);
});

// The history has the plate, the exact value and the first 40. Neither the unchanged Enter nor the
// second 40 adds a step.
it("takes a typed value exactly, also where the label already shows it rounded", async () => {
  await act(() => sketching().setDimension(session().sketch.dimensions[0]?.id ?? "", "39.9997"));
  await retype("{Enter}");
  expect(sizes()).toEqual([39.9997, 20]);
  await retype("40{Enter}");
  await retype("40{Enter}");
  expect([sizes(), session().past.length]).toEqual([[40, 20], 3]);
});

it("stores a dragged label once, where it was dropped", async () => {
  const width = label("d1");
  fireEvent.pointerDown(width, { clientX: 500, clientY: 300, shiftKey: true });
  for (const clientY of [302, 330, 358]) fireEvent.pointerMove(width, { clientX: 500, clientY });
  // The release carries no position, so the last move counts, and the three moves make one step of
  // history.
  fireEvent.pointerUp(width);
  await idle();
  // It stood 22 pixels below the plate.
  const offset = expect.closeTo((-80 * 150 * Math.tan(Math.PI / 8)) / 300, 2);
  expect(session()).toMatchObject({ selection: [], past: { length: 2 }, sketch: { dimensions: [{ offset }, {}] } });
});

// The same movement as with Shift up to the second place, but here it ends as a plain click on the
// label.
it("selects a label that is dragged without Shift, and leaves it where it is", async () => {
  const { sketch } = session();
  const width = label("d1");
  fireEvent.pointerDown(width, { clientX: 500, clientY: 300 });
  fireEvent.pointerMove(width, { clientX: 500, clientY: 330 });
  fireEvent.pointerUp(width);
  await idle();
  expect(session()).toMatchObject({ sketch, selection: [sketch.dimensions[0]?.id] });
});

it("puts a dragged label back on Escape, and stays open", async () => {
  const { sketch } = session();
  const width = label("d1");
  fireEvent.pointerDown(width, { clientX: 500, clientY: 300, shiftKey: true });
  fireEvent.pointerMove(width, { clientX: 500, clientY: 330 });
  await userEvent.keyboard("{Escape}");
  // The pointer is still down after Escape, so this move and the release check that the dropped
  // drag doesn't come back to life.
  fireEvent.pointerMove(width, { clientX: 500, clientY: 360 });
  fireEvent.pointerUp(width);
  await idle();
  expect([session().sketch, surface.marks.getState().movedLabel]).toEqual([sketch, null]);
});

// Escape takes back the 9 without leaving the tool, so 12 becomes the width. The next digits go to
// the height, where a comma serves as the decimal sign.
it("gives digits to the size that is not typed yet", async () => {
  await act(() => draw("rectangle", click([-50, -40])));
  act(() => surface.marks.setState({ pointer: [-30, -20] }));
  await userEvent.keyboard("9{Escape}12{Enter}");
  await idle();
  await userEvent.keyboard("7,5{Enter}");
  await idle();
  expect(sizes().slice(2)).toEqual([12, 7.5]);
});

it("gives sizes that are typed ahead of the solver to the shape that they are meant for", async () => {
  const letSolve = holdSolver();
  act(() => sketching().setTool("rectangle"));
  pressAt([-50, -40]);
  await userEvent.keyboard("12{Tab}7{Enter}");
  pressAt([-50, 10]);
  await userEvent.keyboard("98{Backspace}{Tab}5{Enter}");
  act(() => sketching().setTool("circle"));
  pressAt([-30, 10]);
  await userEvent.keyboard("4");
  letSolve();
  await idle();
  await userEvent.keyboard(".5{Enter}");
  await idle();
  expect(sizes().slice(2)).toEqual([12, 7, 9, 5, 4.5]);
});

// In the first two cases the digits from before the answer stay in the field, and the 0 is added
// to them: 12 becomes 120. In the second they equal the length that the line already has, and must
// still not be dropped. In the last, 12 loses its 2 and gains 20 before the solver answers.
it.each([
  ["12", "0{Enter}", 120],
  ["40", "0{Enter}", 400],
  ["12{Backspace}20{Enter}", "", 120],
])("gives a new dimension what is typed before and after the solver answers: %s, %s", async (before, after, size) => {
  await act(async () => {
    // Without its first dimension the plate keeps just the 20, and the bottom line is free to get
    // a new length.
    sketching().select([session().sketch.dimensions[0]?.id ?? ""]);
    await sketching().deleteSelection();
  });
  const letSolve = holdSolver();
  act(() => sketching().setTool("dimension"));
  // The first press takes the bottom line, the second places the label 8 mm below it.
  pressAt([13, 0]);
  pressAt([13, -8]);
  await userEvent.keyboard(before);
  letSolve();
  await idle();
  if (after !== "") await userEvent.keyboard(after);
  await idle();
  expect([sizes(), session().editDimensionId]).toEqual([[20, size], null]);
});

// The label is never placed by a click here; Enter in the field is enough to complete the
// dimension.
it("gives the length that is typed to a line that was clicked, without a click for its label", async () => {
  await act(async () => {
    sketching().select([session().sketch.dimensions[0]?.id ?? ""]);
    await sketching().deleteSelection();
    sketching().setTool("dimension");
  });
  pressAt([13, 0]);
  await idle();
  await userEvent.keyboard("12{Enter}");
  await idle();
  expect(sizes()).toEqual([20, 12]);
});

// The first Enter goes with the digits, which have no shape to size yet, and must not close the
// sketch. The second comes alone, and does close it.
it.each(["dimension", "rectangle"] as const)(
  "stays open when a value is typed before the first click of %s",
  async (tool) => {
    act(() => sketching().setTool(tool));
    await userEvent.keyboard("12{Enter}");
    await idle();
    expect([session().tool.kind, sizes()]).toEqual([tool, [40, 20]]);
    await userEvent.keyboard("{Enter}");
    await idle();
    expect(sketching().session).toBeNull();
  },
);

it("replaces a new dimension's value also after the click that places its label has met the field", async () => {
  await act(async () => {
    sketching().select([session().sketch.dimensions[0]?.id ?? ""]);
    await sketching().deleteSelection();
    await draw("dimension", click([0, 0], { pointId: "p1" }), click([40, 0], { pointId: "p2" }));
  });
  const field = screen.getByRole("combobox", { name: /^Dimension/u });
  // The first click into the field keeps the whole value to be replaced, so 30 takes its place.
  // After the second click the 5 goes to the end, which gives 305.
  await userEvent.click(field);
  await userEvent.keyboard("30");
  // A later click is for the caret.
  await userEvent.click(field);
  await userEvent.keyboard("5{Enter}");
  await idle();
  expect(sizes()).toEqual([20, 305]);
});

// The typed 12 sets the corner's x to -50 + 12 = -38, while the click gives y = -25. The height
// was not typed, so it gets no dimension.
it("places a rectangle at the click after its width alone was typed", async () => {
  await act(() => draw("rectangle", click([-50, -40])));
  act(() => surface.marks.setState({ pointer: [-30, -20] }));
  await userEvent.keyboard("12");
  const overlay = document.querySelector("[data-sketch-overlay]") ?? document.body;
  const [clientX = 0, clientY = 0] = surface.view().toScreen([-30, -25]) ?? [];
  fireEvent.pointerDown(overlay, { clientX, clientY });
  fireEvent.pointerUp(overlay, { clientX, clientY });
  await idle();
  expect(sizes().slice(2)).toEqual([12]);
  expect(session().sketch.entities).toContainEqual(expect.objectContaining({ kind: "point", x: -38, y: -25 }));
});

// The divider starts at x = 10 on the bottom line and is drawn to the right, so its other side is
// at 12 and not at 8. Making the plate 30 high solves it again, and the corner has to go up with
// the top edge without changing sides.
it("holds a divider of a typed width on the side to which it was drawn", async () => {
  await act(() => draw("rectangle", click([10, 0], { curveId: "l1" })));
  act(() => surface.marks.setState({ pointer: [15, 15] }));
  await userEvent.keyboard("2");
  const overlay = document.querySelector("[data-sketch-overlay]") ?? document.body;
  const [clientX = 0, clientY = 0] = surface.view().toScreen([15, 20]) ?? [];
  fireEvent.pointerDown(overlay, { clientX, clientY });
  fireEvent.pointerUp(overlay, { clientX, clientY });
  await idle();
  fireEvent.doubleClick(label("d2"));
  await userEvent.keyboard("30{Enter}");
  await idle();
  expect(session().sketch.entities).toContainEqual(expect.objectContaining({ kind: "point", x: 12, y: 30 }));
});

// The pointer has no position here, yet the distance must find the outline. The four lines of the
// plate and their four offsets make 8.
it("takes the distance of an offset that was chosen by its button, before the pointer is back", async () => {
  act(() => {
    sketching().select(["l1"]);
    sketching().setTool("offset");
  });
  await userEvent.keyboard("3{Enter}");
  await idle();
  expect(session().sketch.entities.filter(({ kind }) => kind === "line")).toHaveLength(8);
});

// At 0.4 mm from the bottom line the pointer is about 2 pixels away. The sign of that small
// distance must still choose the side, seen in the two bottom corners of the offset at -3 or 3.
it.each([
  ["outwards", -0.4, -3],
  ["inwards", 0.4, 3],
])("offsets %s where the pointer is so near to the outline that it catches it", async (_way, v, expected) => {
  act(() => {
    sketching().select(["l1"]);
    sketching().setTool("offset");
    surface.marks.setState({ pointer: [15, v] });
  });
  await userEvent.keyboard("3{Enter}");
  await idle();
  const heights = session().sketch.entities.flatMap((entity) => (entity.kind === "point" ? [entity.y] : []));
  expect(heights.filter((y) => Math.abs(y - expected) < 1e-6)).toHaveLength(2);
});

// The handle is pressed and released in place. The d that follows must still reach the text.
it("goes on with the text that its handle has moved", async () => {
  render(<SketchCardStack />);
  act(() => sketching().setTool("text"));
  await act(() => sketching().dispatch(click([60, 10])));
  await userEvent.keyboard("Li");
  const handle = document.querySelector("[data-text-gizmo-move]") ?? document.body;
  const at = { clientX: 600, clientY: 300 };
  fireEvent.pointerDown(handle, at);
  // Else the page takes the focus away.
  expect(fireEvent.mouseDown(handle, at)).toBe(false);
  fireEvent.pointerUp(handle, at);
  await userEvent.keyboard("d");
  expect(session().tool).toMatchObject({ text: "Lid" });
});

// Clicking the option would normally take the focus along, so the d shows that typing comes back
// to the text by itself.
it("goes on with the text after a click on one of its options", async () => {
  render(<SketchCardStack />);
  act(() => sketching().setTool("text"));
  await act(() => sketching().dispatch(click([60, 10])));
  await userEvent.keyboard("Li");
  await userEvent.click(screen.getByRole("radio", { name: /^Align centre/ }));
  await userEvent.keyboard("d");
  expect(session().tool).toMatchObject({ text: "Lid", align: "center" });
});

it("leaves the key after Enter to the next tool, while the text is still being placed", async () => {
  render(<SketchCardStack />);
  // Placing a text needs its outline, so the font is read from the installed package.
  setBundledFontLoader(() => readFile(FONT_FILE));
  act(() => sketching().setTool("text"));
  await act(() => sketching().dispatch(click([60, 10])));
  const shortcuts = vi.fn<(key: string) => void>();
  // A key that arrives with the body as its target was not typed into a field, so this stands in
  // for the shortcuts of the next tool.
  const listen = ({ key, target }: KeyboardEvent): void => {
    if (target === document.body) shortcuts(key);
  };
  window.addEventListener("keydown", listen);
  onTestFinished(() => window.removeEventListener("keydown", listen));
  // With the solver held, the c is pressed while the text is not yet in the sketch. The letters
  // and Enter must not show up as shortcuts, the c must.
  const letSolve = holdSolver();
  await userEvent.keyboard("Lid{Enter}c");
  letSolve();
  await idle();
  expect(shortcuts).toHaveBeenCalledExactlyOnceWith("c");
  expect(session().sketch.entities).toContainEqual(expect.objectContaining({ kind: "text", text: "Lid" }));
});

// The unreadable width brings one warning and leaves the tool waiting, and the 7 that was given
// for the height is kept. A new width of 12 then completes the rectangle as 12 by 7.
it("says that a size can't be read, and waits for another", async () => {
  const notices = vi.fn<() => void>();
  setNotifier(notices);
  onTestFinished(() => setNotifier(null));
  await act(() => draw("rectangle", click([-50, -40])));
  act(() => surface.marks.setState({ pointer: [-30, -20] }));
  await userEvent.keyboard("2*shelf{Tab}7{Enter}");
  expect(notices.mock.calls).toEqual([["Enter a number or a +-*/ expression.", "warning"]]);
  await userEvent.keyboard("12{Enter}");
  await idle();
  expect(sizes().slice(2)).toEqual([12, 7]);
});

// The four sides show their H and V without hovering; the dot appears with the corner p1. Deleting
// it leaves 2 degrees of freedom, as the plate keeps its size and direction but can shift along
// both axes.
it("shows hidden constraints with what they hold, and deletes one by the right button", async () => {
  expect(glyphs()).toBe("HVHV");
  act(() => surface.marks.setState({ hoveredId: "p1" }));
  expect(glyphs()).toBe("HVHV●");
  fireEvent.contextMenu(screen.getByText("●"));
  await idle();
  expect([glyphs(), session().dof]).toEqual(["HVHV", 2]);
});

// The box is drawn with the right button. Escape comes before the release, which then must not
// select anything or clear l1.
it("drops a box on Escape, and keeps the selection", async () => {
  act(() => sketching().select(["l1"]));
  const overlay = document.querySelector("[data-sketch-overlay]") ?? document.body;
  fireEvent.pointerDown(overlay, { button: 2, clientX: 10, clientY: 10 });
  fireEvent.pointerMove(overlay, { clientX: 800, clientY: 500 });
  await userEvent.keyboard("{Tab}");
  screen.getByLabelText("Window selection: fully enclosed, Curves, Tab cycles");
  await userEvent.keyboard("{Escape}");
  fireEvent.pointerUp(overlay, { button: 2 });
  expect(session().selection).toEqual(["l1"]);
});

// Escape has two takers here, and just the upper one may act: the dialog closes and the line tool
// stays.
it("leaves Escape to a dialog that lies over the sketch", async () => {
  sketching().setTool("line");
  const close = vi.fn();
  render(
    <ModalDialog open title="Unsaved changes" onClose={close}>
      Save?
    </ModalDialog>,
  );
  await userEvent.keyboard("{Escape}");
  expect([close.mock.calls.length, session().tool.kind]).toEqual([1, "line"]);
});

it("puts back what is being dragged on Escape, and stays open", async () => {
  await act(() => draw("line", click([-20, 10]), click([-5, 10])));
  const { sketch, past } = session();
  sketching().setTool("select");
  const overlay = document.querySelector("[data-sketch-overlay]") ?? document.body;
  const [clientX = 0, clientY = 0] = surface.view().toScreen([-20, 10]) ?? [];
  fireEvent.pointerDown(overlay, { clientX, clientY });
  // The 50 pixels move the line's end by about 10 mm. The preview must exist before Escape, or the
  // test would prove nothing.
  fireEvent.pointerMove(overlay, { clientX: clientX + 50, clientY });
  await idle();
  expect(session().dragPreview).not.toBeNull();
  await userEvent.keyboard("{Escape}");
  fireEvent.pointerMove(overlay, { clientX: clientX + 90, clientY });
  fireEvent.pointerUp(overlay);
  await idle();
  expect(session()).toMatchObject({ sketch, past, dragPreview: null });
});

// The overlay from the setup is removed first, because it has to open after the click on the row.
// The row keeps the focus from that click, and would hear the keys if the overlay didn't take them
// over.
it("takes the keys from the row that was clicked to open it", async () => {
  cleanup();
  const watching = new AbortController();
  watchFocusOrigin(watching.signal);
  onTestFinished(() => watching.abort());
  const onKeyDown = vi.fn<() => void>();
  const rowAndSketch = (isOpen: boolean) => (
    <>
      <button type="button" onKeyDown={onKeyDown}>
        Sketch 1
      </button>
      {isOpen && <SketchOverlay view={surface.view()} surface={surface} />}
    </>
  );
  const { rerender } = render(rowAndSketch(false));
  await userEvent.dblClick(screen.getByText("Sketch 1"));
  rerender(rowAndSketch(true));
  await userEvent.keyboard("{Control>}a{/Control}{Delete}");
  expect(onKeyDown).not.toHaveBeenCalled();
});

// Nothing in the sketch is selected, so Delete has no work to do there. It still must not bubble
// up to the window.
it("keeps Delete from what is selected behind the sketch", async () => {
  const onKeyDown = vi.fn<() => void>();
  window.addEventListener("keydown", onKeyDown);
  onTestFinished(() => window.removeEventListener("keydown", onKeyDown));
  await userEvent.keyboard("{Delete}");
  expect(onKeyDown).not.toHaveBeenCalled();
});

it("lays out labels when the camera rests, not for its frames, the pointer or a drag", async () => {
  // The first layout came with the setup's render, so its calls are forgotten before counting.
  const layOut = vi.mocked(layOutAnnotations).mockClear();
  const before = label("d1").getAttribute("style");
  for (const distance of [160, 170, 180]) showFrom(distance);
  act(() => surface.marks.setState({ pointer: [1, 1], hoveredId: "l1" }));
  // A copy of the sketch serves as the drag preview: a new object to draw, while the solved sketch
  // stays the same.
  act(() => sketchSessionStore.setState({ session: { ...session(), dragPreview: { ...session().sketch } } }));
  expect(label("d1").getAttribute("style")).not.toBe(before);
  expect(layOut).not.toHaveBeenCalled();
  // The changed style shows that the label did follow the camera. The one layout comes later, when
  // the view has come to rest, hence the long limit.
  await vi.waitFor(() => expect(layOut).toHaveBeenCalledOnce(), 20_000);
});

// A zoom of 1 leaves the pose as the sketch set it, and closing brings back the earlier one. At
// 1.1 the user has moved the camera, so it keeps facing the XZ plane.
it.each([
  ["returns to where it was", 1, DEFAULT_CAMERA.yaw],
  ["stays where the user has put it", 1.1, -Math.PI / 2],
])("after a sketch the camera %s", (_, zoom, yaw) => {
  cleanup();
  sketching().discard();
  const camera: { pose: CameraPose; isMoving: boolean } = { pose: DEFAULT_CAMERA, isMoving: false };
  // Commands for a pose take effect at once in this plain object, without an animation.
  setCameraCommandSink((command) => command.kind === "pose" && (camera.pose = command.pose));
  renderHook(() => useSketchCamera({ camera, element: document.body }));
  act(() => void sketching().begin({ plane: "XZ" }));
  camera.pose = { ...camera.pose, distance: camera.pose.distance * zoom };
  act(() => sketching().discard());
  expect(camera.pose.yaw).toBeCloseTo(yaw);
});
