/*
 * Plays pointer sequences into the view's input and checks what the actions were told or how the
 * camera moved. playView builds a view whose picks follow from plain arithmetic on the place, with
 * actions that write words into a list. play turns short steps into full pointer samples, on a
 * clock that runs on through the tests because the palm rejector is shared between them. Most
 * tests join the two and compare the list or the pose; the last one puts the real ViewClicks in
 * place of the recording actions.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen, screenRay } from "#foundation/viewing/camera/screen-rays.ts";
import { DEFAULT_PREFERENCES, type Preferences } from "#foundation/viewing/preferences/preferences.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { registerViewportMode } from "#view/extensions/viewport-modes.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { documentSceneReader } from "#view/scene/document-scene.ts";

import { CameraDriver } from "./camera-driver.ts";
import { palmRejector } from "./palm-rejector.ts";
import type { PointerSample } from "./pointer-event.ts";
import type { TouchActions } from "./touch-input.ts";
import type { HandleDrag } from "./view-actions.ts";
import { ViewClicks } from "./view-clicks.ts";
import { ViewInput } from "./view-input.ts";
import { createViewMarks } from "./view-marks.ts";
import type { ViewPort } from "./view-port.ts";

const [WIDTH, HEIGHT] = [800, 600];
const FACE: PickTarget = { kind: "face", bodyId: "b", faceKey: "f" };
const HANDLE: PickTarget = { kind: "toolHandle", handle: "section" };

/** A view with a face on its left half, and a handle at its top left corner. */
function playView(preferences: Partial<Preferences> = {}) {
  // The defaults are written out in full first, so preferences from an earlier test don't last
  // into this one.
  preferencesStore.setState({ ...DEFAULT_PREFERENCES, ...preferences });
  const camera = new CameraDriver(() => ({
    ...preferencesStore.getState(),
    sketching: false,
    reducedMotion: false,
    viewportHeightPx: HEIGHT,
  }));
  const matrixOf = (pose: CameraPose) => viewProjection(pose, WIDTH / HEIGHT);
  const view: ViewPort = {
    camera,
    marks: createViewMarks(),
    heightPx: HEIGHT,
    // [5, 5] adds up to 10 and hits the handle, [200, 300] lies left of 400 and hits the face, and
    // [600, 300] hits nothing.
    pickAt: ([x, y]) => (x + y < 20 ? HANDLE : x < WIDTH / 2 ? FACE : null),
    targetsNear: () => [],
    targetsWithin: () => [],
    // Takes a pose because a pinch asks for a ray from a pose that the camera hasn't taken yet.
    rayAt: ([x, y], pose = camera.pose) => screenRay(matrixOf(pose), x, y, WIDTH, HEIGHT),
    project: (point) => projectToScreen(matrixOf(camera.pose), point, WIDTH, HEIGHT),
    toView: (place) => place,
    snapView: () => ({ matrix: matrixOf(camera.pose), left: 0, top: 0, width: WIDTH, height: HEIGHT }),
    visibleBodies: () => [],
    scene: () => documentSceneReader()(documentStore.getState(), { hoveredHandle: null, hidesGizmo: false }),
    depthPointAt: () => null,
    selectionCentre: () => null,
    prefetchDepths: () => {},
    redraw: () => {},
  };
  const told: string[] = [];
  // Drops a word that repeats the one before it, so a drag of many moves leaves a single entry.
  // The same word after a different one is written again.
  const tell = (what: string) => (): void => {
    // Every move tells of the box again.
    if (told.at(-1) !== what) told.push(what);
  };
  const drag: HandleDrag = {
    move: tell("drag"),
    end: tell("let go"),
    click: tell("click handle"),
    revert: tell("put back"),
    hidesGizmo: false,
  };
  const actions: TouchActions = {
    beginHandleDrag: ({ place }) => (view.pickAt(place) === HANDLE ? drag : null),
    // Pushes directly, so that two clicks in a row leave two entries; the palm test counts on
    // that.
    click: ({ additive }) => told.push(additive ? "add" : "click"),
    openContextMenu: tell("menu"),
    openTouchMenu: tell("menu"),
    doubleTap: tell("double tap"),
    showBox: tell("box"),
    finishBox: tell("select"),
    cancelBox: tell("no box"),
    fitAll: tell("fit"),
    hover: () => {},
    dismiss: () => {},
    step: (direction) => told.push(direction),
  };
  const input = new ViewInput(view, actions, false);
  return { camera, view, input, told };
}

