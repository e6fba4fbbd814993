/*
 * Sweeps small profiles along known paths through the whole kernel and compares volumes, boxes,
 * centroids, edges and messages with values worked out by hand. The profile is drawn across the
 * origin and the path mostly sets out along y, so the plane of the profile is y = 0 in the paths'
 * coordinates. The tables cover shapes that must succeed, corners that may be refused but not
 * built wrongly, and input that must fail with a given message.
 */
import { describe, expect, it, vi } from "vitest";

import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import {
  arc,
  disc,
  polyline,
  SLANTED,
  spline,
  square,
  sweepStep,
  swept,
  WORLD,
  xz,
} from "#test/support/kernel/profile-steps.ts";
import { blockStep, showModel } from "#test/support/kernel/shown-model.ts";
import { circles, rectangle, together } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";
import { near } from "#test/support/values/near.ts";

const { PI, sin, cos } = Math;
type Fields = Partial<SweepFeature>;
/**
 * Its area is 16, so along the 60 of L it fills 960.
 */
const BAR = square(4);
const L = polyline([0, 0], [0, 30], [30, 30]);
/**
 * The second leg is as long as the first and turns off by PI / 36, which is 5°.
 */
const KINKED = polyline([0, 0], [0, 30], [30 * sin(PI / 36), 30 + 30 * cos(PI / 36)]);
/** That far from the profile. Its arc is drawn against the sense of the lines. */
const bent = (y: number): WrittenSketch => ({
  points: { a: [0, y], b: [0, 20 + y], center: [10, 20 + y], c: [10, 30 + y], d: [30, 30 + y] },
  curves: {
    first: { kind: "line", a: "a", b: "b" },
    bend: { kind: "arc", center: "center", start: "c", end: "b" },
    last: { kind: "line", a: "c", b: "d" },
  },
});
/**
 * The arc leaves the end of the line at a right angle, so the path has one sharp corner beside a
 * bend. Its length is 20 + 10 * PI.
 */
const HOOK = together(polyline([0, 0], [0, 20]), arc([0, 0], [20, 0], [0, 20]));
/**
 * Closed, with a corner at both ends of the line: 40 straight and 20 * PI round.
 */
const HALF_ROUND = together(polyline([0, -20], [0, 20]), arc([0, 0], [0, -20], [0, 20]));
/**
 * Passes through the origin, where the profile is, and is 40 * PI long.
 */
const RING = circles([-20, 0, 20]);
/** The mean area of a profile that grows evenly to twice its size. */
const DOUBLING = 7 / 3;

// With its centre on the path a profile fills its area times the path's length, mitred corners
// included. A round corner loses what a quarter disc of radius 2 lacks of its square, 4 - PI, over
// the height of 4. Growth multiplies the volume by the mean of (1 + t)², which is 7/3, also when
// it goes from the middle to both ends. A rod drawn before its path keeps the path's length,
// because the path slides back as a whole.
describe.each([WORLD, SLANTED])("$name", (stage) => {
  it.each<[string, WrittenSketch, WrittenSketch, Fields, volume: number]>([
    ["round a corner", BAR, L, {}, 960],
    ["round a rounded corner", BAR, L, { corner: "round" }, 960 - 4 * (4 - PI)],
    ["a rod round a corner", disc(2), L, { corner: "mitre" }, 240 * PI],
    ["a rod round a bend", disc(3), bent(0), {}, 9 * PI * (40 + 5 * PI)],
    ["a rod drawn before such a path", disc(3), bent(1.75), {}, 9 * PI * (40 + 5 * PI)],
    ["a rod drawn before an arc", disc(2), arc([20, 5], [20, 25], [0, 5]), {}, 40 * PI * PI],
    ["growing round a corner", BAR, L, { scale: 2 }, 960 * DOUBLING],
    ["twisted round a corner", BAR, L, { twist: 90 }, 960],
    ["twisted through a slight kink", BAR, KINKED, { twist: 90 }, 960],
    ["twisted once round", BAR, polyline([0, 0], [0, 50]), { twist: 360 }, 800],
    ["growing along a path drawn from its far end", BAR, polyline([0, 50], [0, 0]), { scale: 2 }, 800 * DOUBLING],
    ["growing along such an arc", BAR, arc([-20, 0], [-20, -20], [0, 0]), { scale: 2 }, 160 * PI * DOUBLING],
    [
      "growing from the middle",
      BAR,
      polyline([3, -20], [3, 30]),
      { scale: 2, profilePosition: "closestPoint" },
      800 * DOUBLING,
    ],
    [
      "from the nearer end of a path elsewhere",
      BAR,
      polyline([9, 9], [39, 49]),
      { profilePosition: "closestEndpoint" },
      800,
    ],
    ["parallel to itself", disc(2), spline([0, 0], [10, 20], [0, 50]), { orientation: "parallel" }, 200 * PI],
    ["round a ring", BAR, RING, {}, 640 * PI],
    ["twisted round a ring", BAR, RING, { twist: 90 }, 640 * PI],
    ["round a frame", BAR, rectangle([0, -10], 30, 30), {}, 1920],
    ["twisted along an arc", BAR, arc([-20, 0], [0, 0], [-20, -20]), { twist: 270 }, 480 * PI],
  ])("sweeps %s", { timeout: 120_000 }, async (_name, profile, path, fields, volume) => {
    const model = await showModel(...swept(stage, profile, path, fields));
    // Twisted and scaled sides get a wider tolerance than plain ones.
    expect(Math.abs(model.body("f").volume / volume - 1)).toBeLessThan(fields.scale || fields.twist ? 1e-3 : 1e-6);
  });
});

