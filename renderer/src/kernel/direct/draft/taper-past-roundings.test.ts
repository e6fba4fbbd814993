/*
 * Extrudes outlines with tapered walls in one shared kernel session and compares the volumes with
 * formulas, for roundings that shrink to nothing before the end. The rounded rectangle's outline
 * and its expected volume come from two helpers that have to be given the same size and radii.
 * Pockets, holes and a round neighbour reuse the same idea with other sums, and the last case
 * expects an error instead of a solid.
 */
import { expect, it } from "vitest";

import { toRadians } from "#foundation/basics/math/angles.ts";
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isClosedMesh } from "#foundation/geometry/triangles/is-closed-mesh.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, onXY, rectangle, sketchStep, together } from "#test/support/kernel/solid-steps.ts";
import { arc, line, type WrittenSketch } from "#test/support/sketch/written-sketch.ts";

const session = await openKernelSession();

type Radii = readonly [number, number, number, number];

/** About the origin; the corners follow each other from the lower left one. */
function roundedRectangle(width: number, height: number, radii: Radii): WrittenSketch {
  const points: Record<string, Vec2> = {};
  const curves: Record<string, ReturnType<typeof arc | typeof line>> = {};
  for (const [index, radius] of radii.entries()) {
    // Corners 1 and 2 lie on the right and 2 and 3 at the top, so the outline runs
    // counterclockwise. In a 40 by 30 rectangle corner 0 is at [-20, -15], and a radius of 1 puts
    // its centre at [-19, -14].
    const [x, y] = [index === 1 || index === 2 ? width / 2 : -width / 2, index > 1 ? height / 2 : -height / 2];
    const [inX, inY] = [x - Math.sign(x) * radius, y - Math.sign(y) * radius];
    const ends: readonly [Vec2, Vec2] = [
      [x, inY],
      [inX, y],
    ];
    // The outline reaches an even corner along an upright side and an odd one along a level side,
    // so the ends swap to keep every arc running the same way round.
    const [from, to] = index % 2 === 0 ? ends : [ends[1], ends[0]];
    Object.assign(points, { [`from${index}`]: from, [`to${index}`]: to, [`centre${index}`]: [inX, inY] });
    curves[`arc${index}`] = arc(`centre${index}`, `from${index}`, `to${index}`);
    // The remainder leads the last side back to corner 0, which closes the outline.
    curves[`side${index}`] = line(`to${index}`, `from${(index + 1) % 4}`);
  }
  return { points, curves };
}

/** Of such a rectangle that narrows on the way up. */
function taperedVolume(width: number, height: number, radii: Radii, length: number, degrees: number): number {
  const slope = Math.tan(toRadians(degrees));
  const inset = length * slope;
  // The integral of (width - 2d)(height - 2d) over the length, where d grows evenly from 0 to the
  // inset.
  const sharp = length * (width * height - (width + height) * inset + (4 * inset ** 2) / 3);
  // A rounding of radius r leaves (1 - π/4)r² of its corner empty. The radius shrinks with the
  // inset and stays at 0 once it is used up, hence the maximum.
  const missing = sumOf(radii, (r) => ((1 - Math.PI / 4) * (r ** 3 - Math.max(0, r - inset) ** 3)) / (3 * slope));
  return sharp - missing;
}

// The insets are about 1.57, 1.57 and 2.14 mm. In the second case the radii 0.5 and 1 vanish while
// 2 and 3 reach the end, so both kinds of wall occur in one solid.
it.each<[radii: Radii, size: readonly [number, number], length: number, degrees: number]>([
  [[1, 1, 1, 1], [40, 30], 30, 3],
  [[0.5, 3, 2, 1], [40, 30], 30, 3],
  [[0.5, 0.5, 0.5, 0.5], [18, 18], 8, 15],
])("narrows past roundings of %o mm, which end in a sharp edge", async (radii, [width, height], length, degrees) => {
  const outline = sketchStep("outline", roundedRectangle(width, height, radii));
  const steps = [outline, extrudeStep("cap", "outline", { distance: length, taper: degrees })];
  const [[body], [straight]] = [
    (await session.evaluate(steps)).bodies,
    (await session.evaluate([outline, extrudeStep("cap", "outline")])).bodies,
  ];
  expect(body?.valid).toBe(true);
  expect(body?.volume).toBeCloseTo(taperedVolume(width, height, radii, length, degrees), 5);
  const names = (of: typeof body) => of?.faces.map(({ key, aliases }) => [key, ...(aliases ?? [])].join()).toSorted();
  // The straight extrusion has another height but the same walls, so a rounding that ends in a tip
  // must still keep its face and its name.
  expect(names(body)).toEqual(names(straight));
  const [exported] = await session.exportMesh(steps, { tolerance: 0.01, angularTolerance: 0.3 });
  expect(exported && isClosedMesh(exported.mesh)).toBe(true);
});