type Step = readonly [kind: "press" | "move" | "release", x: number, y: number, fields?: Partial<PointerSample>];

/**
 * Letters stand for the keys: "s" for Shift, "c" for Ctrl and "a" for Alt, and "sc" holds two of
 * them.
 */
const held = (keys: string) => ({ shift: keys.includes("s"), ctrl: keys.includes("c"), alt: keys.includes("a") });
/**
 * Indexed by the button's number. The DOM numbers the middle button 1 and the right one 2, but
 * their bits in buttons are 4 and 2.
 */
const BUTTON_BITS = [1, 4, 2];

/** Pens and palms are remembered, so time goes on from test to test. */
let clock = 0;

/** Each step takes 10 ms; the fields of a press hold until the next one. */
function play(input: ViewInput, steps: readonly Step[], pauseMs = 5000): void {
  // The pause keeps one call's presses from pairing with those of the call before, and lets the
  // time after a pen run out. Tests that need events close together pass a shorter one.
  clock += pauseMs;
  let fields: Partial<PointerSample> = {};
  for (const [kind, x, y, changes] of steps) {
    clock += 10;
    // Fields pile up over the steps of one call and start afresh in the next, so a second call has
    // to name its pointer again.
    fields = Object.assign({}, fields, changes);
    const { button = 0, buttons = BUTTON_BITS[button] ?? 0, type = "mouse", id = 1, modifiers = held("") } = fields;
    const sample: PointerSample = { id, type, place: [x, y], button, buttons, modifiers, time: clock };
    // As the window does, before the view hears of it.
    if (type === "pen") palmRejector.notePen(kind === "press" ? "down" : kind === "move" ? "move" : "up", clock);
    // The pen announces itself before its own press, so that fingers already down are given up
    // first.
    if (type === "pen" && kind === "press") input.makeWayForPen(clock);
    if (kind === "press") input.press(sample, 1);
    else input[kind](sample);
  }
}

/**
 * The fields stand on the press alone; play carries them on to the move and the release.
 */
const drag = (from: Vec2, to: Vec2, fields: Partial<PointerSample> = {}): readonly Step[] => [
  ["press", ...from, fields],
  ["move", ...to],
  ["release", ...to],
];

const EMPTY: Vec2 = [600, 300];
const ON_FACE: Vec2 = [200, 300];
const fusion = { navigationPreset: "fusion" } as const;

// The rows set the limits: 4 px of travel is still a click and 5 px is not. The expected list is
// compared whole and in order, so a word too many fails as well. "no box" before "menu" or "click"
// shows that the press had begun a box which came to nothing.
it.each<[string, Partial<Preferences>, readonly Step[], readonly string[]]>([
  ["a press that hardly moves is a click", {}, drag(ON_FACE, [204, 300]), ["click"]],
  ["one that moves further isn't", {}, drag(ON_FACE, [205, 300]), []],
  ["Shift adds", {}, drag(ON_FACE, ON_FACE, { modifiers: held("s") }), ["add"]],
  ["so does every click, if the user wants that", { selectionExtension: true }, drag(EMPTY, EMPTY), ["add"]],
  ["the right button draws a box anywhere", {}, drag(ON_FACE, EMPTY, { button: 2 }), ["box", "select"]],
  ["… and opens a menu without one", {}, drag(ON_FACE, ON_FACE, { button: 2 }), ["no box", "menu"]],
  ["a left button that selects draws a box on empty space", fusion, drag(EMPTY, ON_FACE), ["box", "select"]],
  ["… and clicks without one", fusion, drag(EMPTY, EMPTY), ["no box", "click"]],
  ["… but draws none from a face", fusion, drag(ON_FACE, EMPTY), []],
  ["a handle comes before everything else", {}, drag([5, 5], EMPTY), ["drag", "let go"]],
  ["… and may be clicked too", {}, drag([5, 5], [6, 6]), ["let go", "click handle"]],
  [
    "two quick clicks of the middle button show everything",
    {},
    [...drag(EMPTY, EMPTY, { button: 1 }), ...drag(EMPTY, EMPTY, { button: 1 }), ...drag(EMPTY, EMPTY, { button: 1 })],
    ["fit"],
  ],
  ["a pen collects what it taps", {}, drag(ON_FACE, ON_FACE, { type: "pen" }), ["add"]],
  ["… and draws boxes with its tip", {}, drag(EMPTY, ON_FACE, { type: "pen" }), ["box", "select"]],
])("%s", (_name, preferences, steps, expected) => {
  const { input, told } = playView(preferences);
  play(input, steps);
  expect(told).toEqual(expected);
});

