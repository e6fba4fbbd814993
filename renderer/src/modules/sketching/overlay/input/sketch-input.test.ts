import { beforeEach, describe, expect, it, vi } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { draw, model, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { click } from "#test/support/sketch/tool-events.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { palmRejector } from "#view/input/palm-rejector.ts";

import { createOverlayMarks } from "../overlay-marks.ts";
import type { PlaneView } from "../plane-view.ts";
import type { SketchSurface } from "../sketch-surface.ts";
import { sketchViewportMode, takeViewportInput } from "../sketch-viewport-mode.ts";

import type { SketchPointer } from "./gesture.ts";
import { SketchInput } from "./sketch-input.ts";

withSketching();

/** A pixel is a millimetre. */
const VIEW: PlaneView = {
  width: 900,
  height: 600,
  rows: [
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ],
  toScreen: (place) => place,
  toPlane: (place) => place,
};
const NO_KEYS = { shift: false, ctrl: false, alt: false };
const SHIFT = { modifiers: { ...NO_KEYS, shift: true } };
const PEN = { type: "pen", id: 2 } as const;
const finger = (id: number) => ({ type: "touch", id }) as const;

let surface: SketchSurface;
let input: SketchInput;
let clock = 0;

/** A line l1 from p1 at (100, 100) to p2 at (300, 200), and the select tool. */
beforeEach(async () => {
  preferencesStore.getState().resetPreferences();
  // The clock runs on from test to test. This gap keeps the first press from looking like a quick
  // follow-up to the last one of the test before.
  clock += 10_000;
  sketching().begin({ plane: "XY" });
  await draw("line", click([100, 100]), click([300, 200]));
  sketching().setTool("select");
  const host = {
    toView: (place: Vec2) => place,
    // No body is ever under the pointer, so a first click can't move the sketch to a face.
    pickAt: () => null,
    adoptTouches: vi.fn(),
    openContextMenu: vi.fn(),
    endHover() {},
  };
  surface = { host, view: () => VIEW, marks: createOverlayMarks() };
  input = new SketchInput(surface);
});

type Fields = Partial<SketchPointer>;
/**
 * Each sample is 10 ms later than the one before, and the given fields win over the defaults of a
 * left mouse button.
 */
function at(place: Vec2, fields: Fields = {}): SketchPointer {
  clock += 10;
  return {
    id: 1,
    type: "mouse",
    place,
    button: 0,
    buttons: 1,
    modifiers: NO_KEYS,
    time: clock,
    pressure: 0.5,
    sizePx: 1,
    ...fields,
  };
}
/**
 * Presses, rests, moves in four equal parts and lets go. The rest falls between the press and the
 * first move, which is where a resting pen differs from a quick one. Answers whether the press was
 * used.
 */
function drag(from: Vec2, to: Vec2, fields: Fields = {}, restMs = 0): boolean {
  const isUsed = input.press(at(from, fields));
  clock += restMs;
  for (const share of [0.25, 0.5, 0.75, 1]) {
    input.move(at([from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share], fields));
  }
  input.release(at(to, fields));
  return isUsed;
}
/**
 * Still sends four moves, all of them to the place of the press, so a tap also checks that moves
 * without distance don't make a drag.
 */
const tap = (place: Vec2, fields?: Fields): boolean => drag(place, place, fields);
/**
 * Rounded, because the solver's results are seldom whole numbers; an unknown id gives undefined.
 */
async function places(...ids: readonly string[]) {
  await sketching().whenIdle();
  return ids.map((id) => pointOf(entityMap(session().sketch), id)?.map((value) => Math.round(value)));
}
async function curveCount(): Promise<number> {
  await sketching().whenIdle();
  return session().sketch.entities.filter(({ kind }) => kind !== "point").length;
}

describe("the select tool", () => {
  // The first row moves 2 pixels, less than the threshold of 3, so it counts as a click and
  // selects without moving. In the second, p1 was taken 2 pixels to its right and keeps that
  // offset: the pointer ends at (142, 60) and the point at (140, 60). The line moves both of its
  // ends by (10, 30).
  it.each<[string, Vec2, Vec2, string, Vec2, Vec2]>([
    ["a point that is hardly moved", [102, 100], [104, 100], "p1", [100, 100], [300, 200]],
    ["a point", [102, 100], [142, 60], "p1", [140, 60], [300, 200]],
    ["a line", [200, 150], [210, 180], "l1", [110, 130], [310, 230]],
  ])("drags %s", async (_, from, to, id, first, second) => {
    drag(from, to);
    expect([await places("p1", "p2"), session().selection]).toEqual([[first, second], [id]]);
    // Drawing l1 in the setup is the first step; a real drag adds exactly one more, however many
    // moves it had.
    expect(session().past).toHaveLength(first[0] === 100 ? 1 : 2);
  });

  // Each circle starts with a radius of 50 and is taken at the rim point 50 above its centre in
  // sketch coordinates. The columns after the title are the centre, whether it is held level with
  // p1, the way the pointer goes, and the centre and radius that should result.
  it.each<[string, Vec2, boolean, Vec2, Vec2, number]>([
    ["grows, where its centre can't move,", [0, 0], false, [0, 30], [0, 0], 80],
    ["grows, where its centre can't go that way,", [500, 100], true, [0, 30], [500, 100], 80],
    ["slides, where its centre can go most of the way,", [500, 100], true, [40, 10], [540, 100], 50],
    ["moves as it is, where it can,", [500, 0], false, [0, 30], [500, 30], 50],
  ])("lets a circle that %s follow its dragged rim", async (_, [u, v], isLevel, by, centre, radius) => {
    sketching().setTool("circle");
    tap([u, v]);
    tap([u + 50, v]);
    await sketching().whenIdle();
    // Fixing p1 and setting p3, the circle's centre, level with it leaves the centre free to move
    // sideways and nowhere else.
    if (isLevel) {
      sketching().select(["p1"]);
      await sketching().applyConstraint("fixed");
      sketching().select(["p1", "p3"]);
      await sketching().applyConstraint("horizontal");
    }
    const steps = session().past.length;
    sketching().setTool("select");
    drag([u, v + 50], [u + by[0], v + 50 + by[1]]);
    await sketching().whenIdle();
    const { sketch, past } = session();
    const circle = sketch.entities.find(({ kind }) => kind === "circle");
    expect(circle).toMatchObject({ radius: expect.closeTo(radius, 3) });
    expect(circle?.kind === "circle" && (await places(circle.center))).toEqual([centre]);
    // The drag must be a single step and leave no dimension behind that would hold the new radius.
    expect([sketch.dimensions, past.length]).toEqual([[], steps + 1]);
  });

  // Both circles share p3 as their centre, with radii of 50 and 20. Pulling the inner rim out by
  // 10 must change that one to 30 and leave the shared point and the outer circle alone.
  it("resizes a hole by its rim where another circle has its centre", async () => {
    await draw("circle", click([500, 0]), click([550, 0]));
    await draw("circle", click([500, 0], { pointId: "p3" }), click([520, 0]));
    sketching().setTool("select");
    drag([500, 20], [500, 30]);
    expect(await places("p3")).toEqual([[500, 0]]);
    expect(session().sketch.entities.flatMap((entity) => (entity.kind === "circle" ? [entity.radius] : []))).toEqual([
      50, 30,
    ]);
  });

  // The three clicks give a centre at (450, 300) and a radius of 50. With the centre fixed,
  // pulling the rim from 50 to 80 away has to take both end points along, so they are measured
  // from the centre too.
  it("lets an arc whose centre can't move grow with its dragged rim", async () => {
    await draw("arc", click([400, 300]), click([500, 300]), click([450, 350]));
    const arc = session().sketch.entities.find(({ kind }) => kind === "arc");
    const centre = arc?.kind === "arc" ? arc.center : "";
    sketching().select([centre]);
    await sketching().applyConstraint("fixed");
    sketching().setTool("select");
    drag([450, 350], [450, 380]);
    await sketching().whenIdle();
    const { entities } = session().sketch;
    const ends = arc?.kind === "arc" ? [arc.start, arc.end].map((id) => pointOf(entityMap(session().sketch), id)) : [];
    expect(entities).toContainEqual(expect.objectContaining({ id: centre, x: 450, y: 300 }));
    expect(ends.map((end) => end && Math.round(Math.hypot(end[0] - 450, end[1] - 300)))).toEqual([80, 80]);
  });

  // A plain mouse click replaces the selection, while Shift or a finger adds to it.
  it.each<[Fields, readonly string[]]>([
    [{}, ["p2"]],
    [SHIFT, ["p1", "p2"]],
    [finger(3), ["p1", "p2"]],
  ])("with %j selects %j", (fields, ids) => {
    tap([100, 100], fields);
    tap([300, 200], fields);
    expect(session().selection).toEqual(ids);
  });

  // The press answers false, so the view gets it for navigating. If it turns out to be a mere
  // click, the viewport mode's tap hands it back, and that is what clears the selection.
  it("leaves empty space to a left button that navigates, and takes the click back", () => {
    const stop = takeViewportInput(surface);
    tap([100, 100]);
    expect(tap([500, 500])).toBe(false);
    expect(sketchViewportMode.tap?.({ clientX: 500, clientY: 500, count: 1, pointerType: "mouse" })).toBe(true);
    expect(session().selection).toEqual([]);
    stop();
  });

  it("opens the menu with the right button, or draws a box", () => {
    tap([50, 50], { button: 2 });
    drag([50, 50], [150, 150], { button: 2 });
    expect(session().selection).toEqual(["p1"]);
    // Drawn from right to left, this box holds p2 but just a part of l1, which is selected all the
    // same. p1 lies outside and stays selected because of Shift.
    drag([350, 250], [50, 140], { button: 2, ...SHIFT });
    expect(session().selection).toEqual(["p1", "p2", "l1"]);
    expect(surface.host.openContextMenu).toHaveBeenCalledExactlyOnceWith([50, 50]);
  });

  it("draws with a quick pen, and selects with one that has rested", async () => {
    // After a rest of 450 ms the pen opens a selection box around l1 and its two points, and no
    // curve is added. The same kind of stroke without the rest, below, draws one.
    drag([50, 50], [350, 250], PEN, 450);
    expect([await curveCount(), session().selection.length]).toEqual([1, 3]);
    drag([50, 300], [350, 400], PEN);
    expect([await curveCount(), surface.marks.getState().ink]).toEqual([2, null]);
    // Button 5 with buttons 32 is how pointer events report the eraser of a pen. A tap with it on
    // the middle of l1 removes that line.
    tap([200, 150], { ...PEN, button: 5, buttons: 32 });
    expect(await curveCount()).toBe(1);
  });
});

function pointerAfterLeaving(): Vec2 | null {
  input.move(at([400, 100]));
  input.leave();
  return surface.marks.getState().pointer;
}

it("keeps aiming a line that has begun when the mouse moves onto a card, so that its length can be typed", async () => {
  sketching().setTool("line");
  // With no line begun there is nothing to aim, so leaving clears the pointer mark. Once a first
  // point is set, the mark keeps the last place and a typed length still has a direction.
  expect(pointerAfterLeaving()).toBeNull();
  tap([350, 100]);
  await sketching().whenIdle();
  expect(pointerAfterLeaving()).toEqual([400, 100]);
});

describe("fingers", () => {
  it("go over to the view when a second one comes, and what was dragged stays", async () => {
    input.press(at([100, 100], finger(3)));
    input.move(at([120, 130], finger(3)));
    input.press(at([400, 400], finger(4)));
    expect(surface.host.adoptTouches).toHaveBeenCalledWith([
      { id: 3, place: [120, 130] },
      { id: 4, place: [400, 400] },
    ]);
    // After the handover the input uses neither the rest of the first finger's way nor a third
    // finger, so p1 stays where it was at (120, 130).
    expect([input.move(at([200, 130], finger(3))), input.press(at([9, 9], finger(5)))]).toEqual([false, false]);
    expect(await places("p1")).toEqual([[120, 130]]);
  });

  it("draw nothing beside a pen", async () => {
    preferencesStore.getState().setPreference("fingerDrawing", "touch");
    input.press(at([500, 300], finger(3)));
    input.move(at([600, 320], finger(3)));
    // The pen comes down while finger 3 is still drawing, which must discard that stroke. Finger 4
    // follows right after the pen has lifted and is ignored too.
    palmRejector.notePen("down", clock);
    tap([700, 500], PEN);
    palmRejector.notePen("up", clock);
    input.release(at([700, 340], finger(3)));
    drag([500, 300], [700, 400], finger(4));
    clock += 600;
    // The pen is long enough gone by now, but a touch 70 pixels wide is taken for a palm. The one
    // of 50 pixels below draws.
    drag([500, 300], [700, 400], { ...finger(5), sizePx: 70 });
    expect(await curveCount()).toBe(1);
    drag([500, 300], [700, 400], { ...finger(6), sizePx: 50 });
    expect(await curveCount()).toBe(2);
  });
});

describe("the line tool", () => {
  beforeEach(() => {
    // Without this, places such as 407 would be drawn to the grid and the tests couldn't tell
    // which other snap was at work.
    model().setSnapToGrid(false);
    sketching().setTool("line");
  });

  it("starts at once where another tool has just ended", async () => {
    sketching().setTool("circle");
    tap([400, 400]);
    tap([450, 400]);
    sketching().setTool("line");
    // The same place as the circle's last tap, and soon after it. It must start a line and not
    // pass for the second half of a double click.
    tap([450, 400]);
    tap([600, 500]);
    expect(await curveCount()).toBe(3);
  });

  it("starts anew where it was just given up", async () => {
    tap([400, 400]);
    sketching().escape();
    sketching().setTool("line");
    tap([400, 400]);
    // The double click belongs to taps on both sides of the escape, so it must not finish the new
    // line before its second point.
    input.doubleClick([400, 400]);
    tap([600, 500]);
    expect(await curveCount()).toBe(2);
  });

  // The taps don't wait for the solver. The second is 3 off level and the third 4 off upright, so
  // each has to be judged from the place the one before was snapped to; the last segment slants
  // and gets no constraint.
  it("snaps each click from the one before it, even ahead of the solver", async () => {
    for (const place of [
      [400, 400],
      [600, 403],
      [604, 500],
      [750, 402],
    ] as const)
      tap(place);
    await sketching().whenIdle();
    expect(session().sketch.constraints.map(({ kind }) => kind)).toEqual(["horizontal", "vertical"]);
  });

  it("starts at the corner of a body, unless that is hidden", async () => {
    const bodies = [boxBody("box", [400, 400, 0], [500, 500, 9])];
    documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
    // Lies 7 pixels each way from the corner at (400, 400), near enough to snap. The tap at (507,
    // 507) is as near to the opposite corner, but the body is hidden by then.
    tap([407, 407]);
    tap([600, 300]);
    void sketching().dispatch({ type: "finish" });
    documentStore.setState({ hiddenBodyIds: ["box"] });
    tap([507, 507]);
    tap([700, 300]);
    expect(await places("p3", "p5")).toEqual([
      [400, 400],
      [507, 507],
    ]);
  });

  // Counts include l1. A second press 2 pixels away ends the chain and adds no line, whereas one
  // 12 pixels away is a point of its own, from which the chain goes on.
  it.each([
    [2, 2, null],
    [12, 3, "p5"],
  ])("with a second press %d pixels away has %d lines", async (gap, count, lastPointId) => {
    for (const place of [
      [400, 400],
      [600, 407],
      [600, 407 + gap],
    ] as const)
      tap(place);
    input.doubleClick([600, 407 + gap]);
    expect([await curveCount(), session().tool]).toMatchObject([count, { lastPointId }]);
  });
});

it("aims the next text from where the handle of the last one was let go", async () => {
  sketching().setTool("text");
  tap([400, 400]);
  await sketching().whenIdle();
  input.press(at([400, 400]), "move");
  input.move(at([480, 430]));
  // Let go at a place that no move has reported, so the mark must come from the release itself.
  input.release(at([500, 450]));
  expect(surface.marks.getState().pointer).toEqual([500, 450]);
});

it("draws a rectangle of any proportions", async () => {
  sketching().setTool("rectangle");
  tap([100, 300]);
  tap([800, 320]);
  // Four sides and l1, even though the rectangle is 700 wide and just 20 high.
  expect(await curveCount()).toBe(5);
});

it("keeps a line that was drawn across a rectangle between its sides", async () => {
  sketching().setTool("rectangle");
  tap([400, 300]);
  tap([800, 400]);
  sketching().setTool("line");
  // Both taps miss a side by 1 pixel, and the second is also 1 off upright. The line should end on
  // the sides at 300 and 400, so that it stretches to 460 when the upper one is dragged there.
  tap([500, 301]);
  tap([501, 399]);
  await sketching().whenIdle();
  const across = session().sketch.entities.findLast(({ kind }) => kind === "line");
  sketching().setTool("select");
  drag([700, 400], [700, 460]);
  await sketching().whenIdle();
  expect(lineEndpoints(entityMap(session().sketch), across?.id ?? "")).toEqual([
    [500, expect.closeTo(300)],
    [500, expect.closeTo(460)],
  ]);
});

// A tap at (2, 3) is close enough to mean the origin. The select tool takes nothing from it, but
// the dimension tool accepts it as its second reference.
it("dimensions from the origin, which can't be selected", async () => {
  tap([2, 3]);
  expect(session().selection).toEqual([]);
  sketching().setTool("dimension");
  tap([100, 100]);
  tap([2, 3]);
  await sketching().whenIdle();
  expect(session().sketch.dimensions).toMatchObject([{ kind: "distance", refs: ["p1", "origin"] }]);
});

it("trims a curve also beside its ends", async () => {
  sketching().setTool("trim");
  // Nearly on p1, which would win if points went before curves here. Nothing crosses l1, so
  // trimming takes away the whole line.
  tap([102, 101]);
  expect(await curveCount()).toBe(0);
});

it("offsets all curves that were clicked beside their ends", async () => {
  await draw("line", click([100, 300]), click([300, 300]));
  sketching().setTool("offset");
  tap([102, 101]);
  await sketching().whenIdle();
  tap([102, 301]);
  await sketching().whenIdle();
  expect([await curveCount(), session().tool]).toMatchObject([2, { loops: [{}, {}] }]);
  // The last tap places the offset for both loops at once, so the two lines become four.
  tap([200, 200]);
  expect(await curveCount()).toBe(4);
});
