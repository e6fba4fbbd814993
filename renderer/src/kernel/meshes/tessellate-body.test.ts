/*
 * Meshes real solids through one shared workshop and checks the result from outside: that
 * triangles of neighbouring faces fit together, that volume and normals agree with the solid, and
 * how many faces had to be meshed. The helpers compare corners by the text of their coordinates,
 * so a gap of a single rounding step counts as a gap. Because the workshop's results live on
 * between calls, some tests mesh one solid first to see what the next one reuses.
 */
import { beforeAll, expect, it } from "vitest";

import { vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { openBodyWorkshop, type BodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

let workshop: BodyWorkshop;
let solids: ReturnType<typeof solidMaker>;
beforeAll(async () => {
  workshop = await openBodyWorkshop();
  solids = solidMaker(workshop.oc);
});

/**
 * Takes edges by their position in edgesOf; a position that doesn't exist is passed over.
 */
const fillet = (shape: TopoDS_Shape, edges: readonly number[], radius: number): TopoDS_Shape => {
  const all = edgesOf(workshop.oc, shape);
  const chosen = edges.flatMap((edge) => all[edge] ?? []);
  return filletOrChamferWithHistory(workshop.oc, "fillet", shape, chosen, radius).shape;
};

const resultOf = (shape: TopoDS_Shape): ResultBody =>
  workshop.results.resultOf(workshop.body("part", shape), "final", new Map(), false).body;

/**
 * The counter runs on for the whole workshop, so only the difference tells about this shape.
 */
const facesMeshedFor = (shape: TopoDS_Shape): number => {
  const before = workshop.results.stats().facesMeshed;
  resultOf(shape);
  return workshop.results.stats().facesMeshed - before;
};

/**
 * A wrong index gives NaN, which fails the comparisons below, where a zero would pass for the
 * origin.
 */
const pointAt = (points: Float32Array, index: number): Vec3 => [
  points[3 * index] ?? NaN,
  points[3 * index + 1] ?? NaN,
  points[3 * index + 2] ?? NaN,
];

/** How often each directed edge runs between two places, less how often it runs back. */
function directedEdges({ positions, indices }: BodyMesh): ReadonlyMap<string, number> {
  // Places serve as names because faces may have vertices of their own along a common edge. On a
  // closed mesh with consistent winding each balance ends at 0.
  const balance = new Map<string, number>();
  for (let at = 0; at < indices.length; at += 3) {
    const corners = Array.from(indices.subarray(at, at + 3), (index) => String(pointAt(positions, index)));
    for (const [side, from] of corners.entries()) {
      const to = corners[(side + 1) % 3] ?? "";
      // A side without length has no direction and would only upset the balance.
      if (from === to) continue;
      const name = from < to ? `${from} ${to}` : `${to} ${from}`;
      balance.set(name, (balance.get(name) ?? 0) + (from < to ? 1 : -1));
    }
  }
  return balance;
}

/**
 * Adds up the signed tetrahedra between the origin and each triangle. That is the volume only if
 * the mesh is closed, and it is positive only if the triangles face outwards.
 */
function meshVolume({ positions, indices }: BodyMesh): number {
  let volume = 0;
  for (let at = 0; at < indices.length; at += 3) {
    const [a = 0, b = 0, c = 0] = indices.subarray(at, at + 3);
    volume += vecDot(pointAt(positions, a), vecCross(pointAt(positions, b), pointAt(positions, c))) / 6;
  }
  return volume;
}

/** The smallest cosine between a triangle and the normals of its corners. */
function worstNormal({ positions, normals, indices }: BodyMesh): number {
  let worst = 1;
  for (let at = 0; at < indices.length; at += 3) {
    const [a = 0, b = 0, c = 0] = indices.subarray(at, at + 3);
    const corner = pointAt(positions, a);
    const across = vecCross(vecSub(pointAt(positions, b), corner), vecSub(pointAt(positions, c), corner));
    // Twice the area of the triangle.
    const size = vecLength(across);
    // The direction of a sliver is mostly rounding.
    if (size < 1e-6) continue;
    for (const vertex of [a, b, c]) {
      worst = Math.min(worst, vecDot(vecScale(across, 1 / size), pointAt(normals, vertex)));
    }
  }
  return worst;
}

it.each<[name: string, make: () => TopoDS_Shape]>([
  [
    "a box with rounded edges and a slanted hole",
    () =>
      solids.cut(fillet(solids.box([30, 20, 10]), [0, 1, 2, 4, 5], 2), solids.cylinder(2, 40, [5, 5, -5], [1, 1, 2])),
  ],
  // The sphere gives the edge between the two more points than the cylinder would.
  ["a ball with a hole beside its middle", () => solids.cut(solids.ball(10), solids.cylinder(4, 40, [3, 2, -20]))],
  ["a hollow", () => solids.cut(solids.box([20, 20, 20]), solids.ball(5, [10, 10, 10]))],
  ["a mirrored corner cut by a ball", () => solids.mirrored(solids.cut(solids.box([20, 20, 20]), solids.ball(7)), 30)],
  [
    "a moved half cylinder on a plate",
    () =>
      solids.placed(
        solids.fuse(solids.box([20, 20, 5]), solids.cylinder(3, 5, [20, 10, 0])),
        [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 1000, 0, -70, 1],
      ),
  ],
  // Two loops of the outline meet in a point.
  [
    "a plate with two holes that touch",
    () => solids.cut(solids.box([20, 20, 5]), solids.cylinder(3, 9, [5, 10, -1]), solids.cylinder(3, 9, [11, 10, -1])),
  ],
])("closes the mesh of %s", (_name, make) => {
  const { mesh, faces, edges, volume } = resultOf(make());
  const sides = directedEdges(mesh);

  expect([...sides.values()].filter((balance) => balance !== 0)).toEqual([]);
  expect(Math.abs(meshVolume(mesh) / volume - 1)).toBeLessThan(0.003);
  // A cosine of 0.9 allows about 26° between a triangle and the normals at its corners; a triangle
  // wound the wrong way would come out negative.
  expect(worstNormal(mesh)).toBeGreaterThan(0.9);
  for (const { segments } of edges) {
    // Each piece has two points of three numbers, so piece 2 joins points 4 and 5.
    for (let piece = 0; piece < segments.length / 6; piece += 1) {
      const [from, to] = [String(pointAt(segments, 2 * piece)), String(pointAt(segments, 2 * piece + 1))];
      // The lines drawn for an edge have to lie on sides of triangles, or they would float beside
      // the surface.
      expect(sides.has(from < to ? `${from} ${to}` : `${to} ${from}`)).toBe(true);
    }
  }
  // Triangles come face by face: counts of 2 and 3 have to give 0, 0, 1, 1, 1.
  const runs = faces.flatMap(({ triangleCount }, face) => Array.from({ length: triangleCount }, () => face));
  expect([...mesh.triangleFaces]).toEqual(runs);
});

it("meshes only what an edit changed", () => {
  const holes = [10, 20, 30, 40].map((x) => solids.cylinder(2, 30, [x, 10, -1]));
  const plate = solids.cut(solids.box([50, 20, 10]), ...holes);
  // Six sides of the box and four holes.
  expect(facesMeshedFor(plate)).toBe(10);
  // The fillet and the four faces around its edge.
  const edge = edgesOf(workshop.oc, plate).findIndex((_, index) => {
    // Finds the upright edge at the corner x = 0, y = 0, halfway up the height of 10.
    const { midpoint } = workshop.topologyOf(plate).edgeGeoms[index] ?? { midpoint: [0, 0, 0] };
    return String(midpoint) === "0,0,5";
  });
  // The new face, the two sides beside it, the top and the bottom. The other two sides and the
  // holes keep their meshes.
  expect(facesMeshedFor(fillet(plate, [edge], 3))).toBe(5);
});

it("keeps the mesh of a rounded edge while the face beside it is pulled out", () => {
  // The fillet of 1 leaves a flat top of radius 9, which the second cylinder covers exactly, so
  // its wall rises from the border of the rounding.
  const { cylinder, fuse } = solids;
  // Its first edge lies round the top.
  const pulled = (height: number) => fuse(fillet(cylinder(10, 5), [0], 1), cylinder(9, height, [0, 0, 5]));
  const [first, ...others] = [3, 4, 5].map((height) => facesMeshedFor(pulled(height)));
  // Each call builds its solid anew, so the one face that is saved can't be recognised by its
  // shape object.
  expect([first, others]).toEqual([5, [4, 4]]);
});

it("does not take a hollow for the ball that left it", () => {
  const ball = solids.ball(6, [10, 10, 10]);
  // The ball goes first, so that its mesh is there to be mistaken for the hollow's.
  const errors = [ball, solids.cut(solids.box([20, 20, 20]), ball)].map((shape) => {
    const body = workshop.body("part", shape);
    // With the surface alone as key, the ball and the hollow share one, although their faces look
    // in opposite directions.
    const faces = body.faces.map((face) => Object.assign({}, face, { key: face.surface }));
    const { mesh, volume } = workshop.results.resultOf({ ...body, faces }, "final", new Map(), false).body;
    return Math.abs(meshVolume(mesh) / volume - 1);
  });
  // The hollow takes about 905 from the cube's 8000. With the ball's triangles it would be added
  // instead, giving 8905 for 7095, an error of a quarter.
  expect(Math.max(...errors)).toBeLessThan(0.01);
});

it("meshes curved neighbours again when the new ones would leave a gap", () => {
  const ball = solids.cut(solids.ball(10), solids.cylinder(4, 40, [3, 2, -20]));
  // Leaves meshes of the curved faces behind for the notched ball to reuse.
  resultOf(ball);
  // At x = 3 the hole ends at y = 6, the box at 7 and the ball near 9.5, so the notch cuts the
  // wall of the hole but not the outside.
  const notched = solids.cut(ball, solids.box([2, 7, 2], [2, 0, -1]));
  const sides = directedEdges(resultOf(notched).mesh);
  expect([...sides.values()].filter((balance) => balance !== 0)).toEqual([]);
});

it.each<[name: string, make: () => TopoDS_Shape]>([
  [
    "a funnel with a tab",
    () => {
      const wall = polygonFace(workshop.oc, [
        [8, 0, 35],
        [45, 0, 75],
        [43, 0, 75],
        [6, 0, 35],
      ]);
      // The tab starts at x = 37, within the inner radius of 39.3 at its lower side, so it pierces
      // the slanted wall.
      return solids.fuse(turnOf(workshop.oc, wall, [0, 0, 0], [0, 0, 1]), solids.box([16, 12, 3], [37, -6, 71]));
    },
  ],
  [
    "a rod with an eye whose hole touches it",
    () => {
      // The hole reaches from −15 to −13, just where the rod of radius 13 begins, so the two touch
      // along a line.
      const eye = solids.cut(solids.cylinder(5, 4, [-15, 0, 5]), solids.cylinder(2, 6, [-15, 0, 4]));
      return solids.fuse(solids.cylinder(13, 14), eye);
    },
  ],
])("meshes %s finely without triangles that have two corners in one point", (name, make) => {
  const mesh = workshop.results.exportMesh(workshop.body(name, make()), { linear: 0.005, angular: 0.1 });
  const corners = Array.from(mesh.indices, (index) => String(pointAt(mesh.positions, index)));
  // Looks at every third position, the start of a triangle, and counts the different places among
  // its corners.
  const collapsed = corners.filter((_, at) => at % 3 === 0 && new Set(corners.slice(at, at + 3)).size < 3);
  expect(collapsed).toEqual([]);
  expect([...directedEdges(mesh).values()].filter((count) => count !== 0)).toEqual([]);
});

it("does not follow the tip of a rounding, which zigzags by some nanometres", () => {
  const side = polygonFace(workshop.oc, [
    [-1.5, -35, 2.5],
    [-1.5, 35, 2.5],
    [-1.5, 15, 12.5],
    [-1.5, -15, 12.5],
  ]);
  const gusset = solids.fuse(solids.box([35, 80, 3], [-17.5, -40, 0]), prismOf(workshop.oc, side, [3, 0, 0]));
  // Picks edges whose midpoint lies strictly within a box, since their numbers change with each
  // fillet.
  const edgesWithin = (shape: TopoDS_Shape, low: Vec3, high: Vec3) =>
    workshop
      .topologyOf(shape)
      .edgeGeoms.flatMap(({ midpoint }, edge) =>
        midpoint.every((value, axis) => value > (low[axis] ?? 0) && value < (high[axis] ?? 0)) ? edge : [],
      );
  // The thin slab round z = 3 catches the foot of the gusset and stays clear of the plate's outer
  // edges.
  const footed = fillet(gusset, edgesWithin(gusset, [-9, -39, 2.9], [9, 39, 3.1]), 2.5);
  // One slanted edge of the gusset, on its side at x = −1.5.
  const shape = fillet(footed, edgesWithin(footed, [-1.6, -39, 4], [-1.4, -1, 12]), 0.5);
  const { triangleFaces } = workshop.results.exportMesh(workshop.body("gusset", shape), {
    linear: 0.005,
    angular: 0.1,
  });
  // A mesh that followed each zigzag would need far more triangles than this.
  expect(triangleFaces.length).toBeLessThan(1500);
});

it("lets the two faces of a thin sliver meet only at their border", () => {
  const half = polygonFace(workshop.oc, [
    [0, 0, 0],
    [6.48, 0, 0],
    [5.4, 0, 18.55],
    [0, 0, 18.55],
  ]);
  const cone = turnOf(workshop.oc, half, [0, 0, 0], [0, 0, 1]);
  // The box ends at x = 6, while the cone narrows from 6.48 to 5.4. What remains is at most 0.48
  // thick and runs out near z = 8.2.
  const sliver = solids.cut(cone, solids.box([20, 20, 20], [-14, -10, -1]));
  const { positions, indices } = workshop.results.exportMesh(workshop.body("sliver", sliver), {
    linear: 0.025,
    angular: 0.25,
  });
  // Names each side by its two places in the order it runs; the third corner of a triangle leads
  // back to its first.
  const runs = Array.from(indices, (from, at) =>
    [from, indices[at % 3 === 2 ? at - 2 : at + 1] ?? from].map((corner) => pointAt(positions, corner)).join(" "),
  );
  // Without triangles the next check would pass for nothing.
  expect(runs.length).toBeGreaterThan(0);
  // An inner edge that both faces had in common would run twice in the same direction.
  expect(new Set(runs).size).toBe(runs.length);
  expect(isClosedMesh({ positions, indices })).toBe(true);
});
