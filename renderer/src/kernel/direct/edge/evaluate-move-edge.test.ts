/*
 * Moves edges of small solids and compares the change in volume with a sum worked out by hand,
 * since a wrong hinge or cone would show there at once. Straight, circular and elliptical edges
 * take different ways through the code, so the cases cover each of them. Other tests look at what
 * a volume can't tell: names that stay, fillets that come back, and the messages of refused moves.
 * Most go through the feature, while the last calls the provider with a rotation.
 */
import { expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { requireDirectEditProvider } from "#kernel/operations/direct-edit-provider.ts";
import {
  blended,
  countersunk,
  drilled,
  editedPart,
  make,
  plate,
  ramp,
  withBoss,
} from "#test/support/kernel/edited-part.ts";
import { GrowingModel } from "#test/support/kernel/growing-model.ts";
import { extrudeStep, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";

const LOBE = { kind: "ellipse", center: "c", major: "major", minor: "minor" } as const;
const { PI } = Math;
const FRONT: Vec3 = [20, 0, 10];
/**
 * A point on the upper rim of the boss, which has radius 4 about (10, 15) and stands from z = 10
 * to z = 16.
 */
const BOSS: Vec3 = [10, 19, 16];
/**
 * The volume of a cone cut off between two radii; with equal radii it is a cylinder, so frustum(4,
 * 4, 6) would be 96π.
 */
const frustum = (from: number, to: number, height: number) => (PI * height * (from ** 2 + from * to + to ** 2)) / 3;
/** A cylinder of radius 5 about (20, 15), cut off by the top of the ramp. */
const stump = () => make.cut(ramp(), make.cut(make.box([40, 30, 30]), make.cylinder(5, 30, [20, 15, 0])));

// Growth is the new volume less the old. Moving the front edge up by 2 adds a wedge of 2 × 30 / 2
// × 40 = 1200, less 9π for the hole, which sits where the top has risen by 1. In the inward case
// the 5 along the edge counts for nothing; 3 back takes 15 off the section and 2 down takes 30.
it.each<[string, () => TopoDS_Shape, Vec3, vector: Vec3, growth: number]>([
  ["up", drilled, FRONT, [0, 0, 2], 1200 - 9 * PI],
  ["forward", drilled, FRONT, [0, -2, 0], 400],
  ["inwards and along itself", plate, FRONT, [5, 3, -2], -40 * (15 + 30)],
  ["of a boss outwards", withBoss, BOSS, [0, 1, 0], frustum(4, 5, 6) - 96 * PI],
  ["of a boss up", withBoss, BOSS, [0, 0, 2], 32 * PI],
  ["of a hole outwards", drilled, [10, 18, 10], [0, 1, 0], 90 * PI - frustum(3, 4, 10)],
  [
    "between a countersink and its hole down",
    countersunk,
    [10, 17, 8],
    [0, 0, -1],
    frustum(2, 4, 2) + 4 * PI - frustum(2, 4, 3),
  ],
  [
    "below the chamfer of a boss down",
    () => blended("chamfer", withBoss(), 1, [10, 19, 16], [10, 11, 16]),
    [10, 19, 15],
    [0, 0, -1],
    frustum(4, 3, 2) - 16 * PI - frustum(4, 3, 1),
  ],
  ["that is an ellipse along its cylinder", stump, [20, 20, 15], [0, 0, 2], 50 * PI],
])("moves an edge %s", async (_case, solid, point, vector, growth) => {
  const part = editedPart(solid());
  expect(await part.grow("moveEdge", { edge: part.edge(...point), vector })).toBeCloseTo(growth, 2);
  // The edge has to be found at its new place, with a key that holds no name made up for a new
  // face.
  expect(part.edge(...vecAdd(point, vector)).key).not.toContain("z:");
});

it("makes a cone a cylinder again", async () => {
  const part = editedPart(withBoss());
  const grown = await part.grow("moveEdge", { edge: part.edge(...BOSS), vector: [0, 1, 0] });
  const edge = part.edge(10, 20, 16);
  // The rim now has radius 5, so dividing by 5 gives a move of length 1 from the midpoint to the
  // axis. The direction has to come from the midpoint, as that decides whether a rim grows or
  // shrinks.
  const inwards = edge.signature.midpoint.map((value, axis) => (([10, 15, 16][axis] ?? 0) - value) / 5);
  expect(await part.grow("moveEdge", { edge, vector: inwards })).toBeCloseTo(-grown, 4);
});

it("widens the rim of a boss with a slot across it, and leaves its foot", async () => {
  // The slot is 3 deep, so the wall also has arcs at z = 13; the cone must still hinge on the foot
  // at z = 10.
  const part = editedPart(make.cut(withBoss(), make.box([10, 1, 3], [5, 14.5, 13])));
  await part.grow("moveEdge", { edge: part.edge(...BOSS), vector: [0, 1, 0] });
  expect([part.edge(10, 20, 16), part.edge(10, 19, 10)].map(({ signature }) => signature.curve)).toEqual([
    "circle",
    "circle",
  ]);
});

it("keeps the fillet at the far side of a face", async () => {
  const part = editedPart(blended("fillet", plate(), 2, [20, 30, 10]));
  await part.grow("moveEdge", { edge: part.edge(...FRONT), vector: [0, 0, 2] });
  // The top has to hinge on the sharp edge at y = 30, under the fillet: a rise of 2 at y = 0 is
  // then 1 at y = 15.
  expect(part.face(20, 15, 11).key).toBe("top");
  expect(part.face(20, 30, 1).key).toBe("back");
  expect(part.keys()).toContain("round");
});

it("bends a round face after an ellipse", async () => {
  const part = editedPart(stump());
  const growth = await part.grow("moveEdge", { edge: part.edge(20, 20, 15), vector: [0, 1, 0] });
  // Every section is only shifted.
  expect(Math.abs(growth)).toBeLessThan(5);
  // The largest y of the body: the cylinder reached 15 + 5 = 20 before its upper end moved by 1.
  const [, [, back]] = part.context.boundsOf(part.body.shape);
  expect(back).toBeCloseTo(21, 1);
}, 120_000);

it("leaves the body alone when the edge only runs along itself", async () => {
  const part = editedPart(plate());
  const { shape } = part.body;
  await part.grow("moveEdge", { edge: part.edge(...FRONT), vector: [5, 0, 0] });
  // The very same shape object must remain, not merely an equal one.
  expect(part.body.shape).toBe(shape);
});

// The plate is 30 deep, so 31 is too far; a rim of radius 4 shrinks to 0; and the lower rim of the
// countersink, raised from z = 8 to z = 10, lands on the upper one.
it.each<[string, () => TopoDS_Shape, Vec3, Vec3]>([
  ["The move goes past the far side of the", plate, FRONT, [0, 31, 1]],
  ["The move shrinks the round edge to nothing; move less", withBoss, BOSS, [0, -4, 0]],
  ["The move goes past the far side of the round face; move less", countersunk, [10, 17, 8], [0, 0, 2]],
])('answers "%s"', async (message, solid, point, vector) => {
  const part = editedPart(solid());
  await expect(part.grow("moveEdge", { edge: part.edge(...point), vector })).rejects.toThrow(message);
});

it("survives a face that leaves its free-form neighbour", async () => {
  const lobe = {
    points: { c: [27.9, 2.8], major: [32.6631397, 0.05], minor: [28.2, 3.3196152] },
    curves: { e: LOBE },
  } as const;
  const model = new GrowingModel(
    sketchStep("outline", together(rectangle([5, 5], 20, 12), lobe)),
    extrudeStep("b", "outline", { distance: 36.3 }),
  );
  const part = editedPart(model.body("b").shape);
  // Lifting the edge at x = 5 slides the wall there within itself but tilts the bottom, which also
  // borders the elliptical wall.
  const move = part.grow("moveEdge", { edge: part.edge(5, 11, 0), vector: [0, 0, 9.6] });
  await expect(move).rejects.toThrow("The tilted faces do not meet their neighbours any more");
});

it("turns an edge for other steps", async () => {
  const turn = async (degrees: number) => {
    const { context, state, body, edge } = editedPart(plate());
    const steps = [{ kind: "rotate", point: [0, 0, 10], axis: [0, -1, 0], angle: (degrees * PI) / 180 }] as const;
    await requireDirectEditProvider(context).moveEdge(context, state, body, edge(...FRONT), steps, "z");
    return context.volumeOf(body.shape) - 12_000;
  };
  // The edge turns about its end at x = 0, so the top rises evenly along x, by 20 × tan 10° on
  // average over its area of 1200; that is about 4232.
  expect(await turn(10)).toBeCloseTo(1200 * 20 * Math.tan(PI / 18), 4);
  await expect(turn(85)).rejects.toThrow("A face at the edge would turn by more than 80°; move less");
});
