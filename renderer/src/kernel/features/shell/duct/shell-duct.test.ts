/*
 * Checks shells of lofts, nozzles, adapters, a vase and a swept bar against figures that are found
 * without the shell's own geometry. The first group measures how far the middles of the new walls
 * lie from the old faces. The others compare volumes, either with a formula or with the sum of
 * parts hollowed separately. Volumes that are compared as a ratio to 1 have a tolerance that
 * doesn't depend on the size of the body.
 */
import { describe, expect, it } from "vitest";

import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { outerWireOnly } from "#kernel/operations/pieces/closed-solid.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { context, isUpright, make, rounded, shell, type ShellRequest } from "#test/support/kernel/hollowed-solids.ts";
import { disc, lofted, spline, swept, WORLD, xy } from "#test/support/kernel/profile-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { loftThrough } from "../../loft/loft-through.ts";

const { oc, isSolidValid, topologyOf, volumeOf } = context;

const outlineOf = (solid: TopoDS_Shape) => {
  const { faces } = topologyOf(solid);
  // Picks the face that looks down, so a solid made at z = 40 gives an outline at that height.
  const bottom = faces.find((face) => faceMidNormal(oc, face).normal[2] < -0.9);
  if (!bottom) throw new Error("No bottom");
  return outerWireOnly(oc, bottom);
};
const loftBetween = (from: TopoDS_Shape, to: TopoDS_Shape): TopoDS_Shape =>
  loftThrough(context, [outlineOf(from), outlineOf(to)], { isMatched: false }).shape;

describe("a shell", () => {
  /** Loft outlines, as the bottoms of solids. */
  const sizes = { wide: make.box([50, 30, 1], [-25, -15, 0]), narrow: make.box([30, 20, 1], [-15, -10, 40]) };
  const [wideSoft, narrowSoft] = [rounded(sizes.wide, 6, isUpright), rounded(sizes.narrow, 3, isUpright)];
  const pipe = make.cylinder(12, 1, [8, 0, 40]);

  // The depth is the distance expected between a new wall and the old face next to it. Outside it
  // includes the clearance, 0.2 + 2 = 2.2, and requests that name no thickness expect 2. The foot
  // is the radius to which the bottom edges are rounded before the shell is made.
  it.each<[string, from: TopoDS_Shape, to: TopoDS_Shape, ShellRequest, depth: number, foot?: number]>([
    ["from a rectangle to a circle", sizes.wide, pipe, { open: ["top", "bottom"] }, 2],
    ["from a rectangle to a circle with a lid", sizes.wide, pipe, { open: ["bottom"], thickness: 1 }, 1],
    ["round a loft from a rectangle to a circle", sizes.wide, pipe, { direction: "outside", clearance: 0.2 }, 2.2],
    ["between round corners", wideSoft, narrowSoft, { open: ["top", "bottom"] }, 2],
    ["between round corners that they swallow", wideSoft, narrowSoft, { thickness: 7 }, 7],
    ["between round corners over a rounded foot", wideSoft, narrowSoft, {}, 2, 3],
    ["between round corners over a foot that they swallow", wideSoft, narrowSoft, {}, 2, 1.5],
  ])("is as thick as asked everywhere %s", async (_case, from, to, request, depth, foot) => {
    const sharp = loftBetween(from, to);
    const loft = foot ? rounded(sharp, foot, ({ midpoint: [, , z] }) => z === 0) : sharp;
    const { open = ["top"] } = request;
    // The faces that must get a wall: the sides, and a top or bottom that isn't open. Sides yield
    // an empty name, which no request opens.
    const walled = topologyOf(loft).faces.filter((face) => {
      const up = faceMidNormal(oc, face).normal[2];
      return !open.includes(up > 0.99 ? "top" : up < -0.99 ? "bottom" : "");
    });
    const { shape, faces } = await shell(loft, request);
    const depths = topologyOf(shape).faces.flatMap((face, index) => {
      const { point } = faceMidNormal(oc, face);
      // New walls are told by their keys, so old faces and the rims at the openings aren't
      // measured.
      const isWall = /^s:(inner|outer):/u.test(faces[index]?.key ?? "");
      return isWall ? Math.min(...walled.map((other) => pointToShapeDistance(oc, point, other))) : [];
    });
    expect(isSolidValid(shape)).toBe(true);
    // Without this the loop below would pass even if no wall had been found.
    expect(depths.length).toBeGreaterThan(3);
    // The library draws the corners of a rounded foot less exactly.
    for (const found of depths) expect(found).toBeCloseTo(depth, foot ? 2 : 3);
  });

  // The radii of 3 and 2 are smaller than the thickness of 4, so nothing of the rounding is left
  // on the inside and both rooms should be equal.
  it("leaves the same room in a loft whose rounded edges it swallows as in a sharp one", async () => {
    const sharp = loftBetween(sizes.wide, sizes.narrow);
    // Middles between the heights of 1 and 39 belong to the edges that run up the corners; those
    // of the bottom and top outlines lie at 0 and 40.
    const corners = rounded(sharp, 3, ({ midpoint: [, , z] }) => z > 1 && z < 39);
    const soft = rounded(corners, 2, ({ midpoint: [, , z] }) => z === 0);
    // What the shell has lost against the full loft is its room.
    const [room, softRoom] = await Promise.all(
      [sharp, soft].map(async (loft) => volumeOf(loft) - volumeOf((await shell(loft, { thickness: 4 })).shape)),
    );
    expect(softRoom).toBeCloseTo(room ?? 0, 1);
  });
});

