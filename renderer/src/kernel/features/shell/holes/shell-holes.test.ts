/*
 * Hollows solids with holes whose walls run into the sides, into each other or into the floor, and
 * compares the volume of each result with one worked out by hand. The plain box measures 40 by 30
 * by 20 mm, hence the 24,000, and walls are 2 mm thick unless a case says otherwise. Each expected
 * volume is that of the solid with its holes, less the room inside, where the room leaves out what
 * the walls round the holes take up.
 */
import { describe, expect, it } from "vitest";

import {
  box,
  context,
  cutDisc,
  isUpright,
  make,
  rounded,
  shell,
  type ShellCase,
} from "#test/support/kernel/hollowed-solids.ts";

const { volumeOf, isSolidValid } = context;

/**
 * Its area is 48: two flat sides of 4 mm lie 8 mm apart, and it is 8 mm wide in the middle. The
 * four slanting sides are each √20 long.
 */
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
/**
 * The floor is at z = 6, so its 4 mm wall reaches down to z = 2, into the bottom wall that ends at
 * z = 4. The column of radius 7 therefore goes through the whole height of the room.
 */
const pocket = make.cut(box, make.cylinder(3, 14, [20, 15, 6]));
/**
 * The pocket goes down to z = 12 and the blind hole up to z = 14, with its axis 1 mm outside the
 * pocket's side. With 2 mm walls the one begins at z = 10 and the other ends at z = 16, so they
 * share 6 mm of height, which the expected volume must count once.
 */
const breached = make.cut(make.cut(box, make.box([16, 8, 8], [12, 12, 12])), make.cylinder(3.5, 14, [20, 21, 0]));
/**
 * The chamfer widens the hole from radius 2 to 3 over the last millimetre. Its wall doesn't show
 * in the room: at z = 18, under the top wall, its radius is 2 + 2.83 - 1 = 3.83, less than the 4
 * of the straight wall.
 */
const countersunk = rounded(
  make.cut(box, make.cylinder(2, 20, [5, 15, 0])),
  1,
  ({ curve, midpoint: [, , z] }) => curve === "circle" && z === 20,
  "chamfer",
);

describe("a shell", () => {
  // The first number given to cutDisc is a radius, the second how far from the centre a straight
  // line cuts the disc; the part with the centre counts. In the first case a hole of radius 2.5
  // with a 2 mm wall makes 4.5, and its axis at x = 5 is 3 mm from the room's side at x = 2. Where
  // both sides cut the disc, twice that area less the full disc is the band between them.
  it.each<ShellCase>([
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
    [
      "behind a vent that is as deep as a thin wall",
      make.cut(make.box([60, 40, 12]), make.box([1.5, 0.4, 5.6], [9, 0, 3])),
      { thickness: 0.4, open: ["top#2"] },
      60 * 40 * 12 - 1.5 * 0.4 * 5.6 - 59.2 * 39.2 * 11.6 + 2.3 * 0.4 * 6.4,
    ],
  ])("%s", async (_case, solid, request, volume) => {
    const { shape } = await shell(solid, request);
    // Validity is checked as well, since a broken solid could still have the right volume. Four
    // digits are fine enough to notice the wall that is a micrometre thicker, which makes a
    // difference of about 0.5 mm³.
    expect([isSolidValid(shape), volumeOf(shape)]).toEqual([true, expect.closeTo(volume, 4)]);
  });
});
