import { describe, expect, it, onTestFinished, vi } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { sharedFullLibrary } from "#test/support/kernel/full-library-thread.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { arc, disc, lofted, spline, swept, sweepStep, WORLD, xy } from "#test/support/kernel/profile-steps.ts";
import { showModel } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { faceMidNormal } from "../../library/face-geometry.ts";
import type { TopoDS_Shape } from "../../library/oc.ts";
import { pointToShapeDistance } from "../../library/shape-distance.ts";
import { compoundOf } from "../../library/shapes.ts";
import type { BodyRecord } from "../../model/evaluation-state.ts";
import { filletOrChamferWithHistory, type EdgeBlendKind } from "../../operations/fillet-chamfer.ts";
import type { EdgeGeometry } from "../../topology/edge-geometry.ts";
import { loftThrough } from "../loft/loft-through.ts";
import { outerWireOnly } from "../pieces/closed-solid.ts";
import { polygonFace, turnOf } from "../solids/prisms-and-turns.ts";

import { evaluateShell } from "./evaluate-shell.ts";
import { requireSoundWalls } from "./require-sound-walls.ts";

const model = emptyModel();
const { context } = model;
/** The faces of the block come from earlier steps than the shell. */
const earlier = ["top", "bottom", "left", "right", "front", "back", "round"];
const state = { ...model.state, featureOrder: new Map(earlier.map((key, index) => [key, index])) };
const { oc, volumeOf, isSolidValid, topologyOf } = context;
const make = solidMaker(oc);

interface Request extends Partial<Omit<ShellFeature, "faces" | "faceThickness">> {
  readonly open?: readonly string[];
  /** Thicknesses by face. */
  readonly walls?: Readonly<Record<string, number>>;
}

/** Hollows the solid to 2 mm and opens its top, unless asked otherwise; faces go by where they look. */
async function shell(solid: TopoDS_Shape, { open = ["top"], walls = {}, ...fields }: Request = {}) {
  const body = addBlock(model, solid);
  const refTo = (key: string): FaceRef => {
    const [name = "", bodyId = body.id] = key.split("@");
    const face = body.faces.find((record) => record.key === name);
    if (!face) throw new Error(`No face ${name} among ${body.faces.map((record) => record.key).join(" ")}`);
    return { bodyId, key: name, signature: { ...face, adjacentFaces: 0 } };
  };
  const feature: ShellFeature = {
    id: "s",
    name: "Shell",
    kind: "shell",
    suppressed: false,
    bodyId: body.id,
    faces: open.map(refTo),
    thickness: 2,
    faceThickness: Object.entries(walls).map(([key, thickness]) => ({ face: refTo(key), thickness })),
    ...fields,
  };
  await evaluateShell(feature, state, context);
  return body;
}

function rounded(
  solid: TopoDS_Shape,
  radius: number,
  isRounded: (edge: EdgeGeometry) => boolean,
  kind: EdgeBlendKind = "fillet",
): TopoDS_Shape {
  const { edges, edgeGeoms } = topologyOf(solid);
  const chosen = edges.filter((_, index) => edgeGeoms.slice(index, index + 1).some(isRounded));
  return filletOrChamferWithHistory(oc, kind, solid, chosen, radius).shape;
}

const box = make.box([40, 30, 20]);
const cup = make.cylinder(10, 20);
const angle = make.prism(
  [
    [0, 0],
    [40, 0],
    [40, 10],
    [10, 10],
    [10, 30],
    [0, 30],
  ],
  20,
);
const isAtBottom = ({ midpoint: [, , z] }: EdgeGeometry): boolean => z === 0;
const isAtTop = ({ midpoint: [, , z] }: EdgeGeometry): boolean => z === 20;
const tub = rounded(box, 3, isAtBottom);
const isUpright = ({ direction }: EdgeGeometry): boolean => Math.abs(direction?.[2] ?? 0) > 0.9;
const pillow = rounded(box, 3, () => true);
const pillar = rounded(box, 3, isUpright);
/** All edges but those at its foot are round. */
const roundedPlate = (size: Vec3, radius: number): TopoDS_Shape =>
  rounded(rounded(make.box(size), radius, isUpright), radius, ({ midpoint: [, , z] }) => z === size[2]);
