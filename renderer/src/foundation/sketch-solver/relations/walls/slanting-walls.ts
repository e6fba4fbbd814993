import { isLevelOrUpright, type Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Shape } from "../../drawing/shape.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import { lineDistance } from "../measures.ts";

import { parallelTrait, MOST_SIDES, wallBetween, type Wall } from "./wall.ts";

/** The share of the shorter side by which a wall may get thicker along it: what is drawn by hand is hardly ever parallel. */
const TAPER = 0.1;

/** Between two slanting sides, as in half a cup, or between a window and its frame. */
export function slantingWalls({ at }: Drawing, { segments }: Layout, inBands: ReadonlySet<Shape>): readonly Wall[] {
  // A window with a band all round it keeps its distance already. With walls, too, both outlines would turn more easily.
  const slanting = segments
    .filter((side) => !isLevelOrUpright(side, at) && !inBands.has(side.shape))
    .toSorted((one, other) => one.length - other.length);
  if (slanting.length > MOST_SIDES) return [];
  return slanting.flatMap((short, i) => {
    const walls = slanting.slice(i + 1).flatMap((long) => wallBetween(short, long, TAPER * short.length) ?? []);
    // In a grille, a side has walls with all others: the nearest one says enough, and the rest would take long.
    const [nearest] = walls.toSorted((one, other) => one.thickness - other.thickness);
    return nearest && nearest.thickness < short.length ? [nearest] : [];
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
