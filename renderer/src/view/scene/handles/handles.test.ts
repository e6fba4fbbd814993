/*
 * Composes scenes from a few inputs and checks the handles, datums and sketches in them by their
 * draw batches and pick ids. scene() starts from a plain scene without axes and grid, so batches
 * and ids come only from what a test adds. Targets are read back from the pick table in the order
 * of their ids, which is how the tests see what lies over what.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { near } from "#test/support/values/near.ts";
import { testColours as colors } from "#test/support/view/scene-colours.ts";
import type { DrawBatch, LineBatch, Rgb } from "#view/render/frame.ts";

import { buildScene, type ComposedScene } from "../build-scene.ts";
import { PLAIN_SCENE, type SceneAngle, type SceneArrow, type SceneDatum, type SceneInputs } from "../scene-inputs.ts";

/** Only what the fields add, so that pick ids begin with 1. */
const scene = (fields: Partial<SceneInputs>): ComposedScene =>
  buildScene({
    ...PLAIN_SCENE,
    axesVisible: false,
    gridVisible: false,
    pose: DEFAULT_CAMERA,
    aspect: 1.5,
    viewportHeightPx: 600,
    colors,
    ...fields,
  });

const linesOf = ({ frame }: ComposedScene): readonly LineBatch[] =>
  frame.flat.filter((batch) => batch.kind === "lines");
/**
 * Compares red, green and blue and leaves the opacity out. A batch without a single colour of its
 * own is never a match.
 */
const isIn = (batch: DrawBatch, color: Rgb): boolean =>
  "color" in batch && batch.color.slice(0, 3).join() === color.join();

/** What all pick ids stand for, in a word each. */
const targetsOf = ({ pickTable }: ComposedScene): readonly unknown[] =>
  Array.from({ length: pickTable.nextId - 1 }, (_, index) => {
    // Ids begin with 1 and nextId is the first free one, so a table with nextId 3 holds the ids 1
    // and 2.
    const target = pickTable.resolve(index + 1);
    if (target?.kind === "toolHandle") return target.handle;
    if (target?.kind === "sketchProfile") return target.regionKey;
    if (target?.kind === "sketchCurve" || target?.kind === "sketchLine") return `${target.kind} ${target.entityId}`;
    return target?.kind;
  });

const arrow = (handle: string, length: number): SceneArrow => ({
  handle,
  length,
  base: [0, 0, 0],
  dir: [0, 0, 1],
  hovered: false,
});
/**
 * The reference is 2 long while the radius is 10, so a test can tell which of them sets the size
 * of the arc.
 */
const angle = (handle: string, value: number, fields: Partial<SceneAngle> = {}): SceneAngle => ({
  handle,
  value,
  center: [0, 0, 0],
  axis: [0, 0, 1],
  ref: [2, 0, 0],
  radius: 10,
  ring: false,
  hovered: false,
  ...fields,
});

it("puts arrows over rings, and arcs and the pivot over arrows", () => {
  // One handle of each sort at the same place. Axis 1 is hidden, which leaves two move arrows
  // beside the one tile.
  const composed = scene({
    extrudeHandle: { origin: [0, 0, 0], normal: [0, 0, 1], distance: 5, hovered: false },
    moveHandle: {
      origin: [0, 0, 0],
      delta: { dx: 1, dy: 2, dz: 3 },
      hiddenAxes: [1],
      tiles: [2],
      hoveredAxis: null,
      hoveredTile: null,
    },
    axisHandles: [arrow("none", 0), arrow("section", 20)],
    angleHandles: [angle("turn", 30), angle("ring", 0, { ring: true })],
    pivot: { point: [0, 0, 0], hovered: false, pickable: true },
  });
  // The ids run from the lowest target to the topmost. The arrow "none" has length 0 and gets no
  // id at all.
  const names = ["ring", "extrudeHandle", "moveTile", "moveHandle", "moveHandle", "section", "turn", "pivot"];
  expect(targetsOf(composed)).toEqual(names);
  expect(composed.pickBatches.every((batch) => "onTop" in batch && batch.onTop)).toBe(true);
});

