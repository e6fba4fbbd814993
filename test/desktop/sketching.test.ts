// oxlint-disable no-await-in-loop -- a hand does one thing after the other
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";

import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { planeCoordinates, frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { EMPTY_SKETCH, type Sketch } from "#foundation/model/sketch/sketch.ts";
import type { DesktopBridge } from "#interface/host/desktop-bridge.ts";

import { sketcher, type Position } from "../support/program/sketcher.ts";
import { createAppHome } from "../support/program/start-app.ts";
import { windowAgent } from "../support/program/window-agent.ts";
import { alongArc, handDrawn } from "../support/sketch/hand-drawn.ts";
import { near } from "../support/values/near.ts";

const PATIENT = { timeout: 600_000 };

/** A new project, seen from above at about 3 pixels a millimetre, with a grid of 5 mm. */
async function emptyProject() {
  const home = createAppHome();
  const { page } = await home.start();
  await page.setViewportSize({ width: 1440, height: 900 });
  await page.waitForSelector("[data-kernel-status=ready]");
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  await button("New project").click();
  await page.locator("[data-home-screen]").waitFor({ state: "detached" });
  const fromAbove = () => page.getByRole("button", { name: "Top view", exact: true }).click();
  await fromAbove();
  const file = join(home.folder, "Drawn.orvk");
  /** The last sketch as Save writes it, also while it is open. */
  const saved = async (): Promise<Sketch> => {
    // The first save asks where to write, so the answer is laid ready before the key is pressed.
    // Once the file exists, Save goes there without asking.
    if (!existsSync(file)) home.answerDialog(file);
    await page.keyboard.press("Control+S");
    await expect.poll(() => existsSync(file)).toBe(true);
    // From the second save on the file is there beforehand and proves nothing. The heading loses
    // its "•" when the latest changes are written, and only then is the file read.
    await page.locator("h1").filter({ hasNotText: "•" }).waitFor();
    const { features }: ProjectDocument = JSON.parse(readFileSync(file, "utf8"));
    return features.findLast(isSketchFeature) ?? EMPTY_SKETCH;
  };
  const status = () => page.locator("[data-sketch-status]").innerText();
  return { page, button, fromAbove, saved, status, hand: sketcher(page) };
}

/** Of the regions without their holes, the largest first. */
const areas = (sketch: Sketch): number[] =>
  sketchProfiles(sketch)
    .map(({ area }) => area)
    .toSorted((a, b) => b - a);
const about = (...values: readonly number[]) => near(values, 3);
/**
 * Takes the diameter, as the sketch tools do when a circle is typed: disc(8) is about 50.3.
 */
const disc = (diameter: number): number => (Math.PI * diameter ** 2) / 4;
/**
 * A rectangle 50 long with half a disc at either end: link(30) is 1500 + 706.9 = 2206.9.
 */
const link = (width: number): number => 50 * width + disc(width);

const curveKinds = ({ entities }: Sketch): string[] =>
  entities.map(({ kind }) => kind).filter((kind) => kind !== "point");

it("closes a typed outline fully constrained, refuses what conflicts, and opens it again", PATIENT, async () => {
  const { page, button, saved, status, hand } = await emptyProject();
  await hand.tool("l");
  await hand.click([0.8, -0.5]);
  // The pointer gives a rough direction and the text the exact length. The corners become (70, 0),
  // (70, 30), (30, 30), (30, 55.5) and (0, 55.5): "20*2" is worked out to 40, and "25,5" is read
  // with a decimal comma.
  for (const [towards, length] of [
    [[30, 0.5], "70"],
    [[70.4, 20], "30"],
    [[50, 30], "20*2"],
    [[30, 45], "25,5"],
    [[12, 55.5], "30"],
  ] as const) {
    await hand.hover(towards);
    await hand.type(length);
  }
  // Closes the outline on the origin. The first click was 0.8 beside it and has to have snapped
  // there, or the outline would not be fully constrained.
  await hand.click([0, 0]);
  expect(await status()).toBe("Fully constrained");
  expect(await page.locator("[data-entity][data-state~=determined]").count()).toBe(6);

  // The last side has no length of its own left.
  await hand.tool("d");
  await hand.click([0, 20], [-20, 20]);
  await page.locator("[data-entity][data-state~=conflict]").first().waitFor({ state: "attached" });
  // As a reference the dimension just measures and is shown in brackets. The other sides already
  // make it 30 + 25.5 = 55.5.
  await button("Add as reference").click();
  await page.getByText("(55.5)").waitFor();
  await hand.press("Escape");

  await page.locator("[data-dimension=d2]").dblclick();
  // The first side is 70, so this one grows from 30 to 35 and the reference follows to 35 + 25.5 =
  // 60.5. Undo and redo have to take it along.
  await hand.type("d1 / 2");
  await page.getByText("(60.5)").waitFor();
  await hand.press("Control+Z");
  await page.getByText("(55.5)").waitFor();
  await hand.press("Control+Shift+Z");
  // The middle of the top side, kept as a place on the screen for the double click after the
  // sketch is finished.
  const onTop = await hand.placeOf([15, 60.5]);
  await hand.finish();
  expect(areas(await saved())).toEqual(about(70 * 35 + 30 * 25.5));

  // A double click finds nothing until the view has the finished sketch.
  const isOpenAgain = async (): Promise<boolean> => {
    await page.mouse.dblclick(...onTop);
    return page.locator("[data-sketch-overlay]").isVisible();
  };
  await expect.poll(isOpenAgain, { interval: 1000 }).toBe(true);
  await expect.poll(status).toBe("Fully constrained");
  // The top side, and with its ends the two that hang on them.
  await hand.drag([-20, 70], [40, 50], "right");
  await hand.press("Delete", "Enter");
  // Six sides less the top one and its two neighbours.
  expect(curveKinds(await saved())).toHaveLength(3);
});

it("draws a plate with a slot, a bolt circle, round corners and text", PATIENT, async () => {
  const { page, saved, hand } = await emptyProject();
  await hand.tool("r");
  await hand.click([-90, -80]);
  await hand.hover([-40, -40]);
  // The first field takes the width, and Tab leads to the height. From (-90, -80) the plate so
  // reaches to (90, 20), where the corners are rounded next.
  await page.keyboard.type("180");
  await hand.press("Tab");
  await hand.type("100");
  await hand.tool("Shift+R");
  for (const [u, v] of [
    [-90, -80],
    [90, -80],
    [90, 20],
    [-90, 20],
  ] as const) {
    await hand.click([u, v]);
    // Pulls from the corner towards the middle of the sketch before the radius of 10 is typed.
    await hand.hover([u * 0.95, v * 0.95]);
    await hand.type("10");
  }
  await hand.tool("u");
  await hand.click([-70, -15]);
  await hand.hover([-50, -15]);
  // 40 is the distance between the centres of the round ends and 12 the width, so the slot covers
  // 480 + 113.1 = 593.1.
  await hand.type("40", "12");
  await hand.tool("c");
  await hand.click([70, -35]);
  await hand.type("8");
  // The circle has a diameter of 8, so its rim is 4 below the centre at (70, -35).
  await hand.select([70, -39]);
  await hand.tool("n");
  await page.getByRole("radio", { name: "Circular" }).click();
  await hand.hover([45, -35]);
  // The six include the circle that is repeated, as the areas below show. The pattern's centre is
  // 25 to the left of it.
  await hand.type("6");
  await hand.click([45, -35]);
  // The four corners of radius 10 together lose a square of 20 less the disc in it: 400 - 314.2 =
  // 85.8.
  const [slot, corners] = [40 * 12 + disc(12), 400 - disc(20)];
  expect(areas(await saved())).toEqual(
    about(18_000 - corners - slot - 6 * disc(8), slot, ...Array<number>(6).fill(disc(8))),
  );

  await hand.tool("k");
  await hand.click([-70, -60]);
  await page.keyboard.type("LIFT");
  // The handle that turns it stands at its end, once the font is there.
  await page.locator("[data-state=text]").waitFor();
  await hand.drag([-70, -60], [-60, -62]);
  await page.getByRole("button", { name: "Rotate text" }).hover();
  await page.mouse.down();
  // Seen from the text's new place at (-60, -62), the pointer is 30 to the right and 9 up, which
  // is about 16.7 degrees. The text is expected at 15, so the turn has to snap.
  await hand.hover([-30, -53]);
  await page.mouse.up();
  await hand.press("Enter");
  await page.locator("[data-entity^=t]").first().waitFor();
  await hand.finish();
  const plate = await saved();
  // The plate, the slot and the six holes make eight, and each letter of LIFT is one region more.
  expect(areas(plate)).toHaveLength(8 + 4);
  expect(plate.entities.slice(-2)).toMatchObject([
    { x: expect.closeTo(-60, 1), y: expect.closeTo(-62, 1) },
    { text: "LIFT", angle: 15 },
  ]);
});

it("draws a link of tangent arcs, and offsets, mirrors, trims, repeats and drags", PATIENT, async () => {
  const { page, saved, hand } = await emptyProject();
  await hand.tool("l");
  await hand.click([-100, -20], [-50, -20]);
  await hand.tool("a");
  // One click is enough for the arc: it goes on from the end of the line, tangent to it, and ends
  // 30 above, which makes it half a circle.
  await hand.click([-50, 10]);
  await hand.tool("l");
  await hand.click([-50, 10], [-100, 10]);
  await hand.tool("a");
  await hand.click([-100, -20]);
  expect(areas(await saved())).toEqual(about(link(30)));
  await hand.tool("o");
  await hand.click([-90, -20]);
  await hand.hover([-90, -15]);
  await hand.type("5");
  // The offset goes 5 inwards on either side, so a link 20 wide remains within a ring. The inner
  // link, about 1314, is larger than the ring, about 893, and so comes first.
  expect(areas(await saved())).toEqual(about(link(20), link(30) - link(20)));

  await hand.tool("l");
  // The upright line at x = -15 is the axis for the mirror below.
  await hand.click([-15, -90]);
  await hand.doubleClick([-15, -40]);
  await hand.tool("g");
  await hand.click([-60, -65], [-45, -65]);
  await hand.press("Escape");
  // The box holds the whole hexagon, which reaches from -75 to -45, and stays clear of the axis
  // that is clicked next.
  await hand.drag([-85, -45], [-35, -85], "right");
  await hand.tool("j");
  await hand.click([-15, -80]);
  // A regular hexagon with its corners 15 from the centre, about 584.6. Both copies are smaller
  // than the two regions of the link, hence the slice after them.
  const hexagon = 1.5 * Math.sqrt(3) * 15 ** 2;
  expect(areas(await saved()).slice(2)).toEqual(about(hexagon, hexagon));

  await hand.tool("y");
  await hand.click([30, 20], [50, 20], [40, 30]);
  // This point is on the ellipse: with half axes of 20 and 10 it lies 12 and 8 from the centre,
  // and 0.36 + 0.64 = 1.
  await hand.select([42, 28]);
  await hand.tool("n");
  await hand.hover([80, 20]);
  await hand.press("Tab", "Tab");
  await hand.type("45");
  // An ellipse covers 20 * 10 * π, about 628.3, which is less than the ring and more than a
  // hexagon, so the three sort in between.
  expect(areas(await saved()).slice(2, 5)).toEqual(about(200 * Math.PI, 200 * Math.PI, 200 * Math.PI));

  await hand.tool("c");
  await hand.click([-15, -90], [-5, -90]);
  await hand.tool("t");
  // The axis starts in the middle of the circle, whose radius is 10. Trimming takes away its piece
  // inside, from -90 to -80, so it now has an end at (-15, -80), which is looked for below.
  await hand.click([-15, -85]);
  await hand.tool("i");
  // The last click is about 1.4 from the first, near enough to close the curve and make a region
  // of it.
  await hand.click([70, -40], [110, -45], [100, -75], [71, -41]);
  const drawn = await saved();
  expect(areas(drawn)).toHaveLength(2 + 2 + 3 + 1 + 1);
  expect(drawn.entities).toContainEqual(expect.objectContaining({ x: expect.closeTo(-15), y: expect.closeTo(-80) }));

  await hand.press("Escape");
  await hand.drag([110, -45], [125, -30]);
  expect((await saved()).entities).toContainEqual(
    expect.objectContaining({ x: expect.closeTo(125, 1), y: expect.closeTo(-30, 1) }),
  );
  // A single undo has to take back the whole drag and not just its last step.
  await hand.press("Control+Z");
  expect((await saved()).entities).toEqual(drawn.entities);
  expect(await page.locator("[data-sketch-problem]").count()).toBe(0);
});

it("sets every constraint on what was clicked, and deletes one by its glyph", PATIENT, async () => {
  const { page, button, saved, hand } = await emptyProject();
  await hand.tool("l");
  // The lines are slanted and apart, so that drawing them adds no constraints of its own. The
  // check in the loop expects a list with nothing but the one that was set.
  for (const [from, to] of [
    [
      [-110, 40],
      [-70, 50],
    ],
    [
      [-110, -10],
      [-70, -25],
    ],
    [
      [-30, 20],
      [-20, 60],
    ],
  ] as const) {
    await hand.click(from);
    await hand.doubleClick(to);
  }
  await hand.tool("c");
  await hand.click([40, 30], [55, 30], [80, -35], [100, -35]);
  await hand.press("Escape");
  /** Picks items wherever the constraints before have moved them: a curve a fifth along its way. */
  const pick = async (id: string): Promise<void> => {
    const place = await page
      .locator(`[data-entity=${id}], [data-point=${id}]`)
      .first()
      .evaluate((item: SVGGeometryElement) => {
        // A point of the curve is measured from the corner of the drawing, but the mouse wants it
        // from the corner of the page, so the place of the drawing is added.
        const { left = 0, top = 0 } = item.ownerSVGElement?.getBoundingClientRect() ?? {};
        const { x, y } = item.getPointAtLength(item.getTotalLength() / 5);
        return [left + x, top + y] as const;
      });
    await page.mouse.click(...place);
  };
  // The saved refs are compared with these strings as they stand, so the items have to be kept in
  // the order they were clicked.
  const SET = {
    Coincident: "p2 p4",
    Horizontal: "l1",
    Vertical: "l3",
    Parallel: "l1 l2",
    Perpendicular: "l1 l3",
    Tangent: "c1 l3",
    Equal: "c1 c2",
    Lock: "p1",
    Midpoint: "p5 l2",
    Symmetric: "p1 p7 l3",
    Concentric: "c1 c2",
    "Point on curve": "p3 c2",
  };
  for (const [name, ids] of Object.entries(SET)) {
    // A click on empty ground drops what was selected, because the clicks with Shift would add to
    // it.
    await hand.click([110, 70]);
    await page.keyboard.down("Shift");
    for (const id of ids.split(" ")) await pick(id);
    await page.keyboard.up("Shift");
    await page.getByRole("toolbar", { name: "Constraints" }).getByRole("button", { name }).click();
    await hand.hover([110, 70]);
    // The name is put on both sides so that a failure tells which constraint it was.
    expect({ [name]: (await saved()).constraints.map(({ refs }) => refs.join(" ")) }).toEqual({ [name]: [ids] });
    await hand.press("Control+Z");
  }
  // The loop undid each constraint to leave the sketch free for the next. Redo brings back the
  // last of them, Point on curve, to be deleted by its glyph.
  await hand.press("Control+Shift+Z");
  await pick("p3");
  await page.locator("[data-constraint]").click();
  await button("Delete Point on curve constraint").click();
  await hand.hover([110, 70]);
  expect((await saved()).constraints).toEqual([]);
});

it("moves a new sketch to the slanted face that is clicked, and projects its edges", PATIENT, async () => {
  const { page, fromAbove, saved, status, hand } = await emptyProject();
  const bridge = await page.evaluateHandle<DesktopBridge>("korvath");
  const ask = await windowAgent(page);
  const created = await ask("feature.create", {
    kind: "sketch",
    params: { plane: { kind: "plane", plane: "XZ", offset: 0 } },
  });
  const { featureId } = Object(created);
  await ask("sketch.addPolyline", {
    featureId,
    closed: true,
    points: [
      [0, 0],
      [40, 0],
      [0, 30],
    ],
  });
  // The triangle, 40 wide and 30 high, becomes a wedge 30 deep, whose slanted face goes down from
  // a height of 30 at x = 0 to nothing at x = 40.
  const wedge = { kind: "extrude", params: { profile: { kind: "sketch", featureId }, distance: 30 } };
  expect(await ask("feature.create", wedge)).toMatchObject({ committed: true });
  await bridge.evaluate(({ automation }) => automation.setEnabled(false));
  await fromAbove();

  await hand.tool("c");
  await hand.click([30, 15]);
  // The slope runs along (-40, 30), and (3, 4) is at right angles to it: -120 + 120 = 0.
  const face = frameFromNormal([3, 0, 4], [40, 0, 0]);
  const onFace = (x: number, y: number): Position => {
    // The height of the face above x, such as 22.5 for x = 10. The hand's places count in the
    // plane of the face, so the point in space is turned into those coordinates.
    const { u, v } = planeCoordinates(face, [x, y, 30 - 0.75 * x]);
    return [u, v];
  };
  await hand.tool("p");
  await hand.click(onFace(10, 10));
  // The slanted face is a rectangle, so it has four edges to project.
  await expect.poll(() => page.locator("[data-entity][data-state~=projected]").count()).toBe(4);
  await hand.tool("c");
  // The middle of the lower edge, which is 30 long. The centre has to be held there, because a
  // diameter alone would not constrain the circle fully.
  await hand.click(onFace(40, 15));
  await hand.type("10");
  expect(await status()).toBe("Fully constrained");
  await hand.finish();
  const sketch = await saved();
  expect(sketch).toMatchObject({ plane: { kind: "face" }, projections: [{ source: { kind: "face" } }] });
  // The circle is the single region. The projected edges neither enclose one nor cut the circle,
  // though one of them runs through its centre.
  expect(sketchProfiles(sketch)).toMatchObject([{ area: expect.closeTo(disc(10)) }]);
});

it("makes shapes of pen strokes, and nothing of the hand that rests beside them", PATIENT, async () => {
  const { page, saved, hand } = await emptyProject();
  await hand.tool("l");
  const draw = async (...way: readonly Position[]): Promise<void> => hand.stroke(handDrawn(way));
  const devices = await page.context().newCDPSession(page);
  const palmAt = (type: "touchStart" | "touchMove", x: number) =>
    devices.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x, y: 750, radiusX: 45, radiusY: 45 }] });
  // Compared again after the strokes: had the sliding palm moved the view, the origin would be
  // elsewhere on the screen.
  const origin = await hand.placeOf([0, 0]);
  await palmAt("touchStart", 900);
  await palmAt("touchMove", 960);
  // Drawn while the palm is still down and between two of its moves, so both kinds of input arrive
  // mixed.
  await draw([300, 250], [520, 250], [520, 390], [300, 390], [300, 250]);
  await palmAt("touchMove", 1020);
  await devices.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  // The stroke covers 325 of 360 degrees and must count as a whole circle, while the 240 degrees
  // of the later one must stay an arc.
  await draw(...alongArc([950, 320], 70, 30, 355));
  await draw([300, 560], [500, 565]);
  // Starts at (500, 565), where the line before it ended, and goes on in its direction, hence the
  // "tangent" below. The line itself rises by 5 in 200 pixels and counts as horizontal.
  await draw(...alongArc([500, 635], 70, -90, 150));
  // One stroke with a sharp corner has to become two lines.
  await draw([800, 550], [800, 700], [960, 700]);
  // Now the palm slides without a pen at work, and again must neither draw nor move the view.
  await palmAt("touchStart", 1000);
  await palmAt("touchMove", 1100);
  await devices.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  const drawn = await saved();
  expect(curveKinds(drawn).join(" ")).toBe("line line line line circle line arc line line");
  // The first four constraints belong to the rectangle and are skipped.
  expect(drawn.constraints.map(({ kind }) => kind).slice(4)).toEqual([
    "horizontal",
    "tangent",
    "vertical",
    "horizontal",
  ]);
  expect(await hand.placeOf([0, 0])).toEqual(origin);

  // Scribbles to and fro across the rim of the circle, which is at x = 1020 on this side. That has
  // to rub the circle out.
  await draw([990, 300], [1060, 306], [992, 312], [1062, 318], [994, 324], [1060, 330]);
  expect(curveKinds(await saved())).not.toContain("circle");
});