it.each<[string, WrittenSketch, WrittenSketch, volume: number]>([
  ["a rod along a hook", disc(2), HOOK, 4 * PI * (20 + 10 * PI)],
  ["a bar round a half circle", BAR, HALF_ROUND, 16 * (40 + 20 * PI)],
])("joins corners beside bends: %s", { timeout: 120_000 }, async (_name, profile, path, volume) => {
  const model = await showModel(...swept(SLANTED, profile, path));
  expect(model.body("f").volume / volume).toBeCloseTo(1, 3);
});

/**
 * Two quarter circles of radius 20 that meet at a right angle in b; together they are 20 * PI
 * long.
 */
const ARCH: WrittenSketch = {
  points: { a: [0, 0], b: [20, 20], c: [0, 40], right: [20, 0], left: [0, 20] },
  curves: {
    first: { kind: "arc", center: "right", start: "b", end: "a" },
    second: { kind: "arc", center: "left", start: "b", end: "c" },
  },
};
/**
 * The legs add up to 80. Tapering to half the size leaves the mean of (1 - t / 2)², which is 7/12.
 */
const STEPPED = polyline([0, 0], [0, 30], [20, 30], [20, 60]);
it.each([
  ["between arcs", ARCH, {}, 80 * PI * PI],
  ["of a rod that tapers", STEPPED, { scale: 0.5 }, 4 * PI * 80 * (7 / 12)],
])("refuses a corner %s rather than lose a leg at it", { timeout: 120_000 }, async (_name, path, fields, volume) => {
  // A failure becomes its text and a success its share of the expected volume, so one pattern can
  // accept either outcome. A body that lost a leg gives a smaller share and matches neither.
  const outcome = await showModel(...swept(SLANTED, disc(2), path, fields)).then(
    (model) => (model.body("f").volume / volume).toFixed(2),
    String,
  );
  expect(outcome).toMatch(/^1\.00$|Sweep/);
});

it("tries no other way round a corner once the library has crashed", async () => {
  const { BRepOffsetAPI_MakePipeShell: Pipe } = await loadKernelLibrary();
  // Only the first Build crashes. A second attempt would reach the real one, and the expected
  // message would not come through.
  vi.spyOn(Pipe.prototype, "Build").mockImplementationOnce(() => {
    throw new WebAssembly.RuntimeError("memory access out of bounds");
  });
  const session = await openKernelSession();
  await expect(session.evaluate(swept(WORLD, BAR, L))).rejects.toThrow("memory access out of bounds");
});

