/** Direct edits in a whole session, on a part from a STEP file whose hole and boss are two halves each. */
import { expect, it } from "vitest";

import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { placementMatrix, transformPointBy } from "#foundation/geometry/placement.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { writeIges } from "#kernel/exchange/iges/write-iges.ts";
import { transformation } from "#kernel/library/transformation.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { blended, drilled, halvedRod, make, plate, ramp, unmerged } from "#test/support/kernel/edited-part.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { faceRef } from "#test/support/kernel/solid-steps.ts";

/**
 * The expected volumes below are worked out by hand from plain sections, so they check the kernel
 * against geometry and not against itself.
 */
const { PI } = Math;

/** The plate with a hole of radius 3 at (10, 15) and a boss of radius 4 and height 6 at (30, 15); beside it a slope. */
const imported = importOfSolids(
  unmerged("fuse", drilled(), halvedRod([30, 15, 10], 4, 6)),
  make.placed(ramp(), [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 50, -2, 1]),
);
/**
 * The session and the first evaluation are shared. Each test passes its whole list of steps again,
 * so an edit in one doesn't alter the part in another.
 */
const session = await openKernelSession();
const start = await session.evaluate([imported]);

/** The face whose centre lies nearest. */
function face(...point: Vec3) {
  // Keys are looked up by place, since the names that the import gives aren't known here. The
  // body's id goes along, because the part has two bodies.
  const all = start.bodies.flatMap(({ id, faces }) => faces.map(({ key, centroid }) => ({ id, key, centroid })));
  const [nearest] = all.toSorted((a, b) => vecDistance(a.centroid, point) - vecDistance(b.centroid, point));
  return faceRef(start, nearest?.id ?? "", nearest?.key ?? "");
}

/**
 * The middle of a half cylinder's surface lies 2r/PI from its axis: 1.91 for the hole of radius 3,
 * so near y = 16.91 and 13.09, which 17 and 13 tell apart. The boss ends at 10 + 6 = 16.
 */
const [north, south, top, bossTop] = [face(10, 17, 5), face(10, 13, 5), face(20, 15, 10), face(30, 15, 16)];
const plateIn = ({ bodies }: EvaluationResult) => bodies.find(({ id }) => id === top.bodyId);

/**
 * The point is the middle of one half of the upper rim: 3 beyond the axis at y = 15, hence y = 18.
 * An edge is picked with its signature as well as its key.
 */
function rimOfHole() {
  const edge = plateIn(start)?.edges.find(({ midpoint }) => vecDistance(midpoint, [10, 18, 10]) < 1e-3);
  if (!edge) throw new Error("The hole has no rim");
  const { key, curve, midpoint, length, direction } = edge;
  return { bodyId: top.bodyId, key, signature: { curve, midpoint, length, direction } };
}

/**
 * The plate's 40 by 30, less the hole's 9 PI and the boss's 16 PI.
 */
const TOP_AREA = 1200 - 25 * PI;
/** Later steps, written before the edit was: they make the hole a radius of 2, or the boss higher by 1. */
const narrower = { faces: [south], mode: "radius", distance: 2 };
/**
 * The offset goes along the face's normal. On a slope of 1 in 4 it lifts the boss by hypot(1,
 * 0.25) = 1.03, which is why that case expects a little more than 16 PI.
 */
const higher = { faces: [bossTop], distance: 1 };
/**
 * The top turns about its edge at y = 0. Hole and boss are both centred on y = 15, so the mean
 * rise is 15 * tan(5°) = 1.31 over the plate's top and over the hole alike.
 */
const turn = { point: [0, 0, 10], axis: [1, 0, 0], angle: 5 };