it.each([
  [0, 12],
  [30, 30],
  [-30, -30],
  [-3, -12],
])("points an extrude of %i mm at %i mm", (distance, tip) => {
  // A short extrude still gets an arrow of 12 mm, on the side of its sign. With the origin at z =
  // 3, a distance of -3 puts the tip at 3 - 12 = -9, and one of 0 puts it at 15.
  const { pickBatches } = scene({ extrudeHandle: { origin: [1, 2, 3], normal: [0, 0, 1], distance, hovered: false } });
  const [line] = pickBatches;
  expect(line?.kind === "lines" && [...line.segments]).toEqual([1, 2, 3, 1, 2, 3 + tip]);
});

it("lets an arrow be taken hold of at the whole of its head", () => {
  const { pickBatches } = scene({ axisHandles: [arrow("section", 20)] });
  // Line batches have segments instead of positions, so this leaves the triangles of the heads.
  const heads = pickBatches.flatMap((batch) => ("positions" in batch ? [Array.from(batch.positions)] : []));
  // The arrow runs along z, so the greatest x among the corners is how far the head reaches to the
  // side.
  const reach = Math.max(...heads.flat().filter((_, index) => index % 3 === 0));
  // Its head is 6 mm long, and 0.45 times as wide to either side.
  expect(reach).toBeCloseTo(2.7);
});

it("draws angles from their reference", () => {
  // A segment takes six numbers, three for each end.
  const segments = (fields: Partial<SceneInputs>): readonly number[] =>
    linesOf(scene(fields)).map((batch) => batch.segments.length / 6);
  // The ring has 90 segments whatever its value. A value of 90 adds a second batch for the arc,
  // and a value of 0 adds none.
  expect(segments({ angleHandles: [angle("a", 90, { ring: true })] })).toEqual([90, 23]);
  expect(segments({ angleHandles: [angle("a", 0, { ring: true })] })).toEqual([90]);
  const [arc] = linesOf(scene({ angleHandles: [angle("a", 90)] }));
  // The last point is the reference direction turned by 90° about z, at the radius of 10 and not
  // at the reference's own length of 2.
  expect([...(arc?.segments.subarray(-3) ?? [])]).toEqual(near([0, 10, 0]));
});

const frame: PlaneFrame = { origin: [0, 0, 0], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] };

const datum = (featureId: string, fields: Partial<SceneDatum> = {}): SceneDatum => ({
  featureId,
  kind: "plane",
  frame,
  center: [0, 0, 5],
  size: 10,
  state: "normal",
  ...fields,
});

it("lets datums be picked, but no ghosts", () => {
  const composed = scene({
    datums: [datum("ghost", { ghost: true }), datum("axis", { kind: "axis", state: "selected" }), datum("plane")],
  });
  // The ghost comes first in the list but takes no id, so the axis gets 1, the plane 2, and 3 is
  // the next free one.
  expect(composed.pickTable.resolve(1)).toEqual({ kind: "datum", featureId: "axis" });
  expect(composed.pickTable.nextId).toBe(3);
  const [ghost, axis, plane] = linesOf(composed);
  // The ghost is drawn fainter than the plane. The plane's outline has four sides of six numbers
  // each, 24 in all.
  expect([ghost?.color[3], plane?.color[3], plane?.segments.length]).toEqual([0.55, 0.8, 24]);
  // The axis reaches its size of 10 to both sides of the centre at z = 5, so from -5 to 15.
  expect(axis).toMatchObject({ depthTest: false, segments: Float32Array.of(0, 0, -5, 0, 0, 15) });
  expect(axis && isIn(axis, colors.selection)).toBe(true);
});

const triangle: readonly Vec3[] = [
  [0, 0, 0],
  [10, 0, 0],
  [0, 10, 0],
];
/**
 * The line "bent" has a corner between its ends, so that a straight run from first to last point
 * differs from its curve. Both profiles cover the same triangle of 10 × 10 / 2 = 50.
 */
const sketch: EvaluatedSketch = {
  featureId: "sketch",
  frame,
  curves: [
    { entityId: "bent", kind: "line", construction: false, points: triangle },
    { entityId: "arc", kind: "arc", construction: true, points: triangle },
  ],
  profiles: ["inner", "outer"].map((key) => ({
    key,
    outline: triangle,
    holes: [],
    triangles: triangle.flat(),
    center: [1, 1, 0],
    area: 50,
  })),
};

