import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import type { Drawing } from "../drawing/drawing.ts";
import { facingsOf } from "../drawing/facing.ts";
import { layoutOf } from "../drawing/layout.ts";
import { bowsOf, bowTraits } from "../relations/arcs/bows.ts";
import { curveTraits } from "../relations/arcs/curves.ts";
import { discsOf } from "../relations/arcs/discs.ts";
import { endsOnDiscs, endOnDiscTraits } from "../relations/arcs/ends-on-discs.ts";
import { radiusAndBendTraits, twinArcTraits } from "../relations/arcs/radii-and-bends.ts";
import { contentsOf } from "../relations/holes/contents.ts";
import { firmnessIn } from "../relations/holes/firmness.ts";
import { holesInDiscs, holeInDiscTraits, boltCircleTraits } from "../relations/holes/holes-in-discs.ts";
import { neighbourTraits } from "../relations/holes/neighbours.ts";
import { roomTraits } from "../relations/holes/rooms.ts";
import { radiusTraits, sectionAxes } from "../relations/outlines/half-sections.ts";
import { placeTraits } from "../relations/outlines/places.ts";
import { symmetryTraits } from "../relations/outlines/symmetry.ts";
import { widthAndLevelTraits } from "../relations/outlines/widths-and-levels.ts";
import { equalSideTraits } from "../relations/sides/equal-sides.ts";
import { lineTraits, measuredTraits } from "../relations/sides/lines.ts";
import { bandsOf, bandTraits } from "../relations/walls/bands.ts";
import { gapTraits } from "../relations/walls/gaps.ts";
import { roundWallTraits } from "../relations/walls/round-walls.ts";
import { slantingWalls, slantingWallTraits } from "../relations/walls/slanting-walls.ts";

import type { Trait } from "./trait.ts";

/**
 * All of a drawing that would rather stay as it is, with what its changes cost. While points of it are pulled, the gaps
 * between its shapes may change.
 */
export function drawingTraits(drawing: Drawing, pulled: PulledShapes | undefined): readonly Trait[] {
  const isPulled = pulled !== undefined;
  // What the relations need to know of each other: a hole that has its place in a disc keeps no distance from a side, too.
  const layout = layoutOf(drawing);
  const bands = bandsOf(drawing, layout);
  const discs = discsOf(drawing);
  const discEnds = endsOnDiscs(drawing, discs);
  const bows = bowsOf(drawing);
  const axes = sectionAxes(drawing, layout);
  const facings = facingsOf(drawing, layout);
  const holes = holesInDiscs(drawing, discs);
  const inDiscs = new Set(holes.map(({ shape }) => shape));
  const inBands = new Set(bands.flatMap(({ inner }) => inner ?? []));
  const contents = isPulled ? undefined : contentsOf(drawing, layout, inDiscs, inBands);
  const based = [...(contents?.free ?? [])].filter(layout.baseOf);
  const enclosed = new Set([...inDiscs, ...inBands, ...based.map(({ shape }) => shape)]);
  // Bows count like straight sides.
  const sided = { ...drawing, lines: [...drawing.lines, ...bows.values()] };
  const walls = slantingWalls(drawing, layout, inBands);
  const wallSides = new Set(walls.flatMap(({ side, other }) => [side.id, other.id]));
  const own = [
    // Sides: their lengths and directions, and which are as long as each other, as in stairs and fins
    ...lineTraits(drawing, discEnds, wallSides),
    ...bowTraits(drawing, bows),
    ...measuredTraits(drawing),
    ...equalSideTraits(drawing, facings),
    // Arcs and other curves: radii, and so the width of slots; the ends of handles and flats on discs
    ...radiusAndBendTraits(drawing, discs, bows),
    ...twinArcTraits(drawing, inBands),
    ...endOnDiscTraits(drawing, discEnds),
    ...curveTraits(drawing),
    // Walls: how thick and how even they are
    ...gapTraits(drawing, layout, discEnds),
    ...bandTraits(drawing, bands),
    ...walls.flatMap((wall) => slantingWallTraits(drawing, wall)),
    ...roundWallTraits(drawing, layout),
    // Outlines as a whole: width, height, symmetry, half the section of a turned part, and where they stand
    ...widthAndLevelTraits(sided, facings, discEnds, axes),
    ...symmetryTraits(drawing, layout),
    ...radiusTraits(sided, axes, wallSides),
    ...placeTraits(drawing, layout, discEnds, enclosed),
  ];
  // Outlines are firmer than what lies in them, and what is pulled gives way.
  const { shareOf, places } = pulled ?? { shareOf: firmnessIn(drawing, layout), places: [] };
  return [
    ...own.map((trait) => {
      const share = shareOf(trait);
      return share === 1 ? trait : Object.assign({}, trait, { weight: trait.weight * share });
    }),
    // Holes and what else lies in outlines, such as windows and texts
    ...holes.flatMap((hole) => holeInDiscTraits(drawing, hole)),
    ...(isPulled ? [] : boltCircleTraits(drawing, holes)),
    ...(contents ? [...roomTraits(contents), ...neighbourTraits(contents)] : []),
    ...places,
  ];
}