// Each growth is that of the plate alone. Widening the hole from 3 to 4 takes (16 - 9) * 10 PI =
// 70 PI, and narrowing it to 2 then gives back (16 - 4) * 10 PI = 120 PI. Moving the rim by 1
// makes a cone of radius 3 below and 4 above: 10 PI / 3 * (9 + 12 + 16) = 370 PI / 3, which is 100
// PI / 3 more than the 90 PI of the hole.
it.each<[string, kind: string, fields: object, growth: number, later: object, laterGrowth: number]>([
  ["offsets the top", "offsetFace", { faces: [top], distance: 2 }, 2 * TOP_AREA, narrower, 12 * 5 * PI],
  ["widens the hole", "offsetFace", { faces: [north], distance: -1 }, -70 * PI, narrower, 120 * PI],
  ["moves the hole", "moveFace", { face: north, vector: [8, 5, 0] }, 0, narrower, 50 * PI],
  ["moves the boss", "moveFace", { face: face(30, 17.5, 13), vector: [-5, 5, 1] }, 16 * PI, higher, 16 * PI],
  [
    "turns the top",
    "moveFace",
    { face: top, vector: [0, 0, 0], rotation: turn },
    TOP_AREA * 15 * Math.tan(PI / 36),
    narrower,
    5 * PI * (10 + 15 * Math.tan(PI / 36)),
  ],
  [
    "puts the top of the boss onto the slope",
    "replaceFace",
    { faces: [bossTop], target: face(20, 65, 13), follow: true },
    -0.5 * 16 * PI,
    higher,
    16 * PI * Math.hypot(1, 0.25),
  ],
  ["deletes the hole", "deleteFace", { faces: [north, south] }, 90 * PI, { faces: [top], distance: 1 }, 1200 - 16 * PI],
  ["moves the rim of the hole", "moveEdge", { edge: rimOfHole(), vector: [0, 1, 0] }, (-100 * PI) / 3, higher, 16 * PI],
])(
  "%s, and a later step keeps its face",
  { timeout: 60_000 },
  async (_case, kind, fields, growth, later, laterGrowth) => {
    // Guards the premise: were the halves merged on import, the cases that edit by one half and go
    // on by the other would prove nothing.
    expect(north.key).not.toBe(south.key);
    const edit = { id: "edit", name: "Edit", kind, suppressed: false, ...fields };
    const edited = await session.evaluate([imported, edit]);
    // The later step still holds the references taken from the part before the edit, so it only
    // works if the edited faces keep their keys.
    const after = await session.evaluate([
      imported,
      edit,
      { id: "later", name: "Later", kind: "offsetFace", suppressed: false, ...later },
    ]);
    // Warnings count too: the later step has to find its face without any complaint.
    expect([after.errors, after.warnings]).toEqual([{}, {}]);
    // A missing plate gives NaN, which is close to no number, so it fails the test and doesn't
    // pass unseen.
    const [first = NaN, second = NaN, third = NaN] = [start, edited, after].map((result) => plateIn(result)?.volume);
    expect([second - first, third - second]).toEqual([expect.closeTo(growth, 2), expect.closeTo(laterGrowth, 2)]);
  },
);

// The extrusion may leave a different number of faces, so only the offset is held to 7: the six of
// the plate and the fillet.
it.each([
  { kind: "offsetFace", faces: 7 },
  { kind: "extrude", faces: expect.any(Number) },
])("lengthens a fillet of the file by $kind", async ({ kind, faces }) => {
  const rounded = importOfSolids(blended("fillet", plate(), 3, [20, 0, 10]));
  const before = await session.evaluate([rounded]);
  const [body] = before.bodies;
  const id = body?.id ?? "";
  // The end is the plane facing along x, in which the fillet's section shows; moving it must draw
  // the fillet out with the plate.
  const end = faceRef(before, id, body?.faces.find(({ normal }) => normal?.[0] === 1)?.key ?? "");
  const joined = { profile: { kind: "face", face: end }, operation: "join", targetBodyId: id, symmetric: false };
  const fields = kind === "extrude" ? joined : { faces: [end] };
  const step = { id: "edit", name: "Edit", kind, suppressed: false, distance: 2, ...fields };
  const { errors, bodies } = await session.evaluate([rounded, step]);
  // The section is 30 * 10 = 300, with a corner square of 3 * 3 = 9 replaced by a quarter disc of
  // 9 PI / 4. The length goes from 40 to 42.
  const volume = expect.closeTo(42 * (300 - 9 + 2.25 * PI), 3);
  expect([errors, bodies[0]?.valid, bodies[0]?.volume, bodies[0]?.faces.length]).toEqual([{}, true, volume, faces]);
});