/**
 * The first difference found gives the name, so the order matters: a turn or a zoom may shift the
 * target too, and would pass for a pan if the target were asked first. A turn is seen by its yaw,
 * so a drag needs some sideways travel.
 */
function movement(before: CameraPose, after: CameraPose): string {
  if (before.yaw !== after.yaw) return "orbit";
  if (before.distance !== after.distance) return "zoom";
  // Compared as text, since two arrays with equal numbers are still different objects.
  return String(before.target) === String(after.target) ? "none" : "pan";
}

it.each<[string, Partial<Preferences>, Partial<PointerSample>, string]>([
  ["the left button", {}, {}, "orbit"],
  ["the middle button", {}, { button: 1 }, "pan"],
  ["Ctrl and the middle button", { navigationPreset: "blender" }, { button: 1, modifiers: held("c") }, "zoom"],
  ["a pen with Ctrl", {}, { type: "pen", modifiers: held("c") }, "pan"],
  ["a pen with Alt", {}, { type: "pen", modifiers: held("a") }, "zoom"],
])("moves the camera with %s", (_name, preferences, fields, action) => {
  const { camera, input } = playView(preferences);
  const before = camera.pose;
  // 40 px to the side and 40 px down, well past the limit for a click.
  play(input, drag(EMPTY, [640, 340], fields));
  expect(movement(before, camera.pose)).toBe(action);
});

it("moves the camera with a pen above the screen while a key is held", () => {
  const { camera, input } = playView();
  const before = camera.pose;
  const hovering = { type: "pen", modifiers: held("s") } as const;
  // There is no press here. The first move gives the place to start from, and its fields hold for
  // the second.
  play(input, [
    ["move", ...EMPTY, hovering],
    ["move", 640, 340],
  ]);
  expect(movement(before, camera.pose)).toBe("orbit");
  const turned = camera.pose;
  // Leaving ends the movement. The next move lands 340 px away, and the pose must stay, because
  // that place is a new start and not a step from the old one.
  input.leave();
  play(input, [["move", 300, 340, hovering]]);
  expect(camera.pose).toEqual(turned);
});

it("turns instead of shifting as long as a second button is held", () => {
  const { camera, input } = playView({ navigationPreset: "catia" });
  // Bits of buttons: 4 is the middle button, and 5 is the middle one with the left one, 4 + 1.
  const [middle, both] = [4, 5];
  const movements: string[] = [];
  play(input, [["press", 590, 300, { button: 1 }]]);
  for (const [at, buttons] of [middle, both, middle].entries()) {
    const before = camera.pose;
    // One call per move, so that the pose can be compared after each. The places are 610, 630 and
    // 650, which makes every step 20 px to the right.
    play(input, [["move", 610 + 20 * at, 300, { buttons }]]);
    movements.push(movement(before, camera.pose));
  }
  expect(movements).toEqual(["pan", "orbit", "pan"]);
});

const finger = (id: number): Partial<PointerSample> => ({ type: "touch", id });

it("counts fingers that it takes over as the last pointer", () => {
  const { input } = playView();
  play(input, drag([590, 300], [600, 300]));
  expect(input.isCoarse).toBe(false);
  // No press is played for this finger; being taken over has to be enough.
  input.adoptTouches([{ id: 2, place: [590, 300] }], clock);
  expect(input.isCoarse).toBe(true);
});

it("turns with one finger, and drags a handle with the one that lands on it", () => {
  const { camera, input, told } = playView();
  const { yaw } = camera.pose;
  play(input, drag(EMPTY, [650, 300], finger(1)));
  // Dragging to the right lowers the yaw.
  expect(camera.pose.yaw).toBeLessThan(yaw);
  // A second finger lands on empty space while the first holds the handle. The move still goes to
  // the handle, and the list shows no tap or box from the other finger.
  play(input, [
    ["press", 5, 5, finger(2)],
    ["press", ...EMPTY, finger(3)],
    ["move", 50, 50, finger(2)],
  ]);
  expect(told).toEqual(["drag"]);
});

