/*
 * Sends simulated hand-drawn strokes through the same two steps as the app, `strokeToToolAction`
 * and then `applyStrokeAction`, and checks what they leave in an open sketch. The first table
 * draws on an empty sketch, the second after a line, where joining and erasing come into play.
 */
import { beforeEach, expect, it } from "vitest";

import { rotate2 } from "#foundation/basics/math/direction.ts";
import { scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { alongArc, handDrawn } from "#test/support/sketch/hand-drawn.ts";
import { session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";

import { applyStrokeAction } from "./apply-stroke-action.ts";
import { strokeToToolAction, type StrokeContext } from "./stroke-action.ts";

withSketching();
beforeEach(() => void sketching().begin({ plane: "XY" }));

const mmPerPx = 0.3;
const CONTEXT: StrokeContext = {
  mmPerPx,
  gridStep: 5,
  toolKind: "line",
  penShapes: true,
  scribbleErase: true,
  lineType: "auto",
};

/** The way is in pixels. */
function draw(way: readonly Vec2[], context: Partial<StrokeContext> = {}, seed = 1): Promise<void> {
  const stroke = handDrawn(way, seed).map((place) => scale2(place, mmPerPx));
  return applyStrokeAction(strokeToToolAction(session().sketch, stroke, { ...CONTEXT, ...context }));
}
/**
 * Entities come before constraints, each in the order of the sketch, so the expected strings
 * depend on that order as well.
 */
const drawn = (): string =>
  [...session().sketch.entities, ...session().sketch.constraints]
    .map(({ kind }) => kind)
    .filter((kind) => kind !== "point")
    .join(" ");

const BOX: readonly Vec2[] = [
  [-420, 200],
  [-200, 200],
  [-200, 60],
  [-420, 60],
  [-420, 200],
];
/**
 * It rises 4 in 200, about 1.1 degrees, which is within the snap to the axis: hence the
 * `horizontal` in the results.
 */
const LINE: readonly Vec2[] = [
  [100, 100],
  [300, 104],
];
/**
 * Five passes across the middle of LINE, each turning back by about 170 degrees.
 */
const SCRIBBLE: readonly Vec2[] = [
  [190, 70],
  [196, 140],
  [202, 72],
  [208, 142],
  [214, 74],
  [220, 140],
];

// The columns are the name, the way, changes to the context, the kinds expected and the number of
// closed regions. The tilted box is turned by 0.4 radians, about 23 degrees, too far to snap to
// the axes, so it gets no horizontal or vertical constraints.
it.each<[string, readonly Vec2[], Partial<StrokeContext>, string, number]>([
  ["a level line", LINE, {}, "line horizontal", 0],
  ["a box", BOX, {}, "line line line line horizontal vertical horizontal vertical", 1],
  [
    "a tilted box",
    BOX.map((place) => rotate2(place, 0.4)),
    {},
    "line line line line perpendicular parallel parallel",
    1,
  ],
  [
    "a triangle",
    [
      [100, 100],
      [300, 160],
      [170, 300],
      [100, 100],
    ],
    {},
    "line line line",
    1,
  ],
  ["a circle of the select tool", alongArc([200, 200], 80, 0, 355), { toolKind: "select" }, "circle", 1],
  ["an arc", alongArc([200, 200], 80, 20, -130), {}, "arc", 0],
  ["a bow that has to be a line", alongArc([200, 200], 80, 0, 90), { lineType: "line" }, "line", 0],
])("%s is drawn in one step", async (_, way, context, kinds, regions) => {
  for (let seed = 1; seed <= 8; seed++) {
    // Each seed needs a new sketch, or the regions and the history of the seed before would be
    // counted too.
    sketching().discard();
    sketching().begin({ plane: "XY" });
    // oxlint-disable-next-line no-await-in-loop -- there is one open sketch
    await draw(way, context, seed);
    const { sketch, past, notice } = session();
    expect([drawn(), sketchProfiles(sketch).length, past.length, notice], `seed ${seed}`).toEqual([
      kinds,
      regions,
      1,
      null,
    ]);
  }
});

// The last two columns are the kinds and the notice expected. Both arcs start at the line's end,
// (300, 100): the first heads along the line, the second at a right angle to it, so only the first
// becomes tangent.
it.each<[string, readonly Vec2[], Partial<StrokeContext>, string, string | null]>([
  ["runs on from its end", alongArc([300, 180], 80, -90, 140), {}, "line arc horizontal tangent", null],
  ["leaves its end at an angle", alongArc([380, 100], 80, 180, -140), {}, "line arc horizontal", null],
  ["scribbles over it", SCRIBBLE, { lineType: "arc" }, "", null],
  [
    "rubs it out",
    [
      [200, 60],
      [200, 140],
    ],
    { eraser: true, scribbleErase: false },
    "",
    null,
  ],
  [
    "rubs beside it",
    [
      [200, 130],
      [200, 190],
    ],
    { eraser: true },
    "line horizontal",
    "Nothing to erase here.",
  ],
  ["may not scribble", SCRIBBLE, { scribbleErase: false }, "line horizontal", "Scribble to erase is off (Settings)."],
  ["may not draw", BOX, { penShapes: false }, "line horizontal", "Pen shapes are off (Settings)."],
  [
    "doesn't suit the tool",
    BOX,
    { toolKind: "circle" },
    "line horizontal",
    "That looks like a rectangle; the circle tool takes a circle.",
  ],
])("after a line, a stroke that %s", async (_, way, context, kinds, notice) => {
  await draw(LINE);
  await draw(way, context);
  expect([drawn(), session().notice]).toEqual([kinds, notice]);
});
