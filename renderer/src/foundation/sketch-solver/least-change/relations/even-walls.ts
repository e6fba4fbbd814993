import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, Shape } from "../drawing.ts";
import { narrowest, type Layout } from "../layout.ts";
import type { Trait } from "../trait.ts";

import { SAME_DISTANCE, wallAlong, wallAround, type Wall } from "./wall-between.ts";

/** One side alone runs along many others by chance. */
const FEWEST_SIDES = 2;
// Shares of the width and height of an outline: above this one, a wall round it is a plate with an opening...
const THICK = 0.6;
/** ...and up to this one, what has it everywhere is a strip. */
const THIN = 0.2;
/** Of a strip. */
const ENDS = 2;
/** An angle may well have legs of two thicknesses. */
const FEWEST_LEGS = 3;

/**
 * Between an outline and another at the same distance all along, as offsets are: in it, or beside one that is open. In a
 * strip, both are the same.
 */
export interface Rim {
  readonly inner: Shape;
  readonly outer: Shape;
  readonly walls: readonly Wall[];
}

/** They keep that distance, and where one wall gets another thickness, so do all. */
export const evenWallTraits = ({ resized: distances }: Drawing, rims: readonly Rim[]): readonly Trait[] =>
  rims.flatMap(({ inner, outer, walls }) => {
    const thickness = walls[0]?.thickness ?? 0;
    const resized = distances.find(
      ({ shapes, drawn }) => shapes.has(inner) && shapes.has(outer) && Math.abs(drawn - thickness) < SAME_DISTANCE,
    );
    const times = resized ? resized.asked / resized.drawn : 1;
    return walls.flatMap(({ traits }) => traits(times));
  });

export function rimsOf(drawing: Drawing, layout: Layout): readonly Rim[] {
  const { figures, frameOf } = layout;
  const wallsFrom = wallsIn(drawing, layout);
  return figures.flatMap((figure, i) => {
    const frame = frameOf(figure);
    for (const other of frame ? [frame] : figures.slice(0, i)) {
      const sides = wallsFrom(figure.shape, other.shape);
      const walls = sides.length < FEWEST_SIDES ? [] : evenWalls(sides, THICK * narrowest(figure), 0);
      if (walls.length > 0) return [{ inner: figure.shape, outer: other.shape, walls }];
    }
    return [];
  });
}

/** Outlines that are as thick from end to end, such as bent sheet from the side. */
export function stripsOf(drawing: Drawing, layout: Layout): readonly Rim[] {
  const wallsFrom = wallsIn(drawing, layout);
  return layout.figures.flatMap((figure) => {
    const { shape } = figure;
    const sides = wallsFrom(shape, shape);
    if (sides.length < 2 * FEWEST_LEGS + ENDS) return [];
    const walls = evenWalls(sides, THIN * narrowest(figure), ENDS);
    return walls.length > 0 ? [{ inner: shape, outer: shape, walls }] : [];
  });
}

/** Looked for only when it is asked for. */
type WallsOfSide = () => readonly Wall[];

/** From each side of a shape to those of another. */
function wallsIn(drawing: Drawing, { straight, round }: Layout): (from: Shape, to: Shape) => readonly WallsOfSide[] {
  const lines = groupBy(straight, ({ shape }) => shape);
  const arcs = groupBy(
    round.filter(({ isCircle }) => !isCircle),
    ({ shape }) => shape,
  );
  return (from, to) => [
    ...(lines.get(from) ?? []).map(
      (line) => () => (lines.get(to) ?? []).flatMap((other) => wallAlong(drawing, line, other)),
    ),
    ...(arcs.get(from) ?? []).map(
      (arc) => () => (arcs.get(to) ?? []).flatMap((other) => wallAround(drawing, arc, other)),
    ),
  ];
}

/** One from each side but the ends; none where they aren't equally thick. */
function evenWalls(sides: readonly WallsOfSide[], thickest: number, ends: number): readonly Wall[] {
  const first = sides.slice(0, ends + 1).flatMap((wallsOf) => wallsOf());
  for (const { thickness } of first.filter((wall) => wall.thickness < thickest)) {
    const even: Wall[] = [];
    for (const [i, wallsOf] of sides.entries()) {
      if (even.length < i - ends) break;
      const wall = wallsOf().find((each) => Math.abs(each.thickness - thickness) < SAME_DISTANCE);
      if (wall) even.push(wall);
    }
    if (even.length >= sides.length - ends) return even;
  }
  return [];
}