it("takes every click of a hand that is ahead of the solver", PATIENT, async () => {
  const { page, saved, hand } = await emptyProject();
  await page.evaluate(() => {
    // Takes the plain function from the prototype and calls it 400 ms late on the same worker. As
    // the delay is the same for each message, their order stays as it was.
    const atOnce = Object.getOwnPropertyDescriptor(Worker.prototype, "postMessage")?.value;
    Worker.prototype.postMessage = function sendLate(...message: readonly unknown[]) {
      setTimeout(() => Reflect.apply(atOnce, this, message), 400);
    };
  });
  await hand.tool("l");
  // The places are worked out before the first click, so that the clicks follow one another
  // without waiting for the drawing.
  const places = [];
  for (const corner of [
    [0, 0],
    [60, 0],
    [60, 10],
    [13, 10],
    [10, 50],
    [0, 50],
    [0, 0],
  ] as const) {
    places.push(await hand.placeOf(corner));
  }
  for (const place of places) {
    await page.mouse.move(...place, { steps: 5 });
    await page.mouse.click(...place);
  }
  await hand.hover([80, 60]);
  // Seven clicks, the last one on the first corner, make six lines; a lost click would leave
  // fewer.
  expect(curveKinds(await saved())).toHaveLength(6);
});

it("draws a corner where the length of the line is shown", PATIENT, async () => {
  const { page, saved, hand } = await emptyProject();
  await hand.tool("l");
  await hand.click([0, 0]);
  await hand.hover([10, 5]);
  const { x = 0, y = 0, width = 0, height = 0 } = (await page.getByLabel(/^Length/u).boundingBox()) ?? {};
  // The field with the length lies over the drawing. A click on it must set a corner as if it were
  // not there, and the next click then ends a second line.
  await page.mouse.click(x + width / 2, y + height / 2);
  await hand.click([40, 20]);
  expect(curveKinds(await saved())).toEqual(["line", "line"]);
});
