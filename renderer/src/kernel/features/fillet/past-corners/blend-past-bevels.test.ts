/*
 * Measures how much volume goes when edges that end at an already blended top are rounded or
 * bevelled, and compares it with figures worked out without the kernel. Those figures come from
 * the area a blend removes at one corner, summed over the height, because the walls stand back
 * further the higher a cut lies within the top's blend. Two further tests pick blends that must be
 * refused, and the last compares a joint fillet with separate ones.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { blendBlock, type BlendFields } from "#test/support/kernel/blend-block.ts";
import { blended, editedPart, make, plate, slot } from "#test/support/kernel/edited-part.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

type Kind = BlendFields["kind"];

/** 20 by 30 and 10 high, with its whole top bevelled or rounded. */
const blendedTop = (kind: Kind, size: number) => () =>
  blended(kind, make.box([20, 30, 10]), size, [10, 0, 10], [20, 15, 10], [10, 30, 10], [0, 15, 10]);

/** What a round of 2 takes off a square corner whose sides stand back by that much. */
function offRound(inset: number): number {
  // The round's axis lies 2 inside both walls, so `far` is what remains from it to a wall that
  // stands back, and `near` is where the circle crosses that wall. The area between them is 4 − π
  // at inset 0 and about 0.015 at 0.5. It holds up to an inset of 2 − √2, about 0.586, where the
  // round no longer reaches the walls.
  const far = 2 - inset;
  const near = Math.sqrt(4 - far ** 2);
  return far * (far - near) - 2 * (Math.asin(far / 2) - Math.asin(near / 2));
}

/**
 * Both walls stand back, so the triangle's legs lose twice the inset: a bevel of 2 at inset 0.5
 * leaves legs of 1 and an area of 0.5. A bevel of 1 has run out at that inset, hence the floor at
 * 0.
 */
const offBevel = (distance: number) => (inset: number) => Math.max(0, distance - 2 * inset) ** 2 / 2;

it.each<[string, BlendFields, top: Kind, size: number, (inset: number) => number]>([
  ["rounds", { kind: "fillet", radius: 2 }, "chamfer", 0.5, offRound],
  ["bevels", { kind: "chamfer", distance: 2 }, "chamfer", 0.5, offBevel(2)],
  ["bevels, by less than that is high,", { kind: "chamfer", distance: 1 }, "fillet", 2, offBevel(1)],
])("%s upright edges through the blend of the top above them", async (_, fields, top, size, offCorner) => {
  const { removed, keys } = await blendBlock(blendedTop(top, size), ["front|right", "back|left"], fields);
  const steps = 1000;
  const heights = Array.from({ length: steps }, (_step, step) => ((step + 0.5) * size) / steps);
  // Heights count from where the top's blend begins: a bevel leans in as fast as it rises, a round
  // follows its circle.
  const insets = heights.map((height) => (top === "chamfer" ? height : size - Math.sqrt(size ** 2 - height ** 2)));
  const inBlend = insets.reduce((sum, inset) => sum + (offCorner(inset) * size) / steps, 0);
  expect(removed).toBeCloseTo(2 * (offCorner(0) * (10 - size) + inBlend), 4);
  const word = fields.kind === "fillet" ? "round" : "chamfer";
  expect(keys.filter((key) => key.startsWith("f:"))).toEqual([`f:${word}:0`, `f:${word}:1`]);
});

it("bevels the inside corner of an angle together with its outer ones", async () => {
  const outline = [
    [0, 0],
    [40, 0],
    [40, 12],
    [12, 12],
    [12, 40],
    [0, 40],
  ] as const;
  const middles = outline.map(([x, y], index) => {
    const [toX, toY] = outline[(index + 1) % outline.length] ?? [x, y];
    return [(x + toX) / 2, (y + toY) / 2, 10] as const;
  });
  const angle = () => blended("chamfer", make.prism(outline, 10), 0.5, ...middles);
  const outer = ["front|left", "front|right#2", "back#2|right#2", "back#1|right#1", "back#1|left"];
  const { removed, keys } = await blendBlock(angle, [...outer, "back#2|right#1"], { kind: "chamfer", distance: 2 });
  // An outer corner loses 2 over 9.5 of height and 7/12 within the top bevel. The inside corner
  // gains material instead, and its filling ends under the top's bevels carried on downwards,
  // which costs it 2/3.
  expect(removed).toBeCloseTo(5 * (2 * 9.5 + 7 / 12) - (2 * 9.5 - 2 / 3), 6);
  expect(keys.filter((key) => key.startsWith("f:chamfer:"))).toHaveLength(6);
});

it.each(["fillet", "chamfer"] as const)(
  "refuses rounds wider than half a box with a %s round its top",
  async (kind) => {
    // Two rounds of 10.5 would need 21 of a side that is 20 long.
    const corners = ["front|left", "front|right", "back|left", "back|right"];
    await expect(blendBlock(blendedTop(kind, 0.5), corners, { kind: "fillet", radius: 10.5 })).rejects.toThrow(
      "Fillet failed",
    );
  },
);

it("cuts no flat into the round corner that such an edge goes on in", async () => {
  const corners: readonly Vec3[] = [
    [0, 0, 5],
    [40, 0, 5],
    [40, 30, 5],
    [0, 30, 5],
  ];
  const rounded = blended("fillet", plate(), 8, ...corners);
  // Just across the edge below the bevel, which the library can't bevel then.
  const grooved = make.cut(blended("chamfer", rounded, 2.4, [20, 0, 10]), make.box([50, 2, 3], [-5, 14, 7.5]));
  const { state, context, edge } = editedPart(grooved);
  // Both pieces, left and right of the groove, run on smoothly into the arc of a round corner.
  const edges = [edge(0, 10, 7.6), edge(0, 20, 7.6)];
  const chamfer = { id: "f", name: "Chamfer", kind: "chamfer", suppressed: false, distance: 1.4, edges } as const;
  await expect(evaluateFilletChamfer(chamfer, state, context)).rejects.toThrow("Chamfer failed");
});

/** With its whole top bevelled. */
const bevelledPlate = () => blended("chamfer", plate(), 0.5, [20, 0, 10], [40, 15, 10], [20, 30, 10], [0, 15, 10]);

/** By a fillet of such edges, of a plate with a slot through it. */
async function takenOffSlotted(...edges: readonly Vec3[]): Promise<number> {
  const { body, context, state, edge } = editedPart(make.cut(bevelledPlate(), slot(20, -5)));
  // Has to be measured first, since evaluating the feature changes the shape that `body` holds.
  const before = context.volumeOf(body.shape);
  const picked = edges.map((point) => edge(...point));
  const fillet = { id: "f", name: "Fillet", kind: "fillet", suppressed: false, radius: 2, edges: picked } as const;
  await evaluateFilletChamfer(fillet, state, context);
  return before - context.volumeOf(body.shape);
}

it("rounds the whole rim of a slot together with such an edge", async () => {
  const [corner, rim] = [[0, 0, 5] as const, [20, 12, 0] as const];
  expect(await takenOffSlotted(corner, rim)).toBeCloseTo(
    (await takenOffSlotted(corner)) + (await takenOffSlotted(rim)),
    4,
  );
});