it("puts back a handle whose drag is given up, and leaves the pointer without one", () => {
  const { input, told } = playView();
  play(input, [["press", 5, 5]]);
  // A press that hasn't moved has changed nothing, so there is nothing to put back.
  expect(input.revertHandleDrag()).toBe(false);
  play(input, [["move", 50, 50]]);
  expect(input.revertHandleDrag()).toBe(true);
  // The pointer is still down after the revert. Its further move must not start the drag again,
  // which would show as a second "drag" at the end of the list.
  play(input, [
    ["move", 90, 50],
    ["release", 90, 50],
  ]);
  expect([input.revertHandleDrag(), told]).toEqual([false, ["drag", "put back", "let go"]]);
});

it("takes a hand for the palm of the pen that follows it", () => {
  const { input, told } = playView();
  // The finger has already dragged the handle when the pen arrives, so the drag must be undone and
  // not just ended.
  play(input, [
    ["press", 5, 5, finger(1)],
    ["move", 50, 50],
  ]);
  play(
    input,
    [
      ["press", ...ON_FACE, { type: "pen", id: 2 }],
      ["release", ...ON_FACE],
    ],
    100,
  );
  // The pen comes about a tenth of a second later; the handle is put back before the pen's own tap
  // adds.
  expect(told).toEqual(["drag", "put back", "let go", "add"]);
  // And for a moment after it.
  play(input, drag(ON_FACE, ON_FACE, finger(3)), 500);
  // This finger came half a second after the pen and told nothing.
  expect(told).toHaveLength(4);
  // With the usual pause of 5 seconds the finger counts again, and its tap is the fifth entry.
  play(input, drag(ON_FACE, ON_FACE, finger(4)));
  expect(told).toHaveLength(5);
});

it("moves and zooms with two fingers, and keeps the horizon level unless told otherwise", () => {
  for (const keepZUp of [true, false]) {
    const { camera, input } = playView({ keepZUp });
    const { distance } = camera.pose;
    // The fingers start 100 px apart, side by side, and end 200 px apart, one above the other. The
    // first move, to 120 px, is enough to begin a pinch without any twist.
    play(input, [
      ["press", 500, 300, finger(1)],
      ["press", 600, 300, finger(2)],
      ["move", 620, 300, finger(2)],
      ["move", 500, 500, finger(2)],
    ]);
    // Twice the spread means half the distance.
    expect(camera.pose.distance).toBeCloseTo(distance / 2, 6);
    // The fingers turn by 90 degrees, and the threshold of 12 is taken off, which leaves 78. With
    // the horizon kept level the roll stays at 0, or isn't set at all.
    expect(camera.pose.roll ?? 0).toBeCloseTo(keepZUp ? 0 : (-78 * Math.PI) / 180, 6);
  }
});

it("undoes with two fingers, if the user wants that", () => {
  // Both fingers are down before the first one lifts, and neither moves.
  const tap: readonly Step[] = [
    ["press", 500, 300, finger(1)],
    ["press", 600, 300, finger(2)],
    ["release", 500, 300, finger(1)],
    ["release", 600, 300, finger(2)],
  ];
  const steps = [true, false].map((touchUndoGestures) => {
    const { input, told } = playView({ touchUndoGestures });
    play(input, tap);
    return told;
  });
  // With the preference off, the same touch must leave the list empty and not fall back to a
  // click.
  expect(steps).toEqual([["undo"], []]);
});

it("lets a finger's tap beside a drawing deselect, unlike a click with Shift", () => {
  const additions: (boolean | undefined)[] = [];
  // push returns the new length, which is above 0, so the mode claims the tap and the click goes
  // no further than the recorded flag.
  registerViewportMode({ id: "drawing", tap: ({ additive }) => additions.push(additive) > 0 });
  const { view } = playView();
  // The real class is needed here, because it is what withholds additive from a finger's tap.
  const clicks = new ViewClicks(view, { obey() {}, selectsThrough: () => false, openContextMenu() {} });
  const input = new ViewInput(view, clicks, false);
  for (const fields of [finger(1), { modifiers: held("s") }]) {
    play(input, [
      ["press", ...EMPTY, fields],
      ["release", ...EMPTY],
    ]);
  }
  // The finger's tap comes first and reaches the mode as not additive, although touch asks to
  // collect; the mouse click with Shift keeps its flag.
  expect(additions).toEqual([false, true]);
});
