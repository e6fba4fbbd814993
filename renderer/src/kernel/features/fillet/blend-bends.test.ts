/*
 * Tests blends along outlines with many small facets and along slight bends. The first table
 * compares the removed volume with exact formulas for prisms, built on the length of an outline
 * and on what its corners lose as it shrinks. The second selects one edge of a bent front and
 * expects the blend to go on round the bend, but not onto the other edges.
 */
import { expect, it } from "vitest";

import { blendBlock, roundedOff, type BlendFields, type MakeSolid } from "#test/support/kernel/blend-block.ts";

type Corner = readonly [x: number, y: number];

/**
 * Both ends are included, so 9 steps make 8 facets; fewer than 2 steps would divide by zero.
 */
const arc = (steps: number, radius: number, [x, y]: Corner, from: number, to: number): readonly Corner[] =>
  Array.from({ length: steps }, (_, step) => {
    const angle = from + ((to - from) * step) / (steps - 1);
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
/**
 * The full turn ends where it began. Dropping the first point leaves as many points as sides, with
 * none twice.
 */
const round = (sides: number, radius: number, centre: Corner = [0, 0]): readonly Corner[] =>
  arc(sides + 1, radius, centre, 0, 2 * Math.PI).slice(1);
/** 80 by 50; each corner of 4 has 8 facets. */
const PLATE = (
  [
    [76, 4],
    [76, 46],
    [4, 46],
    [4, 4],
  ] as const
).flatMap((centre, corner) => arc(9, 4, centre, ((corner - 1) * Math.PI) / 2, (corner * Math.PI) / 2));

/** The length of an outline, and how much of it goes when all its sides move inwards by 1. */
function measure(outline: readonly Corner[]): readonly [length: number, loss: number] {
  const sides = outline.map(([x, y], index) => {
    const [nextX, nextY] = outline[(index + 1) % outline.length] ?? [x, y];
    return { length: Math.hypot(nextX - x, nextY - y), angle: Math.atan2(nextY - y, nextX - x) };
  });
  // A corner that turns by an angle t costs 2·tan(t/2): 2 at a right angle, so 8 for a square.
  // Where atan2 jumps by a full turn, half of that is the period of the tangent, so the value
  // holds.
  const losses = sides.map(({ angle }, index) => 2 * Math.tan((angle - (sides.at(index - 1)?.angle ?? 0)) / 2));
  return [sides.reduce((sum, { length }) => sum + length, 0), losses.reduce((sum, loss) => sum + loss, 0)];
}

/** What a bevel takes off round the end of a prism; with a negative height, what it takes off round a hole. */
function bevelled(outline: readonly Corner[], inwards: number, height = inwards): number {
  const [length, loss] = measure(outline);
  // A triangular section along the length, less what the corners count twice. For a square of side
  // 10 with 1 and 1: 40/2 − 8/6 = 18.67, the same as the block minus its frustum.
  return (length * inwards * height) / 2 - (loss * inwards ** 2 * height) / 6;
}

function rounded(outline: readonly Corner[], radius: number): number {
  const [length, loss] = measure(outline);
  // The section between a square corner and its arc is (1 − π/4)·r², about 0.215 at radius 1. A
  // negative radius turns the sign of the corner term, as needed where the fillet flares outwards
  // round a boss.
  return length * (1 - Math.PI / 4) * radius ** 2 - (loss / 2) * (5 / 3 - Math.PI / 2) * radius ** 3;
}

/**
 * The outline has 4 corners of 9 points, so 36 sides; each should get its own blend face.
 */
const plate: MakeSolid = (make) => make.prism(PLATE, 20);
const [OUTSIDE, INSIDE] = [round(64, 10), round(48, 6)];
/**
 * The rim has 64 outer and 48 inner sides, which makes the 112 blend faces expected.
 */
const tube: MakeSolid = (make) => make.cut(make.prism(OUTSIDE, 8), make.prism(INSIDE, 8));
const boss: MakeSolid = (make) => make.fuse(make.box([40, 40, 4]), make.prism(round(64, 6, [20, 20]), 12));

const edgesOf = (key: string) =>
  ({
    kind: "faceEdges",
    face: {
      bodyId: "body:block",
      key,
      signature: { surface: "plane", normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 1 },
    },
  }) as const;
const CONCAVE = { kind: "concave", bodyId: "body:block" } as const;

// A positive volume is taken off; the boss's is negative, as its fillet adds material. At 30° with
// a distance of 1 down the side, the bevel goes 1/√3 inwards, which is tan 30°.
it.each<[string, MakeSolid, BlendFields, removed: number, blended: number]>([
  [
    "the bottom of a plate",
    plate,
    { kind: "chamfer", distance: 0.3, rules: [edgesOf("bottom")] },
    bevelled(PLATE, 0.3),
    36,
  ],
  ["the top of a plate", plate, { kind: "fillet", radius: 0.3, rules: [edgesOf("top")] }, rounded(PLATE, 0.3), 36],
  [
    "the top, with two distances",
    plate,
    { kind: "chamfer", mode: "twoDistances", distance: 1, rules: [edgesOf("top")], distance2: 2 },
    bevelled(PLATE, 2, 1),
    36,
  ],
  [
    "the top, at 30°",
    plate,
    { kind: "chamfer", mode: "distanceAngle", angle: 30, distance: 1, rules: [edgesOf("top")] },
    bevelled(PLATE, 1 / Math.sqrt(3), 1),
    36,
  ],
  [
    "a rim",
    tube,
    { kind: "chamfer", distance: 1, rules: [edgesOf("top")] },
    bevelled(OUTSIDE, 1) - bevelled(INSIDE, -1, 1),
    112,
  ],
  ["the foot of a boss", boss, { kind: "fillet", radius: 1.5, rules: [CONCAVE] }, -rounded(round(64, 6), -1.5), 64],
])("goes round finely faceted corners along %s", async (_case, make, fields, removed, blended) => {
  const result = await blendBlock(make, [], fields);
  expect(result.keys.filter((key) => /^f:(?:round|chamfer):\d+$/u.test(key))).toHaveLength(blended);
  expect(result.removed).toBeCloseTo(removed, 4);
});

/** Each side of the front is so long, and leans out or in by so many degrees. */
const peg =
  (degrees: number): MakeSolid =>
  (make) => {
    // At 5° the second side ends 29.89 further on and 2.61 inwards, so its length stays 30. A
    // negative angle puts that end outwards and makes the bend a hollow one.
    const [far, out] = [30 * Math.cos((degrees * Math.PI) / 180), 30 * Math.sin((degrees * Math.PI) / 180)];
    return make.prism(
      [
        [0, 0],
        [30, 0],
        [30 + far, out],
        [30 + far, 20],
        [0, 20],
      ],
      12,
    );
  };

// The section of an equal chamfer is half the square of its distance: 0.5 for 1 and 2 for 2.
it.each<[degrees: number, BlendFields, section: number]>([
  [5, { kind: "fillet", radius: 1 }, roundedOff(1)],
  [5.7, { kind: "fillet", radius: 3 }, roundedOff(3)],
  [-3, { kind: "fillet", radius: 2 }, roundedOff(2)],
  [4, { kind: "chamfer", distance: 1 }, 0.5],
  [-5, { kind: "chamfer", distance: 2 }, 2],
])("goes round a bend of %d° where other edges stay sharp: %o", async (degrees, fields, section) => {
  const { removed, keys } = await blendBlock(peg(degrees), ["front#1|top"], fields);
  // The prism has 5 sides and 2 ends; the blend adds one face for each half of the front.
  expect(keys).toHaveLength(9);
  // Two sides of 30 make 60. What the bend takes from the length, the slanted far end nearly gives
  // back: at 5°, 2·tan 2.5° = 0.0873 against tan 5° = 0.0875.
  expect(removed / section).toBeCloseTo(60, 2);
});