/**
 * The pocket's box runs from z = 4 to 13, out through the top at 10, so its floor lies at 4. Its
 * upright edges are rounded by 2.5 first; then the floor's outline is smooth, and one point on it
 * is enough to round it all the way.
 */
const pocketed = (radius: number) => {
  const upright: Vec3[] = [5, 35].flatMap((x) => [5, 25].map((y): Vec3 => [x, y, 6]));
  const pocket = blended("fillet", make.box([30, 20, 9], [5, 5, 4]), 2.5, ...upright);
  return make.cut(plate(), blended("fillet", pocket, radius, [20, 5, 4]));
};

it("gives the whole fillet round the floor of a pocket another radius, also where the file has free-form corners", async () => {
  const file = importOfSolids(pocketed(2));
  const before = await session.evaluate([file]);
  const [body] = before.bodies;
  // The test is about free-form corners, so it makes sure that the file really has the four of
  // them.
  expect(body?.faces.filter(({ surface }) => surface === "other")).toHaveLength(4);
  // A floor fillet of radius 2 has its centre at about 4 + 2 * (1 - 2 / PI) = 4.73, below 5. The
  // upright roundings lie between 6 and 10 and are left out.
  const low = body?.faces.filter(({ centroid, surface }) => centroid[2] < 5 && surface === "cylinder") ?? [];
  // Only one straight piece is picked; the others and the corners have to follow along the chain.
  const faces = [faceRef(before, body?.id ?? "", low[0]?.key ?? "")];
  const step = { id: "edit", name: "Edit", kind: "offsetFace", suppressed: false, faces };
  const { errors, bodies } = await session.evaluate([file, { ...step, mode: "radius", distance: 1 }]);
  // The same pocket built with a radius of 1 from the start is the measure, so a piece left at 2
  // would show in the volume.
  const wanted = emptyModel().context.volumeOf(pocketed(1));
  expect([errors, bodies[0]?.volume]).toEqual([{}, expect.closeTo(wanted, 2)]);
});

it("resizes the collar that was picked, not the next one of the same shaft, where the file has both in halves", async () => {
  const file = importOf(`${REAL_FILES.importer}/cax-if/io1-cm-214.stp`);
  const before = await session.evaluate([file]);
  const [body] = before.bodies;
  // Both halves may have their centre at this x; the sign of z settles which one is meant.
  const collar = body?.faces.find(({ centroid: [x, , z] }) => Math.abs(x - 25.5) < 1e-3 && z < 0);
  const faces = [faceRef(before, body?.id ?? "", collar?.key ?? "")];
  const step = { id: "edit", name: "Edit", kind: "offsetFace", suppressed: false, faces, distance: -0.5 };
  const { errors, bodies } = await session.evaluate([file, step]);
  // It is 10 long, with a fillet of radius 1 at its end.
  const growth = PI * 10 * (30.5 ** 2 - 31 ** 2) + 2 * PI * 0.5 * (1 - PI / 4);
  // The fillet cuts a section of 1 - PI / 4 off the rim. With the collar's radius down from 31 to
  // 30.5 that rim is 2 PI * 0.5 shorter, so a little less is cut away, and this part of the growth
  // is positive.
  expect([errors, (bodies[0]?.volume ?? NaN) - (body?.volume ?? NaN)]).toEqual([{}, expect.closeTo(growth, 2)]);
});

const header = { name: "", suppressed: false };