it("lays a lip along the rim of a body", async () => {
  const block = await showModel(blockStep("block", [-20, -20, -10], [20, 20, 0]));
  // The edges are named out of the order of their side numbers, and the path still has to run
  // round the rim.
  const edges = [2, 0, 3, 1].map((side) => block.edge("block", "block:top", `block:side:${side}`));
  const model = await block.with(
    ...WORLD.sketch("profile", rectangle([18, 0], 2, 3), xz()),
    sweepStep({ kind: "edges", edges }, { operation: "join" }),
  );
  // The block holds 40 * 40 * 10. The lip is 3 high and lies between squares of 40 and 36, which
  // adds 912.
  expect(model.body("block").volume).toBeCloseTo(16_000 + 3 * (40 ** 2 - 36 ** 2), 4);
});

// The near end is 2 from the profile and the far one 40, though only the latter lies at y = 0. The
// path slides back by 2, so the body starts at y = 0 and its last leg ends at y = 2.
it("starts at the near end, though only the far one reaches the profile's plane", async () => {
  const model = await showModel(...swept(WORLD, BAR, polyline([0, 2], [0, 30], [40, 30], [40, 0])));
  expect(model.box("f")).toEqual([near([-2, 0, -2], 6), near([42, 32, 2], 6)]);
});

it("turns and scales the far end, not the near one", async () => {
  const model = await showModel(
    ...swept(WORLD, rectangle([2, -1], 2, 2), polyline([0, 50], [0, 0]), { twist: 90, scale: 2 }),
  );
  // The path is drawn towards the profile, so it has to be turned round first: the start cap stays
  // as drawn, with its centre 3 from the path.
  expect(model.centroid("f", "f:start:0")).toEqual(near([3, 0, 0], 3));
  // Twice the size puts the centre 6 from the path, and the quarter turn brings it from x to -z.
  expect(model.centroid("f", "f:end:0")).toEqual(near([0, 50, -6], 2));
});

it("leaves lines for straight edges when the profile grows", async () => {
  const model = await showModel(...swept(WORLD, BAR, polyline([0, 0], [0, 40]), { scale: 30 }));
  // Four edges on each cap and four between them.
  expect(model.body("f").edges.map(({ curve }) => curve)).toEqual(Array.from({ length: 12 }, () => "line"));
});

it("keeps a later fillet on its edge when the path changes", async () => {
  const model = await showModel(...swept(WORLD, BAR, polyline([0, 0], [0, 30])));
  // The side at z = 2; the end cap's centroid is at z = 0.
  const top = model.body("f").faces.find(({ centroid }) => centroid[2] > 1.9)?.key ?? "";
  const rounded = await model.rounded("f", "f:end:0", top);
  const longer = swept(WORLD, BAR, polyline([0, 0], [0, 70])).find(({ id }) => id === "path") ?? {};
  expect((await rounded.edited("path", longer)).besideRound("f")).toEqual(rounded.besideRound("f"));
});

// The first arc has a radius of 1 under a bar that reaches 2 to each side, so its inner part would
// move backwards. The second path crosses its own first leg at y = 15. The one that starts at y =
// 35 would have to slide back by more than its last leg of 30.
it.each<[string, WrittenSketch, WrittenSketch, Fields]>([
  ["would run into itself", BAR, arc([-1, 0], [0, 0], [-1, 1]), {}],
  ["would run into itself", BAR, polyline([0, 0], [0, 30], [20, 30], [20, 15], [-20, 15]), {}],
  ["the path runs within the profile's plane", BAR, polyline([0, 0], [30, 0]), {}],
  ["the path runs within the profile's plane", disc(2), L, { orientation: "parallel" }],
  ["lies too far before the path", BAR, polyline([0, 35], [0, 65], [30, 65]), {}],
  ["A twist needs the profile normal to the path", BAR, L, { twist: 90, orientation: "parallel" }],
  ["closed path with sharp corners cannot close", BAR, rectangle([0, -10], 30, 30), { twist: 90 }],
  ["needs the profile at the start of the path", BAR, polyline([0, -10], [0, 30], [30, 30]), { twist: 90 }],
  ["The path does not cross the profile’s plane", BAR, polyline([0, 5], [0, 30]), { profilePosition: "intersection" }],
  [
    "Profiles with holes are not supported yet",
    together(BAR, disc(1)),
    L,
    { profile: { kind: "sketch", featureId: "profile" } },
  ],
])("says %j", async (message, profile, path, fields) => {
  await expect(showModel(...swept(WORLD, profile, path, fields))).rejects.toThrow(message);
});