/** Edges of several radii, as of a case for something to carry about. */
const soft = rounded(rounded(box, 6, isUpright), 2, isAtBottom);
/** All upright edges are round but the one that points inwards. */
const softAngle = rounded(angle, 3, (edge) => isUpright(edge) && edge.midpoint[0] !== 10);
/** Its bottom edges are cut less deep than walls are thick. */
const bevelled = rounded(rounded(box, 6, isUpright), 1, isAtBottom, "chamfer");
/** Eight edges, each rounded less than walls are thick. */
const octagon = rounded(
  make.prism(
    Array.from({ length: 8 }, (_, corner) => {
      const turn = ((corner + 0.5) * Math.PI) / 4;
      return [20 * Math.cos(turn), 20 * Math.sin(turn)] as const;
    }),
    20,
  ),
  1,
  isUpright,
);
/** Three chamfers meet in a small triangle at each corner. */
const gem = rounded(box, 3, () => true, "chamfer");
/** Where the chamfers of its left edges meet, so do the top and the front. */
const wedge = rounded(box, 3, ({ midpoint: [x, y, z] }) => x === 0 && (z === 20 || (z === 10 && y === 0)), "chamfer");
const post = rounded(
  make.fuse(box, make.cylinder(5, 10, [20, 15, 18])),
  1,
  ({ curve, midpoint: [, , z] }) => curve === "circle" && z === 20,
);
const countersunk = rounded(
  make.cut(box, make.cylinder(2, 20, [5, 15, 0])),
  1,
  ({ curve, midpoint: [, , z] }) => curve === "circle" && z === 20,
  "chamfer",
);
/** A hole comes out of its chamfered corner. */
const grazed = make.cut(
  rounded(box, 7, (edge) => isUpright(edge) && edge.midpoint[0] + edge.midpoint[1] === 0, "chamfer"),
  make.cylinder(1.25, 20, [3, 3, 0]),
);
/** A hole leaves only the end of the chamfer behind it. */
const nicked = make.cut(rounded(box, 5, isAtBottom, "chamfer"), make.cylinder(10, 20, [27.5, 21.25, 0]));
/** The room in it, but for the wall of the hole. */
const nickedRoom = rounded(
  make.box([36, 26, 18], [2, 2, 2]),
  1 + 2 * Math.SQRT2,
  ({ midpoint: [, , z] }) => z === 2,
  "chamfer",
);
/** Cuts a hole with a countersink of 45° from below. */
const sunkInto = (solid: TopoDS_Shape, radius: number, reach: number): TopoDS_Shape => {
  const [x, y] = [3, 15];
  const section = polygonFace(oc, [
    [x, y, 0],
    [x + reach, y, 0],
    [x, y, reach],
  ]);
  return make.cut(make.cut(solid, make.cylinder(radius, 20, [x, y, 0])), turnOf(oc, section, [x, y, 0], [0, 0, 1]));
};
/** The countersink comes out of a chamfer. */
const sunk = sunkInto(rounded(box, 1.7, isAtBottom, "chamfer"), 2, 4);
const sunkRoom = rounded(
  make.box([37, 27, 18.5], [1.5, 1.5, 1.5]),
  1.5 * Math.SQRT2 - 1.3,
  ({ midpoint: [, , z] }) => z === 1.5,
  "chamfer",
);
const hexagon = [
  [16, 15],
  [18, 11],
  [22, 11],
  [24, 15],
  [22, 19],
  [18, 19],
] as const;
/** Its top has round edges as well. */
const dome = rounded(rounded(make.box([60, 40, 20]), 5, isUpright), 3, ({ midpoint: [, , z] }) => z === 20);
/** Inside 2 mm walls: up to where its upper edges, of 1 mm, begin; up to its ceiling; and the opening in that. */
const domeRoom =
  15 * (56 * 36 - 9 * (4 - Math.PI)) +
  (56 * 36 - 184 * (1 - Math.PI / 4) + 4 * (5 / 3 - Math.PI / 2)) -
  (4 - Math.PI) * (9 - 6 * (1 - Math.PI / 4) + (5 / 3 - Math.PI / 2)) +
  2 * (54 * 34 - 4 * (4 - Math.PI));
/** Two round posts that have grown together, with a rounding up along either side between them. */
const twins = (radius: number, rounding: number, height: number) =>
  rounded(
    make.fuse(make.cylinder(radius, height), make.cylinder(radius, height, [8, 0, 0])),
    rounding,
    (edge) => isUpright(edge) && Math.abs(edge.midpoint[0] - 4) < 1e-6,
  );
const pocket = make.cut(box, make.cylinder(3, 14, [20, 15, 6]));
const breached = make.cut(make.cut(box, make.box([16, 8, 8], [12, 12, 12])), make.cylinder(3.5, 14, [20, 21, 0]));

/** Round at two of its upright edges, with chamfers round its top. */
const rimmed = rounded(
  rounded(box, 5, (edge) => isUpright(edge) && edge.midpoint[0] === 40),
  1,
  ({ midpoint: [, , z] }) => z === 20,
  "chamfer",
);
/** A knob that narrows a little towards its top, with six flutes and a bore. */
const knob = make.cut(
  turnOf(
    oc,
    polygonFace(oc, [
      [0, 0, 0],
      [13.25, 0, 0],
      [11.95, 0, 19.4],
      [0, 0, 19.4],
    ]),
    [0, 0, 0],
    [0, 0, 1],
  ),
  make.cylinder(3.2, 19.4),
  ...[1, 3, 5, 7, 9, 11].map((twelfth) => {
    const turn = (twelfth * Math.PI) / 6;
    return make.cylinder(1.7, 19.4, [13.25 * Math.cos(turn), 13.25 * Math.sin(turn), 0]);
  }),
);
/** A boss with a rib through it, which is thinner than two walls. */
const ribbed = make.fuse(make.fuse(box, make.cylinder(4, 7, [20, 15, 19])), make.box([30, 3, 7], [5, 15, 19]));

/** What is left of a disc when a line at that distance from its centre cuts the smaller part off. */
const cutDisc = (radius: number, distance: number): number =>
  radius ** 2 * (Math.PI - Math.acos(distance / radius)) + distance * Math.sqrt(radius ** 2 - distance ** 2);

/** A boss touches two ribs. */
const bridged = make.fuse(
  make.fuse(make.fuse(box, make.cylinder(3, 8, [20, 15, 19])), make.box([30, 3, 5], [5, 10, 19])),
  make.box([30, 3, 3], [5, 17, 19]),
);

const bridgedCase = make.fuse(
  make.fuse(
    make.fuse(make.box([42, 32, 21], [-1, -1, 0]), make.cylinder(4, 28, [20, 15, 0])),
    make.box([32, 5, 25], [4, 9, 0]),
  ),
  make.box([32, 5, 23], [4, 16, 0]),
);
/** A step, round at all edges but those at its bottom. */
const stepped = rounded(make.fuse(box, make.box([15, 30, 32])), 1, ({ midpoint: [, , z] }) => z > 1);
/** An angled tray, less round at its upright edges than at its bottom, and the room behind its walls of 1.5 mm. */
const angledTray = rounded(rounded(angle, 1, isUpright), 3, isAtBottom);
const angledTrayRoom = rounded(
  rounded(
    make.prism(
      [
        [1.5, 1.5],
        [38.5, 1.5],
        [38.5, 8.5],
        [8.5, 8.5],
        [8.5, 28.5],
        [1.5, 28.5],
      ],
      18.5,
    ),
    2.5,
    (edge) => isUpright(edge) && edge.midpoint[0] === 8.5 && edge.midpoint[1] === 8.5,
  ),
  1.5,
  isAtBottom,
);
const screwed = make.cut(box, make.cylinder(1.5, 20, [20, 15, 0]));

const noRoom = (thickness: number) =>
  `Shell failed: a ${thickness} mm wall does not fit in this body; try a thinner wall`;