it("lets a deleted pin take the name and colour of its end along, though another pin ends in the same plane", async () => {
  // The pins stand on the walls at x = 0 and x = 10, half inside the box, and reach down to z =
  // -2. Both ends lie in that one plane, so a match by plane alone would confuse them.
  const pins = [0, 10].map((x) => make.cylinder(1, 11, [x, 2, -2]));
  const file = importOfSolids(make.fuse(make.box([10, 4, 10]), ...pins));
  const before = await session.evaluate([file]);
  const [body] = before.bodies;
  const picked = (...point: Vec3) =>
    faceRef(before, body?.id ?? "", body?.faces.find((each) => vecDistance(each.centroid, point) < 1)?.key ?? "");
  const [left, gone] = [picked(0, 2, -2), picked(10, 2, -2)];
  // Each end has its own colour, which shows whose style is left afterwards.
  const styles = [left, gone].map((end) => ({ face: end, color: end === gone ? "#FF0000" : "#00FF00" }));
  const paint = { ...header, id: "paint", kind: "setAppearance", bodyId: body?.id, color: "#FFFFFF", faces: styles };
  // The point lies beside the outer half of the pin at x = 10, so the round face is what gets
  // deleted, not its end.
  const remove = { ...header, id: "remove", kind: "deleteFace", faces: [picked(10.5, 2, 3)] };
  const { bodies, errors } = await session.evaluate([file, paint, remove]);
  // The box starts at z = 0, so only ends of pins can lie this low.
  const ends = bodies[0]?.faces.filter(({ centroid }) => centroid[2] < -1.9);
  // The end that stays must not have taken the other's key as an alias: a later reference to the
  // deleted end would then land on the wrong pin.
  expect([errors, ends]).toMatchObject([{}, [{ key: left.key, aliases: [] }]]);
  expect(bodies[0]?.faceStyles).toEqual({ [left.key]: { color: "#00FF00" } });
});

it("gives a face that was in two the names of both once the slot between them is deleted", async () => {
  // The slot is 4 wide, runs through the whole plate in y and is open above z = 6, so it cuts the
  // top into two separate faces.
  const file = importOfSolids(make.cut(plate(), make.cylinder(3, 12, [10, 15, -1]), make.box([4, 32, 5], [20, -1, 6])));
  const before = await session.evaluate([file]);
  const [body] = before.bodies;
  const keysOf = (isMeant: (point: Vec3) => boolean) =>
    body?.faces.filter(({ surface, centroid }) => surface === "plane" && isMeant(centroid)).map(({ key }) => key) ?? [];
  // These bounds take in the two sides, at z = 8, and the floor at z = 6. The top pieces at z = 10
  // are shut out, and the plate's long walls have their centres just short of x = 20.
  const walls = keysOf(([x, , z]) => x >= 20 && x <= 24 && z > 5.9 && z < 10);
  const faces = walls.map((key) => faceRef(before, body?.id ?? "", key));
  const { bodies, errors } = await session.evaluate([file, { ...header, id: "remove", kind: "deleteFace", faces }]);
  const whole = bodies[0]?.faces.find(({ centroid }) => centroid[2] > 9.9);
  // The key that sorts first becomes the name of the joined face and the other its alias, so
  // references to either piece still find it.
  const [name = "", ...others] = keysOf(([, , z]) => z > 9.9).toSorted();
  expect([walls.length, errors, whole]).toMatchObject([3, {}, { key: name, aliases: others }]);
});

it("moves a chamfered hole of an IGES file, whose faces lie a little beside their exact places", async () => {
  const hole = make.cylinder(3, 12, [10, 15, -1]);
  // Both rims are chamfered, so the wall that is moved has a cone at each end that must come
  // along.
  const solid = blended("chamfer", make.cut(plate(), hole), 1, [13, 15, 10], [13, 15, 0]);
  const file = importOf("plate.igs", await writeIges(emptyModel(), [solid], {}));
  const before = await session.evaluate([file]);
  const wall = before.bodies[0]?.faces.find(({ surface }) => surface === "cylinder")?.key ?? "";
  // The axis goes from x = 10 to 22, still well inside the plate, so the volume has to stay as it
  // was.
  const step = { face: faceRef(before, before.bodies[0]?.id ?? "", wall), vector: [12, 0, 0] };
  const { bodies, errors } = await session.evaluate([
    file,
    { id: "edit", name: "Edit", kind: "moveFace", suppressed: false, ...step },
  ]);
  expect([errors, bodies[0]?.volume]).toEqual([{}, expect.closeTo(before.bodies[0]?.volume ?? NaN, 2)]);
});