/** Round ends joined by straight sides. */
const slot = (length: number, radius: number): WrittenSketch => ({
  points: {
    a: [-length / 2, radius],
    b: [-length / 2, -radius],
    c: [length / 2, -radius],
    d: [length / 2, radius],
    left: [-length / 2, 0],
    right: [length / 2, 0],
  },
  curves: {
    leftEnd: { kind: "arc", center: "left", start: "a", end: "b" },
    front: { kind: "line", a: "b", b: "c" },
    rightEnd: { kind: "arc", center: "right", start: "c", end: "d" },
    back: { kind: "line", a: "d", b: "a" },
  },
});

it("hollows a loft whose leaning sides flow into each other", async () => {
  const profiles = [[slot(40, 10), xy()] as const, [slot(40, 6), xy(30)] as const];
  const loft = await showModel(...lofted(WORLD, profiles));
  const faces = ["f:start:0", "f:end:0"].map((key) => loft.face("f", key));
  const hollow = await loft.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  // As thick as that when cut level.
  const wall = (2 * Math.hypot(30, 4)) / 30;
  // A level cut between the radii r and r - wall has the area 80 * wall + pi * (2 * r * wall -
  // wall²). This is linear in r, which shrinks evenly from 10 to 6, so the mean radius of 8 gives
  // the exact volume over the height of 30.
  const volume = 30 * (80 * wall + Math.PI * (16 * wall - wall ** 2));
  expect(hollow.body("f").volume).toBeCloseTo(volume, 3);
});

it("hollows a nozzle together with its round collar, over which the library crashes", async () => {
  const profiles = [[disc(24), xy()] as const, [slot(60, 5), xy(55)] as const];
  const loft = await showModel(...lofted(WORLD, profiles));
  // Goes 20 down from the loft's round start, with the same radius of 24, and is joined to the
  // same body.
  const collar = [
    sketchStep("round", disc(24)),
    extrudeStep("collar", "round", { distance: -20, operation: "join", targetBodyId: "body:f" }),
  ];
  const hollow = async (nozzle: typeof loft, ...ends: readonly string[]): Promise<number> => {
    const faces = ends.map((key) => nozzle.face("f", key));
    const shelled = await nozzle.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 1.6 }));
    return shelled.body("f").volume;
  };
  // The loft hollowed alone, plus a tube 20 long between the radii 24 and 24 - 1.6 = 22.4, about
  // 4665.
  const apart = (await hollow(loft, "f:start:0", "f:end:0")) + 20 * Math.PI * (24 ** 2 - 22.4 ** 2);
  // Two digits allow a deviation of half a percent, as the walls meet a little differently at the
  // ring than two separate shells do.
  expect((await hollow(await loft.with(...collar), "collar:end:0", "f:end:0")) / apart).toBeCloseTo(1, 2);
});

/** About the origin. */
const plate = (width: number, depth: number): WrittenSketch => rectangle([-width / 2, -depth / 2], width, depth);