const NO_WALLS =
  "Shell failed: the kernel can't build walls along these faces, however thin; open other faces, or shape the sides another way";

const LOOSE = "Shell failed: the walls would not hold together without these faces; open others";

const keysOf = ({ faces }: BodyRecord) => faces.map(({ key }) => key).toSorted();

describe("a shell", () => {
  it.each<[string, TopoDS_Shape, Request, volume: number]>([
    ["inside a box", box, {}, 24_000 - 36 * 26 * 18],
    ["with two openings", box, { open: ["top", "bottom"] }, 24_000 - 36 * 26 * 20],
    ["outside a box, with sharp corners", box, { direction: "outside" }, 44 * 34 * 22 - 24_000],
    ["with some clearance", box, { direction: "outside", clearance: 0.2 }, 44.4 * 34.4 * 22.4 - 40.4 * 30.4 * 20.4],
    ["round a corner that points inwards", angle, {}, 12_000 - 18 * (36 * 6 + 6 * 20) - 18 * (4 - Math.PI)],
    ["over a groove as deep as it is thick", make.cut(box, make.box([40, 4, 2], [0, 10, 0])), {}, 7408],
    [
      "round a hole whose wall runs into a side",
      make.cut(box, make.cylinder(2.5, 20, [5, 15, 0])),
      { open: ["bottom"] },
      24_000 - Math.PI * 2.5 ** 2 * 20 - 18 * (36 * 26 - cutDisc(4.5, 3)),
    ],
    [
      "round a hole whose wall would only touch a side, so that it is a micrometre thicker",
      make.cut(box, make.cylinder(2.5, 20, [6.5, 15, 0])),
      { open: ["bottom"] },
      24_000 - Math.PI * 2.5 ** 2 * 20 - 18 * (36 * 26 - cutDisc(4.501, 4.5)),
    ],
    [
      "round a stepped hole whose walls run into a side",
      make.cut(box, make.fuse(make.cylinder(1.2, 12, [5, 15, 0]), make.cylinder(2.5, 8, [5, 15, 12]))),
      { open: ["bottom"] },
      24_000 - Math.PI * (1.2 ** 2 * 12 + 2.5 ** 2 * 8) - 18 * 36 * 26 + 10 * cutDisc(3.2, 3) + 8 * cutDisc(4.5, 3),
    ],
    [
      "round a countersunk hole whose wall runs into a side",
      countersunk,
      { open: ["bottom"] },
      24_000 - Math.PI * (2 ** 2 * 19 + (2 ** 2 + 2 * 3 + 3 ** 2) / 3) - 18 * (36 * 26 - cutDisc(4, 3)),
    ],
    [
      "round a pocket whose floor is near the bottom",
      pocket,
      { thickness: 4, open: ["right"] },
      24_000 - Math.PI * 9 * 14 - 12 * (36 * 22 - Math.PI * 49),
    ],
    [
      "with two rooms, as the wall of the bore between them runs into both sides",
      make.cut(box, make.cylinder(4, 20, [20, 15, 0])),
      { thickness: 6 },
      24_000 - Math.PI * 16 * 20 - 14 * (28 * 18 - 2 * cutDisc(10, 9) + Math.PI * 100),
    ],
    [
      "round a rectangle cut through it, whose wall runs into a side",
      make.cut(box, make.box([12, 5, 20], [14, 3, 0])),
      { open: ["bottom"] },
      24_000 - 12 * 5 * 20 - 18 * (36 * 26 - 16 * 5 - 12 * (1 + 2) - cutDisc(2, 1)),
    ],
    [
      "with two rooms, as the wall of the hexagon between them runs into both sides",
      make.cut(box, make.prism(hexagon, 20)),
      { thickness: 6 },
      24_000 - 48 * 20 - 14 * (28 * 18 - 48 - 4 * 5 * 2 - 4 * 6 * Math.sqrt(20) - 2 * cutDisc(6, 5) + Math.PI * 36),
    ],
    [
      "round a square pocket with a screw hole in a corner, whose walls run into both sides",
      make.cut(make.cut(box, make.box([6, 6, 5], [3, 3, 15])), make.cylinder(1.5, 20, [6, 6, 0])),
      { open: ["bottom"] },
      24_000 -
        Math.PI * 1.5 ** 2 * 15 -
        36 * 5 -
        18 * 36 * 26 +
        13 * Math.PI * 3.5 ** 2 +
        // The wall round the pocket begins below its floor.
        5 * (8 * 8 + 2 * 4 + 1 + cutDisc(2, 1) - Math.PI),
    ],
    [
      "round two holes whose walls meet, open where its edges are round",
      make.cut(
        dome,
        ...[20, 28].map((x) =>
          make.prism(
            [
              [x, 10],
              [x + 5, 10],
              [x + 5, 22],
              [x, 22],
            ],
            20,
          ),
        ),
      ),
      {},
      volumeOf(dome) - domeRoom - 2 * 60 * 20 + 18 * (17 * 12 + 2 * (20 + cutDisc(2, 1.5))),
    ],
    [
      "round a blind hole that breaks through the side of a pocket",
      breached,
      { open: ["top#1"] },
      volumeOf(breached) -
        18 * 36 * 26 +
        14 * Math.PI * 5.5 ** 2 +
        // The wall of the pocket begins below its floor.
        10 * 20 * 12 -
        6 * cutDisc(5.5, 1),
    ],
    [
      "up to the opening over a pocket whose floor is thinner than it",
      make.cut(box, make.box([10, 8, 19], [15, 11, 0])),
      {},
      24_000 - 10 * 8 * 19 - 18 * (36 * 26 - 14 * 12),
    ],
    [
      "with a thicker floor, round a hole whose wall runs into a side",
      make.cut(box, make.cylinder(2.5, 20, [5, 15, 0])),
      { walls: { bottom: 4 } },
      24_000 - Math.PI * 2.5 ** 2 * 20 - 16 * (36 * 26 - cutDisc(4.5, 3)),
    ],
    // The library would lose most of the body, and call the rest valid.
    [
      "with thicker round corners under a chamfered rim",
      rimmed,
      { thickness: 1.5, walls: { "round#4": 2, "round#5": 2 } },
      // With all of them as thick, the library makes it 5493.7166.
      5504.6931,
    ],
    [
      "in a fluted knob, whose leaning sides can only be checked roughly",
      knob,
      { thickness: 0.8, open: ["bottom"] },
      1874.8313,
    ],
    [
      "in a boss with a rib, round the corner at the foot of both",
      ribbed,
      { open: ["bottom"] },
      // The room in the boss widens below the rib.
      volumeOf(ribbed) - 18 * 36 * 26 - 6 * Math.PI * 2 ** 2 - 1.3787,
    ],
    [
      "behind the rounded edges of a step, but for the one at its foot",
      stepped,
      { open: ["bottom"] },
      volumeOf(stepped) - 18 * 36 * 26 - 26 * (11 * 12 + 3 ** 2 * (1 - Math.PI / 4)),
    ],
    [
      "in an angled tray whose bottom is rounder than its upright edges",
      angledTray,
      { thickness: 1.5 },
      volumeOf(angledTray) - volumeOf(angledTrayRoom),
    ],
    ["with walls of their own thickness", box, { walls: { bottom: 4, left: 1 } }, 24_000 - 37 * 26 * 16],
    [
      "too thick to fit but for thinner ones",
      box,
      { thickness: 16, walls: { front: 3, back: 3 } },
      24_000 - 8 * 24 * 4,
    ],
    ["outside a box with a screw hole, which it fills", screwed, { direction: "outside" }, 32_912 - volumeOf(screwed)],
    [
      "with a clearance that closes a hole",
      make.cut(box, make.cylinder(0.3, 20, [20, 15, 0])),
      { direction: "outside", clearance: 0.4 },
      44.8 * 34.8 * 22.8 - 40.8 * 30.8 * 20.8,
    ],
    [
      "outside a tub with a screw hole",
      make.cut(tub, make.cylinder(1.5, 20, [20, 15, 0])),
      { direction: "outside" },
      volumeOf(rounded(make.box([44, 34, 22]), 5, isAtBottom)) - volumeOf(tub) + Math.PI * 1.5 ** 2 * 20,
    ],
    [
      "outside a countersunk hole, into which it dips",
      sunkInto(box, 1.5, 2.9),
      { direction: "outside" },
      32_912 - volumeOf(sunkInto(box, 1.5, 2.9)) - (Math.PI / 3) * (4.9 - 2 * Math.SQRT2) ** 3,
    ],
    [
      "outside a boss with a rounded foot",
      post,
      { direction: "outside", thickness: 1, open: ["bottom"] },
      42 * 32 * 21 + Math.PI * 36 * 8 - volumeOf(post),
    ],
    [
      "outside a boss that touches two ribs, whose walls run into each other",
      bridged,
      { direction: "outside", thickness: 1, open: ["bottom"] },
      volumeOf(bridgedCase) - volumeOf(bridged),
    ],
    [
      "outside with walls of their own thickness",
      box,
      { direction: "outside", clearance: 0.2, walls: { bottom: 4 } },
      44.4 * 34.4 * 24.4 - 40.4 * 30.4 * 20.4,
    ],
    [
      "with a thicker wall beside a corner that points inwards",
      angle,
      { walls: { "back#2": 3 } },
      12_000 - 18 * (36 * 5 + 6 * 21),
    ],
    ["with a thicker floor that runs into round edges", tub, { walls: { bottom: 3 } }, volumeOf(tub) - 36 * 26 * 17],
    ["as thick as its edges are round", tub, { thickness: 3 }, volumeOf(tub) - 34 * 24 * 17],
    ["thicker than its edges are round", tub, { thickness: 4 }, volumeOf(tub) - 32 * 22 * 16],
    [
      "open where all edges are round",
      pillow,
      {},
      // The room has edges of 1 mm; its ceiling is cut through to the outside.
      volumeOf(pillow) - (34 * 24 * 16 + 2 * 34 * 14 + 2 * 24 * 14 + Math.PI * (34 + 24 + 14 + 4 / 3)) - 34 * 24 * 2,
    ],
    [
      "open at neighbours, one of which runs into round edges",
      pillar,
      { open: ["top", "left"] },
      volumeOf(pillar) - (36 * 26 - 4 + Math.PI) * 18 - 24 * 18 * 2,
    ],
    [
      "in a wide plate, between whose round edges the library can't measure",
      roundedPlate([110, 98, 8], 0.9),
      { thickness: 0.4 },
      volumeOf(roundedPlate([110, 98, 8], 0.9)) -
        volumeOf(roundedPlate([109.2, 97.2, 7.2], 0.5)) -
        0.4 * (109.2 - 1) * (97.2 - 1),
    ],
    ["open where all edges are less round than it is thick", pillow, { thickness: 4 }, volumeOf(pillow) - 32 * 22 * 16],
    ["beside edges of several radii", soft, { thickness: 5 }, volumeOf(soft) - (30 * 20 - 4 + Math.PI) * 15],
    // The room is what all its planes leave when those of the walls have moved inwards.
    ["behind corners where chamfers meet", gem, { thickness: 1 }, volumeOf(gem) - 18963.5699],
    ["open beside a corner where chamfers meet", wedge, {}, volumeOf(wedge) - 16632.7533],
    [
      "that swallow many round edges",
      octagon,
      {},
      volumeOf(octagon) - 8 * Math.tan(Math.PI / 8) * (20 * Math.cos(Math.PI / 8) - 2) ** 2 * 18,
    ],
    ["that swallow chamfers", bevelled, {}, volumeOf(bevelled) - (36 * 26 - 16 * (4 - Math.PI)) * 18],
    [
      "behind a hole that comes out of a chamfered corner",
      grazed,
      { thickness: 2.5 },
      volumeOf(grazed) -
        17.5 * (35 * 25 - (2 + 2.5 * Math.SQRT2) ** 2 / 2 - Math.PI * 3.75 ** 2 + cutDisc(3.75, 2.5 + Math.SQRT1_2)),
    ],
    [
      "round a countersink that comes out of a chamfer",
      sunk,
      { thickness: 1.5 },
      volumeOf(sunk) - volumeOf(sunkInto(sunkRoom, 3.5, 4 + 1.5 * Math.SQRT2)),
    ],
    [
      "behind what a hole leaves of a chamfer",
      nicked,
      {},
      volumeOf(nicked) - volumeOf(make.cut(nickedRoom, make.cylinder(12, 20, [27.5, 21.25, 0]))),
    ],
    [
      "beside round edges and round a corner that points inwards",
      softAngle,
      { thickness: 3 },
      volumeOf(softAngle) - (34 * 4 + 4 * 20 + 9 - (9 / 4) * Math.PI) * 17,
    ],
    [
      "between roundings that run up along round faces",
      twins(6, 1, 10),
      { thickness: 1 },
      volumeOf(twins(6, 1, 10)) - volumeOf(twins(5, 2, 9)),
    ],
    [
      "on into a tower, through which a rib runs that is all wall",
      make.fuse(make.fuse(box, make.box([20, 8, 12], [10, 11, 18])), make.box([30, 2, 5], [5, 14, 18])),
      { open: ["bottom"] },
      24_000 + 20 * 8 * 10 + 10 * 2 * 3 - 36 * 26 * 18 - 16 * 4 * 10,
    ],
    [
      "behind a vent that is as deep as a thin wall",
      make.cut(make.box([60, 40, 12]), make.box([1.5, 0.4, 5.6], [9, 0, 3])),
      { thickness: 0.4, open: ["top#2"] },
      60 * 40 * 12 - 1.5 * 0.4 * 5.6 - 59.2 * 39.2 * 11.6 + 2.3 * 0.4 * 6.4,
    ],
    ["with a thicker round wall", cup, { walls: { round: 3 } }, Math.PI * (100 * 20 - 49 * 18)],
    ["with a thinner round wall", cup, { walls: { round: 1 } }, Math.PI * (100 * 20 - 81 * 18)],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });

  it.each<[message: string, Request, solid?: TopoDS_Shape]>([
    ["Shell thickness must be at least 0.1 mm", { thickness: 0.09 }],
    ['Missing reference: body "gone"', { bodyId: "gone" }],
    ["Select at least one face to open", { open: [] }],
    ["Shell faces must belong to the shelled body", { open: ["top@other"] }],
    ["A clearance applies to outward shells (a case that fits over the body)", { clearance: 0.2 }],
    ["Clearance must be between 0 and 5 mm", { clearance: 6, direction: "outside" }],
    ["Wall thickness faces must belong to the shelled body", { walls: { "left@other": 1 } }],
    ["Wall thickness must be at least 0.1 mm", { walls: { left: 0 } }],
    ["An open face has no wall; remove it from the wall thicknesses", { walls: { top: 1 } }],
    [noRoom(15), { thickness: 15 }],
    // Nothing would hold the walls of the pocket.
    [LOOSE, { thickness: 1, open: ["top#2"] }, make.cut(box, make.cylinder(8, 6, [20, 15, 16]))],
    // The groove between them is as deep as the wall.
    [NO_WALLS, { thickness: 3 }, make.fuse(tub, rounded(make.box([40, 30, 20], [40, 0, 0]), 3, isAtBottom))],
    [noRoom(38), { walls: { left: 38 } }],
    [noRoom(11), { thickness: 11 }, cup],
    ["Offset Face failed: the offset face turns inside out", { walls: { round: 11 } }, cup],
    [
      "Shell failed: the 0.4 mm clearance offset could not be built",
      { clearance: 0.4, direction: "outside", open: ["bottom"] },
      make.cut(box, new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(20, 15, 20), 0.3).Shape()),
    ],
    [LOOSE, { open: ["top#1"] }, post],
  ])("fails with: %s", async (message, request, solid = box) => {
    // A busy machine takes longer, and then the reasons are looked for less thoroughly.
    const clock = vi.spyOn(performance, "now").mockReturnValue(0);
    onTestFinished(() => clock.mockRestore());
    await expect(shell(solid, request)).rejects.toThrow(expect.objectContaining({ message }));
    expect(state.bodies.get("body:block")?.shape).toBe(solid);
  });

  it("keeps a barely rounded edge between two openings as a post", async () => {
    const solid = rounded(box, 1, isUpright);
    const body = await shell(solid, { open: ["top", "right", "front"] });
    expect(volumeOf(body.shape)).toBeCloseTo(volumeOf(solid) - 18 * (38 * 28 - 1), 4);
  });

  it.each([
    [3, 2.4],
    [3, 3],
    [3.5, 2.4],
    [4.3, 2.4],
  ])("hollows a box with a bevelled rim and corners of %f mm to %f mm", async (corner, thickness) => {
    const solid = rounded(rounded(box, corner, isUpright), 1, isAtTop, "chamfer");
    const room = make.box([40 - 2 * thickness, 30 - 2 * thickness, 20 - thickness], [thickness, thickness, thickness]);
    const bevel = thickness * Math.SQRT2 + 1 - thickness;
    // Its corners run up to the bevel, and then into a point.
    const radius = corner - thickness;
    const corners = (4 - Math.PI) * radius ** 2 * (20 - thickness - bevel + radius / 3);
    const body = await shell(solid, { thickness });
    expect(volumeOf(body.shape)).toBeCloseTo(
      volumeOf(solid) - volumeOf(rounded(room, bevel, isAtTop, "chamfer")) + corners,
      3,
    );
  });

  it("searches for as long as it takes on a slow machine", async () => {
    const kernel = await openKernelSession();
    const run = sharedFullLibrary.run.bind(sharedFullLibrary);
    const slowRun: typeof run = (name, input, limitMs = 0) =>
      limitMs > 60_000 ? run(name, input, limitMs) : Promise.reject(new Error("stopped"));
    const search = vi.spyOn(sharedFullLibrary, "run").mockImplementation(slowRun);
    onTestFinished(() => search.mockRestore());
    const file = importOfSolids(tub);
    const read = await kernel.evaluate([file]);
    const [body] = read.bodies;
    const bodyId = body?.id ?? "";
    const top = faceRef(read, bodyId, body?.faces.find(({ normal }) => (normal?.[2] ?? 0) > 0.9)?.key ?? "");
    const hollow = await kernel.evaluate([file, stepOf("shell", "s", { bodyId, faces: [top], thickness: 4 })]);
    expect([hollow.errors, hollow.bodies[0]?.volume]).toEqual([{}, expect.closeTo(volumeOf(tub) - 32 * 22 * 16, 4)]);
  });

  it("opens a case at the dimple of an imported part", async () => {
    const kernel = await openKernelSession();
    const ball = new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(20, 15, 20), 4).Shape();
    const file = importOfSolids(make.cut(box, ball));
    const read = await kernel.evaluate([file]);
    const [body] = read.bodies;
    const bodyId = body?.id ?? "";
    const dimple = faceRef(read, bodyId, body?.faces.find(({ surface }) => surface === "sphere")?.key ?? "");
    const fields = { bodyId, faces: [dimple], thickness: 1, direction: "outside" };
    const { errors, bodies } = await kernel.evaluate([file, stepOf("shell", "s", fields)]);
    expect(errors).toEqual({});
    expect(bodies[0]?.volume).toBeCloseTo(42 * 32 * 22 - 24_000 - Math.PI * 16, 4);
  });

  it("refuses at once a modelled thread and walls too thick for a gear, where the library would search for minutes", async () => {
    const kernel = await openKernelSession();
    /** Opened at its highest flat face. */
    const errorOf = async (part: FeatureRecord, thickness: number) => {
      const [body] = (await kernel.evaluate([part])).bodies;
      const top = body?.faces
        .toSorted((a, b) => b.centroid[2] - a.centroid[2])
        .find(({ surface }) => surface === "plane");
      if (!body || !top) throw new Error("No part");
      const faces = [{ bodyId: body.id, key: top.key, signature: { ...top, adjacentFaces: 0 } }];
      const hollow = stepOf("shell", "s", { bodyId: body.id, faces, thickness });
      return (await kernel.evaluate([part, hollow])).errors["s"];
    };
    const nut = { part: "nut", size: "M8" };
    expect(await errorOf(partStep("fastener", { ...nut, thread: "modelled" }), 0.5)).toMatch(
      /^Shell failed: walls can't follow a modelled thread/u,
    );
    expect((await errorOf(partStep("fastener", { ...nut, thread: "cosmetic" }), 0.5)) ?? "").not.toMatch(/thread/u);
    expect(await errorOf(partStep("gear"), 12)).toBe(noRoom(12));
  });

  /** Loft outlines, as the bottoms of solids. */
  const sizes = { wide: make.box([50, 30, 1], [-25, -15, 0]), narrow: make.box([30, 20, 1], [-15, -10, 40]) };
  const [wideSoft, narrowSoft] = [rounded(sizes.wide, 6, isUpright), rounded(sizes.narrow, 3, isUpright)];
  const pipe = make.cylinder(12, 1, [8, 0, 40]);

  it.each<[string, from: TopoDS_Shape, to: TopoDS_Shape, Request, depth: number]>([
    ["from a rectangle to a circle", sizes.wide, pipe, { open: ["top", "bottom"] }, 2],
    ["from a rectangle to a circle with a lid", sizes.wide, pipe, { open: ["bottom"], thickness: 1 }, 1],
    ["round a loft from a rectangle to a circle", sizes.wide, pipe, { direction: "outside", clearance: 0.2 }, 2.2],
    ["between round corners", wideSoft, narrowSoft, { open: ["top", "bottom"] }, 2],
    ["between round corners that they swallow", wideSoft, narrowSoft, { thickness: 7 }, 7],
  ])("is as thick as asked everywhere %s", async (_case, from, to, request, depth) => {
    const outlineOf = (solid: TopoDS_Shape) => {
      const { faces } = topologyOf(solid);
      const bottom = faces.find((face) => faceMidNormal(oc, face).normal[2] < -0.9);
      if (!bottom) throw new Error("No bottom");
      return outerWireOnly(oc, bottom);
    };
    const loft = loftThrough(context, [outlineOf(from), outlineOf(to)], { isMatched: false }).shape;
    const { open = ["top"] } = request;
    const walled = topologyOf(loft).faces.filter((face) => {
      const up = faceMidNormal(oc, face).normal[2];
      return !open.includes(up > 0.99 ? "top" : up < -0.99 ? "bottom" : "");
    });
    const { shape, faces } = await shell(loft, request);
    const depths = topologyOf(shape).faces.flatMap((face, index) => {
      const { point } = faceMidNormal(oc, face);
      const isWall = /^s:(inner|outer):/u.test(faces[index]?.key ?? "");
      return isWall ? Math.min(...walled.map((other) => pointToShapeDistance(oc, point, other))) : [];
    });
    expect(isSolidValid(shape)).toBe(true);
    expect(depths.length).toBeGreaterThan(3);
    for (const found of depths) expect(found).toBeCloseTo(depth, 3);
  });

  it("fits into the teeth of a gear, whose flanks meet behind the tips", async () => {
    const gear = await showModel(partStep("gear"));
    const fields = { bodyId: "body:p", faces: [gear.face("p", "p:top")], thickness: 0.8 };
    const { faces, volume } = (await gear.with(stepOf("shell", "s", fields))).body("p");
    const areaOf = (side: RegExp) => faces.reduce((sum, { key, area }) => sum + (side.test(key) ? area : 0), 0);
    // Walls hold their thickness times the mean of the areas of their two sides, or a little less in hollows.
    expect(volume).toBeGreaterThan(0.8 * areaOf(/^s:inner:/u));
    expect(volume).toBeLessThan(0.8 * areaOf(/^p:(?!top)/u));
  });

  it("goes another way where the library crashes, as it may over screw holes near all corners", async () => {
    vi.spyOn(oc.BRepOffsetAPI_MakeThickSolid.prototype, "MakeThickSolidByJoin").mockImplementationOnce(() => {
      throw new WebAssembly.RuntimeError("null function or function signature mismatch");
    });
    const { shape } = await shell(box);
    expect(volumeOf(shape)).toBeCloseTo(24_000 - 36 * 26 * 18, 4);
  });

  it("is refused where its faces leave a gap, though the library may call it valid", async () => {
    const solid = { ...addBlock(model, box) };
    const { shape, faces } = await shell(box);
    const torn = { shape: compoundOf(oc, topologyOf(shape).faces.slice(1)), faces: faces.slice(1) };
    const request = { solid, openFaces: new Set<number>(), thicknesses: new Map<number, number>() };
    expect(() => requireSoundWalls(context, request, torn, { thickness: 2, outward: false })).toThrow(noRoom(2));
  });

  it("fits into a tray whose upright edges are less round than it is thick, and those at the bottom more", async () => {
    const tray = rounded(rounded(box, 2, isUpright), 3, isAtBottom);
    const body = await shell(tray, { thickness: 2.4 });
    const room = rounded(make.box([35.2, 25.2, 17.6], [2.4, 2.4, 2.4]), 0.6, ({ midpoint: [, , z] }) => z === 2.4);
    expect(volumeOf(body.shape)).toBeCloseTo(volumeOf(tray) - volumeOf(room), 4);
    const inside = keysOf(body).filter((key) => key.startsWith("s:inner:"));
    const roundings = [1, 2, 3, 4].map((counter) => `s:inner:round#${counter}`);
    const sides = ["back", "bottom", "front", "left", "right"].map((side) => `s:inner:${side}`);
    expect(inside).toEqual([...sides, ...roundings]);
  });

  it("names its walls after the faces that they belong to", async () => {
    const sides = ["back", "bottom", "front", "left", "right"];
    expect(keysOf(await shell(box))).toEqual([...sides, ...sides.map((side) => `s:inner:${side}`), "top"]);
    const outside = await shell(box, { direction: "outside", clearance: 0.2, walls: { left: 3 } });
    expect(keysOf(outside)).toEqual([...sides, ...sides.map((side) => `s:outer:${side}`), "top"]);
    // A new hole upstream leaves them alone; it splits the rim.
    const holed = keysOf(await shell(make.cut(box, make.cylinder(3, 20, [20, 15, 0]))));
    expect(holed).toEqual([
      ...sides,
      "round",
      ...sides.map((side) => `s:inner:${side}`),
      "s:inner:round",
      "top#1",
      "top#2",
    ]);
  });
});

