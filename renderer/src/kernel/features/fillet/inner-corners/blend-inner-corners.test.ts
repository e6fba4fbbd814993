/*
 * Fillets the whole outline of an end face on paddles and an open spanner, and compares the volume
 * left with one computed without the kernel. The outline is drawn from a few dimensions and turned
 * about the centre of the head; turning changes no volume, so the expected value ignores it. That
 * value comes from the area of the outline at a given inset, summed over the height of the
 * rounding.
 */
import { expect, it } from "vitest";

import { toRadians } from "#foundation/basics/math/angles.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { GrowingModel } from "#test/support/kernel/growing-model.ts";
import { extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";
import type { WrittenSketch } from "#test/support/sketch/written-sketch.ts";

import { evaluateFilletChamfer } from "../evaluate-fillet-chamfer.ts";

const HEIGHT = 12;
const LENGTH = 130;

interface Spanner {
  /**
   * A radius. It must exceed both sides of the handle, and the mouth plus twice the rounding, or
   * the square roots below give NaN.
   */
  readonly head: number;
  /** From the middle of the head to either side of the handle. */
  readonly handle: readonly [above: number, below: number];
  /** Half the width of the gap in the head, if it has one. */
  readonly mouth?: number;
}

function outline({ head, handle: [above, below], mouth }: Spanner, turn: number): WrittenSketch {
  const [cos, sin] = [Math.cos(toRadians(turn)), Math.sin(toRadians(turn))];
  const at = (x: number, y: number): Vec2 => [x * cos - y * sin, x * sin + y * cos];
  // How far from the middle the head's circle lies at that height: for head 24 and y 12 it is
  // √432, about 20.78.
  const onHead = (y: number): number => Math.sqrt(head ** 2 - y ** 2);
  const points = { centre: at(0, 0), a: at(onHead(above), above), b: at(onHead(below), -below) };
  const handle = {
    under: { kind: "line", a: "b", b: "c" },
    end: { kind: "line", a: "c", b: "d" },
    over: { kind: "line", a: "d", b: "a" },
  } as const;
  const far = { c: at(LENGTH, -below), d: at(LENGTH, above) };
  if (mouth === undefined) {
    return {
      points: { ...points, ...far },
      curves: { round: { kind: "arc", center: "centre", start: "a", end: "b" }, ...handle },
    };
  }
  // The floor of the gap, from f to g, runs through the centre of the head; areaWithin relies on
  // this. The gap also divides the round into two arcs.
  const tips = { e: at(-onHead(mouth), mouth), f: at(0, mouth), g: at(0, -mouth), h: at(-onHead(mouth), -mouth) };
  return {
    points: { ...points, ...far, ...tips },
    curves: {
      lower: { kind: "arc", center: "centre", start: "h", end: "b" },
      ...handle,
      upper: { kind: "arc", center: "centre", start: "a", end: "e" },
      m1: { kind: "line", a: "e", b: "f" },
      m2: { kind: "line", a: "f", b: "g" },
      m3: { kind: "line", a: "g", b: "h" },
    },
  };
}

/** What the outline encloses when all its sides go inwards by so much. */
function areaWithin({ head, handle, mouth }: Spanner, inset: number): number {
  const radius = head - inset;
  /** Of the half disc on one side of its middle, up to that height. */
  const slice = (height: number): number =>
    (height * Math.sqrt(radius ** 2 - height ** 2) + radius ** 2 * Math.asin(height / radius)) / 2;
  // On each side, a rectangle from the middle of the head to the handle's end, less what the disc
  // already covers. With side 12 and inset 3 it is 9 by 127.
  const beyond = handle.map((side) => (side - inset) * (LENGTH - inset) - slice(side - inset));
  // The gap grows as the solid shrinks: its half width becomes mouth + inset, and its floor moves
  // inset beyond the centre, which adds the strip in the second term.
  const gap = mouth === undefined ? 0 : 2 * (slice(mouth + inset) + inset * (mouth + inset));
  return Math.PI * radius ** 2 + beyond.reduce((sum, area) => sum + area, 0) - gap;
}

/** By Simpson's rule along the angle of the rounding. */
function roundedVolume(spanner: Spanner, radius: number): number {
  // Must be even, as Simpson's rule takes the slices in pairs.
  const steps = 200;
  const slices = Array.from({ length: steps + 1 }, (_, index) => {
    const angle = (index / steps) * (Math.PI / 2);
    const weight = index % steps === 0 ? 1 : 2 + 2 * (index % 2);
    // At this angle the section lies radius · sin(angle) above the start of the rounding and is
    // inset by radius · (1 − cos(angle)). The last factor, radius · cos(angle), turns a step in
    // angle into a step in height.
    return weight * areaWithin(spanner, radius * (1 - Math.cos(angle))) * radius * Math.cos(angle);
  });
  const rounded = slices.reduce((sum, slice) => sum + slice, 0) * (Math.PI / 2 / steps / 3);
  // Below the rounding the section is whole: with radius 3, the lower 9 of the 12.
  return areaWithin(spanner, 0) * (HEIGHT - radius) + rounded;
}

it.each<[name: string, Spanner, turn: number, radius: number]>([
  ["a paddle drawn at a slant", { head: 24, handle: [12, 12] }, 45, 3],
  ["a paddle drawn at another slant", { head: 24, handle: [12, 12] }, 200, 1],
  ["an open spanner", { head: 24, handle: [11, 5], mouth: 8 }, 0, 1],
])("%s is rounded all round", async (_name, spanner, turn, radius) => {
  const model = new GrowingModel(sketchStep("s", outline(spanner, turn)), extrudeStep("a", "s", { distance: HEIGHT }));
  const rim = { kind: "faceEdges", face: model.face("a", "a:end:") } as const;
  const step = { id: "f", name: "", suppressed: false, kind: "fillet", edges: [], rules: [rim], radius } as const;
  await evaluateFilletChamfer(step, model.state, model.context);
  expect(model.volume("a")).toBeCloseTo(roundedVolume(spanner, radius), 1);
});
