import { isLevelOrUpright, type Drawing, type Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import { lineDistance } from "../measures.ts";

import { parallelTrait, MOST_SIDES, wallBetween, type Wall } from "./wall.ts";

/** The share of the shorter side by which a wall may get thicker along it: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;

/** Between two slanting sides, as in half a cup, or of a window and what that lies in. */
export function slantingWalls({ at }: Drawing, { segments }: Layout, inBands: ReadonlySet<Shape>): readonly Wall[] {
  // What lies at one distance all round keeps that already, and would make it easier to turn both.
  const slanting = segments
    .filter((side) => !isLevelOrUpright(side, at) && !inBands.has(side.shape))
    .toSorted((one, other) => one.length - other.length);
  if (slanting.length > MOST_SIDES) return [];
  return slanting.flatMap((short, i) => {
    const walls = slanting.slice(i + 1).flatMap((long) => wallBetween(short, long, TAPER * short.length) ?? []);
    // Behind the nearest one, other walls begin.
    return walls
      .filter(({ thickness }) => thickness < short.length)
      .toSorted((one, other) => one.thickness - other.thickness)
      .slice(0, 1);
  });
}

/** It keeps its thickness, and its sides turn as one. */
export function slantingWallTraits({ at }: Drawing, wall: Wall): readonly Trait[] {
  const { side, other } = wall;
  return [
    ...lengthTraits("gap", LENGTHS.slantingWall, lineDistance([side.a, side.b], other, at)),
    parallelTrait(PLACES.slantingWall, wall, at),
  ];
}