const boxSteps = (height: number) => [
  sketchStep("outline", rectangle([0, 0], 40, 30)),
  extrudeStep("box", "outline", { distance: height }),
];

it("keeps the names of its inner walls when an earlier step changes", async () => {
  const session = await openKernelSession();
  const whole = await session.evaluate(boxSteps(20));
  const refTo = (key: string) => faceRef(whole, "body:box", key);
  const shellStep = {
    id: "shell",
    name: "Shell",
    kind: "shell",
    suppressed: false,
    bodyId: "body:box",
    faces: [refTo("box:end:0")],
    thickness: 2,
    faceThickness: [{ face: refTo("box:start:0"), thickness: 4 }],
  };
  const results = [];
  for (const height of [20, 35]) {
    // oxlint-disable-next-line no-await-in-loop -- the second evaluation builds on the first
    results.push(await session.evaluate([...boxSteps(height), shellStep]));
  }
  const keys = results.map(({ bodies }) => bodies.flatMap(({ faces }) => faces.map(({ key }) => key)).toSorted());
  expect(keys[1]).toEqual(keys[0]);
  expect(keys[0]).toContain("shell:inner:box:start:0");
  expect(results.map(({ errors, bodies }) => [errors, bodies[0]?.volume])).toEqual([
    [{}, expect.closeTo(1200 * 20 - 36 * 26 * 16, 4)],
    [{}, expect.closeTo(1200 * 35 - 36 * 26 * 31, 4)],
  ]);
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
  const volume = 30 * (80 * wall + Math.PI * (16 * wall - wall ** 2));
  expect(hollow.body("f").volume).toBeCloseTo(volume, 3);
});

