/* oxlint-disable no-await-in-loop -- a kernel answers one question after the other */
import { beforeAll, expect, it, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { axisAngleMatrix, columnMatrixOf, transformPointBy, UNIT_MATRIX } from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { transformation } from "#kernel/library/transformation.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { ClearanceRequest } from "#kernel/protocol/measuring.ts";
import type { KernelSession } from "#kernel/session/kernel-session.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";

import { measureClearance } from "./clearance.ts";
import { measureDistance } from "./distance.ts";

/**
 * Shared by all tests here, so a result measured in one may be recalled in a later one.
 */
let session: KernelSession;
beforeAll(async () => {
  session = await openKernelSession({ operations: { measureClearance, measureDistance } });
});

const AB = { a: "a", b: "b" };
const BA = { a: "b", b: "a" };
/**
 * Asks for bounds from the meshes instead of exact values. Tests spread it into a request and
 * leave it out to get the exact answer.
 */
const VOLUME_MODE = { meshBound: { maxVolume: 5, overlapAbove: 0.01 } };
const cube =
  (size: number, corner?: Vec3): MakeShape =>
  ({ box }) =>
    box([size, size, size], corner);
const shifted = (t: Vec3) => columnMatrixOf({ m: UNIT_MATRIX, t });
/**
 * One body of two separate solids, 20 apart along x. It shows whether a query looks at each solid
 * and not just at the first.
 */
const twoCubes: MakeShape = ({ box }, oc) => compoundOf(oc, [box([10, 10, 10], [-30, 0, 0]), box([10, 10, 10])]);
/**
 * Its top lies at z = 0, so the height of a ball's centre less its radius is the gap.
 */
const plate: MakeShape = ({ box }) => box([60, 60, 5], [-30, -30, -5]);

/**
 * Measures a and b unless the request names other pairs, and hands back the first result only. A
 * pair that was skipped is an error here, not an undefined result.
 */
async function measure(steps: readonly FeatureRecord[], request: Partial<ClearanceRequest> = {}) {
  const [pair] = (await session.measureClearance(steps, { pairs: [AB], ...request })).pairs;
  if (!pair) throw new Error("Nothing was measured");
  return pair;
}

// The volumes follow from the corners: a cube shifted by [8, 3, 4] shares 2 × 7 × 6 = 84. A cube
// inside another touches none of its faces, yet must count as overlap with distance 0, while one
// in a cavity is clear by 8 - 5 = 3. The hair of 0.0003 must not pass for contact. The pressed pin
// shares a thin tube along the 5 of the bore, not along its own 9.
it.each<[string, MakeShape, MakeShape, relation: string, distance: number, volume: number]>([
  ["cubes side by side", cube(10), cube(10, [15, 2, 3]), "clear", 5, 0],
  ["cubes a hair apart", cube(10), cube(10, [10.0003, 0, 0]), "clear", 0.0003, 0],
  ["cubes that rest on each other", cube(10), cube(10, [10, 2, 3]), "contact", 0, 0],
  ["crossing cubes", cube(10), cube(10, [8, 3, 4]), "overlap", 0, 2 * 7 * 6],
  ["cubes shifted along their sides", cube(10), cube(10, [9, 0, 0]), "overlap", 0, 100],
  ["a cube and its twin", cube(10), cube(10), "overlap", 0, 1000],
  ["a cube in a cube", cube(10), cube(2, [3, 3, 3]), "overlap", 0, 8],
  ["a cube in one of two solids", twoCubes, cube(2, [3, 3, 3]), "overlap", 0, 8],
  ["one of two solids in a cube", twoCubes, cube(14, [-2, -2, -2]), "overlap", 0, 1000],
  [
    "a cube in a cavity",
    ({ cut, box }) => cut(box([20, 20, 20]), box([10, 10, 10], [5, 5, 5])),
    cube(2, [8, 8, 8]),
    "clear",
    3,
    0,
  ],
  [
    "a pin in a wider bore",
    ({ cut, box, cylinder }) => cut(box([20, 20, 5], [-10, -10, 0]), cylinder(4, 5)),
    ({ cylinder }) => cylinder(3.8, 9),
    "clear",
    0.2,
    0,
  ],
  [
    "a pin pressed into a bore",
    ({ cut, box, cylinder }) => cut(box([20, 20, 5], [-10, -10, 0]), cylinder(4, 5)),
    ({ cylinder }) => cylinder(4.1, 9),
    "overlap",
    0,
    5 * Math.PI * (4.1 ** 2 - 16),
  ],
])("judges %s, exactly and by bounds", async (_name, a, b, relation, distance, volume) => {
  // Either body may come first: the relation, distance and volume must not depend on the order.
  for (const pair of [AB, BA]) {
    const steps = shapeSteps({ a, b });
    const bounded = await measure(steps, { pairs: [pair], ...VOLUME_MODE });
    const exact = await measure(steps, { pairs: [pair] });
    expect(exact).toMatchObject({
      relation,
      distance: expect.closeTo(distance, 6),
      overlapVolume: expect.closeTo(volume, 3),
    });
    expect(bounded.relation).toBe(relation);
    // A bound may fall short of the true distance or volume but must not exceed it; only the
    // relation has to agree. The small extras allow for rounding.
    expect(bounded.distance).toBeLessThanOrEqual(distance + 1e-9);
    expect(bounded.overlapVolume).toBeLessThanOrEqual(volume + 1e-3);
  }
});

it("tells where the middle of half a ball is that lies in a block", async () => {
  // The block starts at x = 900, right through the ball's centre, so it holds half the ball: 2/3 ×
  // π × 8³. The centroid of a half ball lies 3/8 of the radius from the cut, here 3, hence 903.
  // Being far from the origin, a centre given relative to the ball would show.
  const pair = await measure(shapeSteps({ a: ({ ball }) => ball(8, [900, 700, 500]), b: cube(20, [900, 690, 490]) }));
  expect(pair.overlapVolume).toBeCloseTo((1024 / 3) * Math.PI, 3);
  expect(pair.overlapCenter).toEqual([903, 700, 500].map((place) => expect.closeTo(place, 4)));
});

it("settles clear, touching and crossing cubes on their meshes, and recalls a bound after a small shift", async () => {
  const steps = shapeSteps({ a: cube(10), b: cube(10, [20, 2, 3]) });
  const at = (x: number) => measure(steps, { poses: { a: shifted([x, 0, 0]) }, ...VOLUME_MODE });
  const first = await at(0);
  expect(first).toMatchObject({ relation: "clear", bound: true });
  expect(first.distance).toBeGreaterThan(3);
  // One step nearer takes exactly 1 off the bound and leaves pointA where it was, although the
  // body moved. This is the recalled bound less the shift, not a new one.
  expect(await at(1)).toMatchObject({ distance: first.distance - 1, pointA: first.pointA });
  expect(await at(10)).toMatchObject({ relation: "contact", overlapVolume: 0, bound: true });
  // The cubes really share 4 × 8 × 7 = 224. The bound stops just past the overlapAbove of 0.01,
  // which is enough to settle the relation.
  expect(await at(14)).toMatchObject({ relation: "overlap", overlapVolume: expect.closeTo(0.0103, 4), bound: true });
});

const bored: MakeShape = ({ cut, box, cylinder }) => cut(box([20, 20, 5], [-10, -10, 0]), cylinder(4, 5));
/**
 * A pin of radius 4 and height 5 whose upper rim narrows to 3 over the last 1, made by turning its
 * outline around the z axis.
 */
const bevelled: MakeShape = (_, oc) =>
  turnOf(
    oc,
    polygonFace(oc, [
      [0, 0, 0],
      [4, 0, 0],
      [4, 0, 4],
      [3, 0, 5],
      [0, 0, 5],
    ]),
    [0, 0, 0],
    [0, 0, 1],
  );

// The way is the shift that body a makes. Pins of the bore's own radius touch its wall all along
// and must still count as free when they slide along the axis. In the last case the cube starts at
// y = 0 and ends at 50, clear of the other at 20 to 30 both times, so looking at the two ends
// alone would miss the hit.
it.each<[string, MakeShape, MakeShape, way: Vec3, isFree: boolean]>([
  ["a pin out of a longer bore", ({ cylinder }) => cylinder(4, 2), bored, [0, 0, 30], true],
  ["a bevelled pin out of its bore", bevelled, bored, [0, 0, 30], true],
  ["a pin that leans out of its bore", ({ cylinder }) => cylinder(4, 5), bored, [3, 0, 30], false],
  ["a pin through the side of its bore", ({ cylinder }) => cylinder(4, 5), bored, [30, 0, 0], false],
  ["a cube along another", cube(10), cube(10, [10, 0, 0]), [0, 25, 0], true],
  ["a cube through one that is further on", cube(10), cube(10, [0, 20, 0]), [0, 50, 0], false],
])("knows whether the way is free: %s", async (_name, a, b, way, isFree) => {
  // Both are turned and far from where they were modelled.
  const m = axisAngleMatrix([1, 2, 3], 0.7);
  // Both bodies get the same pose, so they lie to each other as modelled.
  const pose = columnMatrixOf({ m, t: [50, -20, 30] });
  // A way is a direction with a length, so it is turned with the bodies but not moved along with
  // them.
  const turned = transformPointBy({ m, t: [0, 0, 0] }, way);
  const pair = await measure(shapeSteps({ a, b }), { ...VOLUME_MODE, poses: { a: pose, b: pose }, way: turned });
  // Anything but true, undefined included, counts as not free.
  expect(pair.isWayFree === true).toBe(isFree);
});

/** Four numbers between 0 and 1 each, evenly spread. */
const turns = (count: number) =>
  Array.from(
    { length: count },
    (_, n) => [(n * Math.SQRT2) % 1, (n * Math.sqrt(3)) % 1, (n * Math.sqrt(5)) % 1, (n * Math.sqrt(7)) % 1] as const,
  );

it("finds a ball pressed into a plate however it is turned", async () => {
  const steps = shapeSteps({ a: ({ ball }) => ball(5), b: plate });
  // Turning a ball leaves its shape alone but moves its poles and seam, so the lowest point falls
  // on ever different parameters.
  for (const [direction, tilt] of turns(40)) {
    // Near a pole, where the library alone misses the lowest point.
    const m = axisAngleMatrix([Math.cos(7 * direction), Math.sin(7 * direction), 0], 0.7 * tilt);
    const at = (height: number) =>
      measure(steps, { poses: { a: columnMatrixOf({ m, t: [1, 2, height] }) }, overlap: false });
    // With radius 5 and the plate's top at 0, a centre at 4.9 reaches 0.1 into the plate, and one
    // at 5.3 leaves a gap of 0.3.
    expect((await at(4.9)).relation).not.toBe("clear");
    expect((await at(5.3)).distance).toBeCloseTo(0.3, 6);
  }
});

/**
 * A circle of radius 3 around [8, 0, 0], standing upright and turned around the z axis: a torus
 * with radii 8 and 3.
 */
const ring: MakeShape = (_, oc) => {
  const circle = new oc.gp_Circ(new oc.gp_Ax2(new oc.gp_Pnt(8, 0, 0), new oc.gp_Dir(0, 1, 0)), 3);
  const wire = new oc.BRepBuilderAPI_MakeWire(new oc.BRepBuilderAPI_MakeEdge(circle).Edge()).Wire();
  return turnOf(oc, new oc.BRepBuilderAPI_MakeFace(wire, true).Face(), [0, 0, 0], [0, 0, 1]);
};
/**
 * Signed distance to the ring's surface, negative inside the tube. The point [14, 0, 0] is 6 from
 * the tube's centre line and so 3 from the ring.
 */
const toRing = ([x, y, z]: Vec3) => Math.hypot(Math.hypot(x, y) - 8, z) - 3;
/**
 * Radius 6 at z = 0, with its tip at height 9.
 */
const cone: MakeShape = (_, oc) =>
  turnOf(
    oc,
    polygonFace(oc, [
      [0, 0, 0],
      [6, 0, 0],
      [0, 0, 9],
    ]),
    [0, 0, 0],
    [0, 0, 1],
  );

it("finds a ring and a cone no farther apart than points on them are", { timeout: 180_000 }, async () => {
  const unmoved = shapeSteps({ a: ring, b: cone });
  // In the first pose the library alone answers 0.1 mm too much.
  for (const [p, q, r, s] of [[0.3848, 0.5167, 0.0689, 0.3948] as const, ...turns(3)]) {
    const pose = { m: axisAngleMatrix([p - 0.5, q - 0.5, r - 0.5], 360 * s), t: [22, 6 * q, 10 * p - 5] } as const;
    // The same cone with the pose built into its geometry, to compare with the one that is posed
    // only in the request.
    const moved: MakeShape = (solids, oc) =>
      new oc.BRepBuilderAPI_Transform(cone(solids, oc), transformation(oc, pose), true, false).Shape();
    const steps = shapeSteps({ a: ring, b: moved });
    // From the points of the cone's rim and its tip the distance to the ring has a closed form.
    const rim = Array.from({ length: 3600 }, (_, n): Vec3 => [6 * Math.cos(n / 573), 6 * Math.sin(n / 573), 0]);
    // The bodies can't be farther apart than the ring is from any single point of the cone, so the
    // least of these is an upper limit. Dividing 3600 steps by 573 goes once around the rim.
    const atMost = Math.min(...[...rim, [0, 0, 9] as const].map((point) => toRing(transformPointBy(pose, point))));
    const posed = await measure(unmoved, { poses: { b: columnMatrixOf(pose) } });
    const { distance } = await session.measureDistance(
      steps,
      { kind: "face", bodyId: "a", faceKey: "a:0" },
      { kind: "body", bodyId: "b" },
    );
    expect(posed.distance).toBeLessThan(atMost + 1e-5);
    expect(posed.distance).toBeCloseTo(distance, 4);
    // The nearest point on the cone comes back in its posed place, so its own distance to the ring
    // must be the one reported.
    expect(toRing(posed.pointB)).toBeCloseTo(posed.distance, 5);
  }
});

it("never bounds a distance too high or an overlap wrongly, in any pose", { timeout: 180_000 }, async () => {
  const steps = shapeSteps({
    a: ({ fuse, cylinder, ball }) => fuse(cylinder(2, 12, [0, 0, -6]), ball(4, [0, 0, 6])),
    b: ({ cut, box, cylinder }) => cut(box([24, 24, 4], [-12, -12, -2]), cylinder(7, 4, [0, 0, -2])),
  });
  // Collects what the poses lead to, so that the last check can tell whether they covered both
  // clear and overlapping bodies.
  const relations = new Set<string>();
  for (const [p, q, r, s] of turns(40)) {
    const poses = {
      a: columnMatrixOf({ m: axisAngleMatrix([p - 0.5, q - 0.5, 0.1], 3 * s), t: [8 * q - 4, 8 * p - 4, 14 * r - 7] }),
      b: columnMatrixOf({ m: axisAngleMatrix([1, 2, 3], q), t: [1, 0, r] }),
    };
    const [bounded, exact] = [await measure(steps, { poses, ...VOLUME_MODE }), await measure(steps, { poses })];
    relations.add(exact.relation);
    expect(bounded.distance).toBeLessThanOrEqual(exact.distance + 1e-9);
    // A bound that finds an overlap gives a volume the true one must reach; otherwise it gives one
    // the true volume must not exceed. So the roles swap with the relation. NaN makes a missing
    // volume fail, as no comparison with it holds.
    const [low, high] = bounded.relation === "overlap" ? [bounded, exact] : [exact, bounded];
    expect(low.overlapVolume).toBeLessThanOrEqual((high.overlapVolume ?? NaN) + 1e-4);
    // The meshes may call a narrow gap contact, but not one wider than 0.1.
    expect(bounded.relation === "contact" && exact.distance > 0.1).toBe(false);
  }
  expect([...relations]).toEqual(expect.arrayContaining(["clear", "overlap"]));
});

const gear = (id: string, x: number, rotation: number) =>
  partStep("gear", { id, teeth: 9, bore: 0, center: [x, 0, 0], rotation });
const screw = partStep("fastener", {
  id: "a",
  part: "screw",
  size: "M6",
  length: 12,
  thread: "modelled",
  center: [50, 9, 4],
});

/** Upside down beside another one, into whose thread its own reaches. */
const upsideDown = columnMatrixOf({ m: axisAngleMatrix([1, 0, 0], Math.PI), t: [5.1, 18, -13] });

// Bodies made by partStep are named "body:a", those of shapeSteps plainly "b", so each row names
// its second body and the poses are keyed the same way.
it.each([
  ["between gears", [gear("a", 0, 7), gear("b", 23, 4)], "body:b", {}, 1.61392538],
  ["between a thread and a plate", [screw, ...shapeSteps({ b: plate })], "b", {}, 15],
  ["between threads that almost touch", [screw, { ...screw, id: "b" }], "body:b", { "body:b": upsideDown }, 0.00971815],
])(
  "finds the gap %s where comparing all their faces does",
  { timeout: 60_000 },
  async (_name, steps, b, poses, gap) => {
    const { relation, distance } = await measure(steps, { pairs: [{ a: "body:a", b }], poses });
    expect([relation, distance]).toEqual(["clear", expect.closeTo(gap, 5)]);
  },
);

it("tells by their meshes that threads overlap, which takes the library seconds", async () => {
  const library = await loadKernelLibrary();
  // The spy still lets the search run. It only counts the calls, and none may happen, as the
  // meshes have to settle this pair.
  const search = vi.spyOn(library.BRepExtrema_DistShapeShape.prototype, "Perform");
  // The same turn as upsideDown but 1.1 nearer along x, which takes the threads from almost
  // touching to crossing.
  const poses = { "body:b": columnMatrixOf({ m: axisAngleMatrix([1, 0, 0], Math.PI), t: [4, 18, -13] }) };
  const pairs = [{ a: "body:a", b: "body:b" }];
  const found = await measure([screw, { ...screw, id: "b" }], { pairs, poses, overlap: false });
  expect(found).toMatchObject({ relation: "overlap", distance: 0 });
  expect(search).not.toHaveBeenCalled();
  // The spy sits on the library's prototype and would otherwise go on counting calls in later
  // tests.
  search.mockRestore();
});

it("measures a pair once, whatever is edited elsewhere", async () => {
  const steps = shapeSteps({ a: cube(10), b: cube(10, [8, 3, 4]) });
  const first = await measure(steps);
  const library = await loadKernelLibrary();
  // Placed after the first measurement, so that its own calls don't count. The one computes shared
  // volumes, the other distances.
  const calls = [
    vi.spyOn(library, "BRepAlgoAPI_Common"),
    vi.spyOn(library.BRepExtrema_DistShapeShape.prototype, "Perform"),
  ];
  // A third body changes the model but neither a nor b, so the answer must be recalled. Only the
  // time may differ.
  const again = await measure([...steps, ...shapeSteps({ c: cube(3) })]);
  expect(again).toEqual({ ...first, ms: expect.any(Number) });
  for (const call of calls) expect(call).not.toHaveBeenCalled();
  // A new pose has to be computed. This also proves that the spies would have noticed a call
  // before.
  await measure(steps, { poses: { b: shifted([1, 0, 0]) } });
  for (const call of calls) expect(call).toHaveBeenCalled();
});

it("keeps to its budget, and refuses missing bodies and poses that scale", async () => {
  const steps = shapeSteps({ a: cube(10), b: cube(10, [20, 0, 0]) });
  // Even a budget of 0 lets the first pair through; what is left comes back as skipped instead of
  // failing.
  expect(await session.measureClearance(steps, { pairs: [AB, BA], budgetMs: 0 })).toMatchObject({
    pairs: [AB],
    skipped: [BA],
  });
  await expect(measure(steps, { pairs: [{ a: "x", b: "y" }] })).rejects.toThrow('Missing body "x"');
  // Replaces the leading 1 of the unit matrix, which stretches the body by 1% along x.
  const poses = { a: shifted([0, 0, 0]).with(0, 1.01) };
  await expect(measure(steps, { poses, meshBound: {} })).rejects.toThrow("A body pose must be a rigid transform");
});

it("measures between points, bodies, faces and edges", async () => {
  const steps = shapeSteps({ a: cube(10), b: twoCubes });
  const [body] = (await session.evaluate(steps)).bodies;
  // The top's centroid is at z = 10, those of the side faces at 5, so only the top passes.
  const top = body?.faces.findIndex(({ centroid }) => centroid[2] > 9) ?? -1;
  // The edge along y at x = 0 and z = 0. From [3, 4, 4] it is 3 away in x and 4 in z, hence the
  // distance of 5 below.
  const edgeKey = body?.edges.find(({ midpoint: [x, , z] }) => x === 0 && z === 0)?.key ?? "";
  const from = { kind: "point", point: [3, 4, 4] } as const;
  const to = (target: Parameters<KernelSession["measureDistance"]>[1]) => session.measureDistance(steps, from, target);
  expect(await to({ kind: "face", bodyId: "a", faceKey: `former:${top}` })).toEqual({
    distance: 6,
    pointA: [3, 4, 4],
    pointB: [3, 4, 10],
  });
  expect(await to({ kind: "edge", bodyId: "a", edgeKey })).toMatchObject({ distance: 5 });
  expect(await to({ kind: "point", point: [3, 4, 6] })).toMatchObject({ distance: 2 });
  // The point lies inside one of the two solids, and the inside counts as part of the body: 0, not
  // the way to the nearest face.
  expect(await to({ kind: "body", bodyId: "b" })).toMatchObject({ distance: 0 });
  await expect(to({ kind: "face", bodyId: "a", faceKey: "gone" })).rejects.toThrow('Missing face "gone"');
  await expect(to({ kind: "edge", bodyId: "a", edgeKey: "gone" })).rejects.toThrow('Missing edge "gone"');
});