it("lets tools choose which sketch curves can be picked", () => {
  const targets = (fields: Partial<SceneInputs>): readonly unknown[] =>
    targetsOf(scene({ sketches: [sketch], ...fields }));
  // Regions can be picked without any flag; curves need one.
  expect(targets({})).toEqual(["inner", "outer"]);
  expect(targets({ pickSketchCurves: true })).toEqual(["sketchCurve bent", "sketchCurve arc", "inner", "outer"]);
  const both = { pickSketchCurves: true, pickSketchLines: true };
  // With both flags the line is offered once, as a sketchLine, and moves from the front to the
  // very end. The arc stays a sketchCurve.
  expect(targets(both)).toEqual(["sketchCurve arc", "inner", "outer", "sketchLine bent"]);
  // An axis runs straight from its first point to its last. No region may be drawn over it.
  const axis = scene({ sketches: [sketch], ...both }).pickBatches.at(-1);
  // The corner at (10, 0, 0) is left out.
  expect(axis?.kind === "lines" && [...axis.segments]).toEqual([0, 0, 0, 0, 10, 0]);
});

const fillsOf = (fields: Partial<SceneInputs>) =>
  scene({ sketches: [sketch], ...fields }).frame.flat.filter((batch) => batch.kind === "meshRange");

/** Each profile is one triangle. */
const filled = (fields: Partial<SceneInputs>, color: Rgb, alpha: number): number =>
  fillsOf(fields)
    .filter((fill) => fill.color.join() === [...color, alpha].join())
    .reduce((sum, { triangleCount }) => sum + triangleCount, 0);

// An item without a region key stands for the whole sketch and so for both profiles.
it.each<[string, SelectionItem, number]>([
  ["a whole sketch", { kind: "sketchProfile", featureId: "sketch" }, 2],
  ["a region", { kind: "sketchProfile", featureId: "sketch", regionKey: "outer" }, 1],
  ["another sketch", { kind: "sketchProfile", featureId: "other" }, 0],
])("fills the profiles of %s", (_name, item, count) => {
  // The item is selected and hovered at once, and the selection's colour wins.
  expect(filled({ selection: [item], hover: item }, colors.selection, 0.18)).toBe(count);
  expect(filled({ hover: item }, colors.hover, 0.12)).toBe(count);
  // Profiles that the hover doesn't reach keep the faint outline colour: for one region that is 2
  // - 1 = 1 triangle.
  expect(filled({ hover: item }, colors.sketchOutline, 0.06)).toBe(2 - count);
});

it("makes nothing large anew when the pointer goes from one profile to the next", () => {
  const whole = { kind: "sketchProfile", featureId: "sketch" } as const;
  const arrays = (selection: readonly SelectionItem[], regionKey: string): readonly unknown[] =>
    scene({ sketches: [sketch], selection, hover: { ...whole, regionKey } }).frame.flat.map(
      (batch) => "positions" in batch && batch.positions,
    );
  // Tells for each batch of the second scene whether its array is the very same object as one in
  // the first. Equal numbers in a new array don't count.
  const kept = (selection: readonly SelectionItem[]): readonly boolean[] => {
    const before = arrays(selection, "inner");
    return arrays(selection, "outer").map((array) => before.includes(array));
  };
  // The curves and the fills; between them the outline of a region that is emphasised by itself.
  expect(kept([whole])).toEqual([true, true]);
  // Without a selection the hovered region has a fill apart from the other one, hence two fills.
  // With the whole sketch selected, as above, both regions share one fill and the hover adds
  // nothing.
  expect(kept([])).toEqual([true, false, true, true]);
  // The fills are ranges of triangles in one mesh, in the order of the profiles. A change of hover
  // only recolours ranges, so the large arrays can stay.
  expect(fillsOf({ hover: { ...whole, regionKey: "outer" } })).toMatchObject([
    { firstTriangle: 0, triangleCount: 1 },
    { firstTriangle: 1, triangleCount: 1, color: [...colors.hover, 0.12] },
  ]);
});