it("hollows a nozzle together with its round collar, over which the library crashes", async () => {
  const profiles = [[disc(24), xy()] as const, [slot(60, 5), xy(55)] as const];
  const loft = await showModel(...lofted(WORLD, profiles));
  const collar = [
    sketchStep("round", disc(24)),
    extrudeStep("collar", "round", { distance: -20, operation: "join", targetBodyId: "body:f" }),
  ];
  const hollow = async (nozzle: typeof loft, ...ends: readonly string[]): Promise<number> => {
    const faces = ends.map((key) => nozzle.face("f", key));
    const shelled = await nozzle.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 1.6 }));
    return shelled.body("f").volume;
  };
  const apart = (await hollow(loft, "f:start:0", "f:end:0")) + 20 * Math.PI * (24 ** 2 - 22.4 ** 2);
  expect((await hollow(await loft.with(...collar), "collar:end:0", "f:end:0")) / apart).toBeCloseTo(1, 2);
});

it.each([
  ["half out of its side", 60, 2 * 28 + (Math.PI * 14 ** 2) / 2],
  ["out of its side by more than half", 62, cutDisc(14, 4)],
])("hollows a box on into a round tower that stands %s", async (_, middle, beside) => {
  const part = await showModel(
    sketchStep("ground", rectangle([0, 0], 60, 40)),
    extrudeStep("box", "ground", { distance: 20 }),
    sketchStep("round", circles([middle, 20, 16])),
    extrudeStep("tower", "round", { distance: 35, operation: "join", targetBodyId: "body:box" }),
  );
  const faces = [part.face("box", "tower:end:0")];
  const hollow = await part.with(stepOf("shell", "wall", { bodyId: "body:box", faces, thickness: 2 }));
  const room = 16 * (56 * 36 + beside) + 17 * Math.PI * 14 ** 2;
  expect(hollow.body("box").volume).toBeCloseTo(part.body("box").volume - room, 3);
});