it("does so in pockets and in narrowing holes", async () => {
  const radii = [1, 1, 1, 1] as const;
  const hole = roundedRectangle(40, 30, radii);
  const block = [sketchStep("square", rectangle([-30, -25], 60, 50)), extrudeStep("block", "square")];
  const pocket = extrudeStep("pocket", "opening", { distance: -9, operation: "cut", taper: 8 });
  const cut = await session.evaluate([...block, sketchStep("opening", hole, onXY(10)), pocket]);
  // The block holds 60 × 50 × 10 = 30000, and the pocket narrows with depth by about 1.26 mm, more
  // than its radius of 1.
  expect(cut.bodies[0]?.volume).toBeCloseTo(30000 - taperedVolume(40, 30, radii, 9, 8), 5);

  const regions = ["line0+line1+line2+line3"];
  const frame = extrudeStep("frame", "both", {
    profile: { kind: "sketch", featureId: "both", regions },
    taper: -8,
  });
  const widening = await session.evaluate([sketchStep("both", together(rectangle([-30, -25], 60, 50), hole)), frame]);
  const outset = 10 * Math.tan(toRadians(8));
  // A negative taper widens the outer walls, so the inset enters the formula with its sign turned;
  // 110 is 60 + 50. The hole narrows at the same time and is taken off below.
  const outside = 10 * (3000 + 110 * outset + (4 * outset ** 2) / 3);
  expect(widening.bodies[0]?.volume).toBeCloseTo(outside - taperedVolume(40, 30, radii, 10, 8), 5);
});

it("narrows past roundings beside a round wall", async () => {
  const [radius, rounding, length, degrees] = [15, 1, 10, 8];
  const inner = radius - rounding;
  // The small circles touch the chord from above and the large one from within: their centres lie
  // 1 above the chord and 14 from the middle.
  const x = Math.sqrt(inner ** 2 - rounding ** 2);
  const outwards = radius / inner;
  const halfDisc = sketchStep("half", {
    points: {
      left: [-x, 0],
      right: [x, 0],
      middle: [0, 0],
      one: [x, rounding],
      other: [-x, rounding],
      from: [x * outwards, rounding * outwards],
      to: [-x * outwards, rounding * outwards],
    },
    curves: {
      chord: line("left", "right"),
      first: arc("one", "right", "from"),
      bow: arc("middle", "from", "to"),
      last: arc("other", "to", "left"),
    },
  });
  const { bodies } = await session.evaluate([
    halfDisc,
    extrudeStep("grip", "half", { distance: length, taper: degrees }),
  ]);

  // Up to the tips of the cones, the outline is what lies within a shrinking distance of its innermost part.
  const slope = Math.tan(toRadians(degrees));
  // The chord moves up by the inset while the bow's radius shrinks by it, which leaves a segment
  // of a circle without roundings.
  const areaAt = (inset: number): number => {
    const left = radius - inset;
    return left ** 2 * Math.acos(inset / left) - inset * Math.sqrt(left ** 2 - inset ** 2);
  };
  const around = 2 * x + 2 * inner * Math.acos(rounding / inner);
  // Integrates area + around × t + πt² for t from 0 to the rounding, which is the innermost
  // outline grown by t.
  const below = areaAt(rounding) * rounding + (around * rounding ** 2) / 2 + (Math.PI * rounding ** 3) / 3;
  // Midpoint sum over the insets past the tips, from 1 to about 1.41. Both parts are measured
  // along the inset, and dividing by the slope turns them into heights.
  const step = (length * slope - rounding) / 1000;
  const above = sumOf([...Array(1000).keys()], (index) => areaAt(rounding + (index + 0.5) * step) * step);
  expect(bodies[0]?.valid).toBe(true);
  expect(bodies[0]?.volume).toBeCloseTo((below + above) / slope, 4);
});

it("refuses the round end of a slot, whose walls do meet", async () => {
  const slot = sketchStep("slot", {
    points: { a: [0, -2], b: [20, -2], c: [20, 2], d: [0, 2], left: [0, 0], right: [20, 0] },
    curves: { front: line("a", "b"), end: arc("right", "b", "c"), back: line("c", "d"), start: arc("left", "d", "a") },
  });
  // The long sides are 4 mm apart and would meet after about 7.5 mm. Being parallel, they have no
  // corner to which the round ends could be extended.
  const { errors } = await session.evaluate([slot, extrudeStep("key", "slot", { taper: 15 })]);
  expect(errors).toEqual({
    key: "Taper failed: the walls meet before the end; use a smaller angle or distance",
  });
});