// The third value is the area of the wall in a level cut through the foot: with walls of 2, a
// plate of 70 by 40 leaves a room of 66 by 36, and 2800 - 2376 = 424.
it.each([
  ["narrows all round", plate(70, 40), 70 * 40 - 66 * 36, disc(17.5), 17.5, 50],
  ["narrows one way and widens the other", plate(60, 30), 60 * 30 - 56 * 26, disc(25), 25, 50],
  ["leans steeply to one side", plate(100, 50), 100 * 50 - 96 * 46, disc(25, 20), 25, 40],
])(
  "hollows a hose adapter that %s together with its straight ends",
  { timeout: 60_000 },
  async (_, foot, rim, pipe, radius, height) => {
    const loft = await showModel(...lofted(WORLD, [[foot, xy()] as const, [pipe, xy(height)] as const]));
    // The foot goes 15 down from the loft and the pipe 30 up, so straight parts lie at both ends
    // of the leaning one.
    const adapter = await loft.with(
      sketchStep("low", foot),
      extrudeStep("foot", "low", { distance: -15, operation: "join", targetBodyId: "body:f" }),
      ...WORLD.sketch("high", pipe, xy(height)),
      extrudeStep("pipe", "high", { distance: 30, operation: "join", targetBodyId: "body:f" }),
    );
    const hollow = async (whole: typeof loft, ...ends: readonly string[]): Promise<number> => {
      const faces = ends.map((key) => whole.face("f", key));
      const shelled = await whole.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
      return shelled.body("f").volume;
    };
    // For the first case 15 * 424 = 6360 for the foot and 30 * pi * (17.5² - 15.5²), about 6220,
    // for the pipe.
    const straight = 15 * rim + 30 * Math.PI * (radius ** 2 - (radius - 2) ** 2);
    const apart = (await hollow(loft, "f:start:0", "f:end:0")) + straight;
    expect((await hollow(adapter, "foot:end:0", "pipe:end:0")) / apart).toBeCloseTo(1, 2);
  },
);

/** Behind the wall of a vase between radii of 20 and 12 that is 60 high, by the share of the height. */
const placeInVase = (share: number): { readonly height: number; readonly radius: number } => {
  // How fast the radius changes with the height. The radius falls by 8 * share² * (3 - 2 * share),
  // whose derivative is 48 * share * (1 - share), and dividing by the height of 60 gives 0.8.
  const slope = -0.8 * share * (1 - share);
  const steepness = Math.hypot(1, slope);
  // The wall's thickness of 1.5 is measured square to the outside, so it splits into a part
  // inwards and one along the height. Halfway up the slope is -0.2, and the place moves from
  // radius 16 at height 30 to about 14.53 at 29.71.
  const radius = 20 - 8 * share ** 2 * (3 - 2 * share) - 1.5 / steepness;
  return { height: 60 * share + (1.5 * slope) / steepness, radius };
};

it("hollows a vase that leaves its ends upright, over which the library takes minutes", async () => {
  const profiles = [
    [disc(20), xy()],
    [disc(12), xy(60)],
  ] as const;
  // Makes the sides leave both ends at a right angle, which matches the slope of 0 that
  // placeInVase has at the shares 0 and 1.
  const upright = { continuity: "g1" } as const;
  const vase = await showModel(...lofted(WORLD, profiles, { start: upright, end: upright }));
  const faces = ["f:start:0", "f:end:0"].map((key) => vase.face("f", key));
  const hollow = await vase.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 1.5 }));
  // Sums the room in thin discs with the mean radius of their two borders. As the slope is 0 at
  // both ends, the discs run exactly from the height 0 to 60.
  const slices = Array.from({ length: 1000 }, (_, index) => {
    const [below, above] = [placeInVase(index / 1000), placeInVase((index + 1) / 1000)];
    return Math.PI * (above.height - below.height) * ((below.radius + above.radius) / 2) ** 2;
  });
  const room = slices.reduce((sum, slice) => sum + slice, 0);
  expect(hollow.body("f").volume / (vase.body("f").volume - room)).toBeCloseTo(1, 4);
});

/**
 * A square corner loses radius² and gets back a quarter of a circle, so four of them cost (4 - pi)
 * * radius²: a size of 20 with a radius of 5 gives about 378.5.
 */
const roundedSquare = (size: number, radius: number): number => size ** 2 - (4 - Math.PI) * radius ** 2;

it("hollows a curved duct with round edges", { timeout: 300_000 }, async () => {
  const bar = await showModel(...swept(WORLD, rectangle([-10, -10], 20, 20), spline([0, 0], [2, 20], [12, 36])));
  const caps = ["f:start:0", "f:end:0"];
  // An edge's key names the two faces that it lies between. Leaving out those with a cap keeps the
  // long edges, so that the ends stay flat with sharp rims.
  const edges = bar.body("f").edges.flatMap(({ key }) => {
    const [first = "", second = ""] = key.split("|");
    return caps.includes(first) || caps.includes(second) ? [] : bar.edge("f", first, second);
  });
  const handle = await bar.with(stepOf("fillet", "round", { edges, radius: 5 }));
  const faces = caps.map((key) => handle.face("f", key));
  const duct = await handle.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  const kept = duct.body("f").volume / handle.body("f").volume;
  // The section is centred on its path, so volumes along the bend compare like areas. Walls of 2
  // turn the size 20 into 16 and the radius 5 into 3, which keeps 1 - 248.3 / 378.5, about 0.344.
  expect(kept).toBeCloseTo(1 - roundedSquare(16, 3) / roundedSquare(20, 5), 2);
});