it("hollows a box whose rounded edges end at a block that stands out of its side", async () => {
  const part = await showModel(
    sketchStep("ground", rectangle([0, 0], 40, 30)),
    extrudeStep("box", "ground", { distance: 20 }),
    sketchStep("aside", rectangle([10, 12], 15, 30)),
    extrudeStep("block", "aside", { distance: 32, operation: "join", targetBodyId: "body:box" }),
  );
  const edges = part.body("box").edges.flatMap(({ key, midpoint: [, , z] }) => {
    const [first = "", second = ""] = key.split("|");
    return Math.abs(z - 20) < 1e-6 ? part.edge("box", first, second) : [];
  });
  const round = await part.with(stepOf("fillet", "round", { edges, radius: 1 }));
  const faces = [round.face("box", "box:start:0")];
  const hollow = await round.with(stepOf("shell", "wall", { bodyId: "body:box", faces, thickness: 2 }));
  // The room reaches further out where its corners are round: at the foot of the block, and below beside it.
  const corners = (1 - Math.PI / 4) * (3 ** 2 * (16 + 11 + 16) + 2 ** 2 * 2 * 18);
  const room = 18 * (36 * 26 + 11 * 12) + 12 * 11 * 26 + corners;
  expect((round.body("box").volume - hollow.body("box").volume) / room).toBeCloseTo(1, 3);
});