it.each<[kind: string, point: Vec3, vector: Vec3]>([
  ["moveEdge", [0, 14, 0], [-1, -1, -1]],
  ["moveFace", [20, 30, 5], [0, 1, 1]],
])("edits a rounded part that lies askew in its file as if it stood upright, by %s", async (kind, point, vector) => {
  const { oc } = emptyModel().context;
  // The two fillets of 2 fix the points in the table: the edge at x = 0 ends at y = 28, so its
  // middle is at 14, and the wall at y = 30 stays centred on x = 20.
  const upright = blended("fillet", plate(), 2, [40, 30, 5], [0, 30, 5]);
  const growthWhenTurned = async (angle: number) => {
    const placement = placementMatrix({ kind: "rotate", point: [0, 0, 0], axis: [2, 1, 1], angle });
    const solid = new oc.BRepBuilderAPI_Transform(upright, transformation(oc, placement), true, false).Shape();
    // The picked point turns with the part, so both runs pick the same face or edge.
    const place = transformPointBy(placement, point);
    const file = importOfSolids(solid);
    const before = await session.evaluate([file]);
    const [body] = before.bodies;
    const bodyId = body?.id ?? "";
    const nearFace = body?.faces.find(({ centroid }) => vecDistance(centroid, place) < 1e-3);
    const nearEdge = body?.edges.find(({ midpoint }) => vecDistance(midpoint, place) < 1e-3);
    // Either kind gets both fields. For an edge no face has its centre at the point, so the first
    // face stands in to make a reference that can be built.
    const picked = {
      face: faceRef(before, bodyId, (nearFace ?? body?.faces[0])?.key ?? ""),
      edge: { bodyId, key: nearEdge?.key, signature: nearEdge },
    };
    const step = { id: "edit", name: "Edit", kind, suppressed: false, ...picked };
    // The placement turns about the origin and shifts nothing, so it can turn the vector as it
    // does a point.
    const edited = await session.evaluate([file, { ...step, vector: transformPointBy(placement, vector) }]);
    expect(edited.errors).toEqual({});
    return (edited.bodies[0]?.volume ?? NaN) - (body?.volume ?? NaN);
  };
  // A turn leaves volumes alone, so the edit has to add the same amount at 1.5 degrees as at 0.
  expect(await growthWhenTurned(1.5)).toBeCloseTo(await growthWhenTurned(0), 2);
});

it("refuses another radius for a fillet in a tray that the library would fill to be rid of it", async () => {
  const uprights = [0, 40].flatMap((x) => [0, 30].map((y): Vec3 => [x, y, 5]));
  const block = importOfSolids(blended("fillet", blended("fillet", plate(), 6, ...uprights), 3, [20, 0, 0]));
  const before = await session.evaluate([block]);
  const bodyId = before.bodies[0]?.id ?? "";
  const rim = faceRef(before, bodyId, before.bodies[0]?.faces.find(({ normal }) => normal?.[2] === 1)?.key ?? "");
  const shell = { ...header, id: "shell", kind: "shell", bodyId, faces: [rim], thickness: 1.4, direction: "inside" };
  const hollow = await session.evaluate([block, shell]);
  const [tray] = hollow.bodies;
  // The inner fillet has a radius of 3 - 1.4 = 1.6 and its centre near y = 1.98. That of the outer
  // one is near 3 * (1 - 2 / PI) = 1.09, which the bound of 1.4 leaves out.
  const inner = tray?.faces.find(
    ({ surface, centroid: [x, y, z] }) =>
      surface === "cylinder" && Math.abs(x - 20) < 1e-3 && y > 1.4 && y < 9 && z < 5,
  );
  const step = { ...header, id: "edit", kind: "offsetFace", distance: 0.3 };
  const faces = [faceRef(hollow, bodyId, inner?.key ?? "")];
  const { bodies, errors } = await session.evaluate([block, shell, { ...step, faces }]);
  expect([hollow.errors, errors]).toEqual([{}, { edit: expect.stringContaining("can't be taken off") }]);
  // The volume is compared exactly, as a refused edit must hand on the very body that it got.
  expect(bodies[0]?.volume).toBe(tray?.volume);
});