/** About the origin. */
const plate = (width: number, depth: number): WrittenSketch => rectangle([-width / 2, -depth / 2], width, depth);

it.each([
  ["narrows all round", plate(70, 40), 70 * 40 - 66 * 36, disc(17.5), 17.5, 50],
  ["narrows one way and widens the other", plate(60, 30), 60 * 30 - 56 * 26, disc(25), 25, 50],
  ["leans steeply to one side", plate(100, 50), 100 * 50 - 96 * 46, disc(25, 20), 25, 40],
])(
  "hollows a hose adapter that %s together with its straight ends",
  { timeout: 60_000 },
  async (_, foot, rim, pipe, radius, height) => {
    const loft = await showModel(...lofted(WORLD, [[foot, xy()] as const, [pipe, xy(height)] as const]));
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
    const straight = 15 * rim + 30 * Math.PI * (radius ** 2 - (radius - 2) ** 2);
    const apart = (await hollow(loft, "f:start:0", "f:end:0")) + straight;
    expect((await hollow(adapter, "foot:end:0", "pipe:end:0")) / apart).toBeCloseTo(1, 2);
  },
);

/** Behind the wall of a vase between radii of 20 and 12 that is 60 high, by the share of the height. */
const placeInVase = (share: number): { readonly height: number; readonly radius: number } => {
  const slope = -0.8 * share * (1 - share);
  const steepness = Math.hypot(1, slope);
  const radius = 20 - 8 * share ** 2 * (3 - 2 * share) - 1.5 / steepness;
  return { height: 60 * share + (1.5 * slope) / steepness, radius };
};

it("hollows a vase that leaves its ends upright, over which the library takes minutes", async () => {
  const profiles = [
    [disc(20), xy()],
    [disc(12), xy(60)],
  ] as const;
  const upright = { continuity: "g1" } as const;
  const vase = await showModel(...lofted(WORLD, profiles, { start: upright, end: upright }));
  const faces = ["f:start:0", "f:end:0"].map((key) => vase.face("f", key));
  const hollow = await vase.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 1.5 }));
  const slices = Array.from({ length: 1000 }, (_, index) => {
    const [below, above] = [placeInVase(index / 1000), placeInVase((index + 1) / 1000)];
    return Math.PI * (above.height - below.height) * ((below.radius + above.radius) / 2) ** 2;
  });
  const room = slices.reduce((sum, slice) => sum + slice, 0);
  expect(hollow.body("f").volume / (vase.body("f").volume - room)).toBeCloseTo(1, 4);
});

/** Two pipes that bend away from each other. */
async function fork(radius: number, right: WrittenSketch, left: WrittenSketch) {
  const curves = Object.keys(left.curves ?? {});
  const path = { kind: "sketchCurves", featureId: "left", curves } as const;
  const other = sweepStep(path, { id: "g", operation: "join", targetBodyId: "body:f" });
  const pipe = await showModel(...swept(WORLD, disc(radius), right));
  return pipe.with(...WORLD.sketch("left", left, xy()), other);
}

it.each([
  ["evenly", arc([30, 0], [30, 30], [0, 0]), arc([-30, 0], [0, 0], [-30, 30])],
  ["along splines", spline([0, 0], [4, 20], [20, 40]), spline([0, 0], [-4, 20], [-20, 40])],
])("hollows a fork of pipes bent %s, where the library finds no border between the walls", async (_, right, left) => {
  const [whole, room] = [await fork(8, right, left), await fork(6, right, left)];
  const faces = ["f:start:0", "f:end:0", "g:end:0"].map((key) => whole.face("f", key));
  const hollow = await whole.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  expect(hollow.body("f").volume).toBeCloseTo(whole.body("f").volume - room.body("f").volume, 1);
});

const roundedSquare = (size: number, radius: number): number => size ** 2 - (4 - Math.PI) * radius ** 2;

it("hollows a curved duct with round edges", { timeout: 300_000 }, async () => {
  const bar = await showModel(...swept(WORLD, rectangle([-10, -10], 20, 20), spline([0, 0], [2, 20], [12, 36])));
  const caps = ["f:start:0", "f:end:0"];
  const edges = bar.body("f").edges.flatMap(({ key }) => {
    const [first = "", second = ""] = key.split("|");
    return caps.includes(first) || caps.includes(second) ? [] : bar.edge("f", first, second);
  });
  const handle = await bar.with(stepOf("fillet", "round", { edges, radius: 5 }));
  const faces = caps.map((key) => handle.face("f", key));
  const duct = await handle.with(stepOf("shell", "wall", { bodyId: "body:f", faces, thickness: 2 }));
  const kept = duct.body("f").volume / handle.body("f").volume;
  expect(kept).toBeCloseTo(1 - roundedSquare(16, 3) / roundedSquare(20, 5), 2);
});
