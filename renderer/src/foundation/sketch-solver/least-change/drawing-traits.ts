import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import type { Drawing } from "../drawing/drawing.ts";
import { arcJointTraits } from "../relations/arcs/arc-joints.ts";
import { curveTraits } from "../relations/arcs/curves.ts";
import { handleWidthTraits } from "../relations/arcs/handles.ts";
import { arcRadiusTraits, roundSlotTraits, twinArcTraits } from "../relations/arcs/radii.ts";
import { equalDistanceTraits } from "../relations/holes/distances.ts";
import { firmnessIn } from "../relations/holes/firmness.ts";
import { holeInDiscTraits, reachOf } from "../relations/holes/holes-in-discs.ts";
import { neighbourTraits } from "../relations/holes/neighbours.ts";
import { roomTraits } from "../relations/holes/rooms.ts";
import { twinWindowTraits } from "../relations/holes/windows.ts";
import { radiusTraits } from "../relations/outlines/half-sections.ts";
import { placeTraits } from "../relations/outlines/places.ts";
import { symmetryTraits } from "../relations/outlines/symmetry.ts";
import { widthAndLevelTraits } from "../relations/outlines/widths-and-levels.ts";
import { partsOf, placedByOthers } from "../relations/parts.ts";
import { equalSideTraits } from "../relations/sides/equal-sides.ts";
import { endOnSideTraits, lineTraits, measuredTraits } from "../relations/sides/lines.ts";
import { bandTraits } from "../relations/walls/bands.ts";
import { gapTraits } from "../relations/walls/gaps.ts";

import type { Trait } from "./trait.ts";

/**
 * All of a drawing that would rather stay as it is, with what its changes cost. While points of it are pulled, the rooms
 * between its outlines may change.
 */
export function drawingTraits(drawing: Drawing, pulled: PulledShapes | undefined): readonly Trait[] {
  const parts = partsOf(drawing);
  const { layout, discs, endsOnDiscs, holesInDiscs, bands, inBands, spaced } = parts;
  const own = [
    // Sides: their lengths and directions, and which are as long as each other, as in stairs and fins
    ...lineTraits(drawing, endsOnDiscs),
    ...measuredTraits(drawing),
    ...endOnSideTraits(drawing),
    ...equalSideTraits(drawing),
    // Arcs and other curves: radii, and so the width of slots; the ends of handles and flats on discs
    ...arcRadiusTraits(drawing, discs),
    ...twinArcTraits(drawing, inBands),
    ...roundSlotTraits(drawing, layout.solidArcs),
    ...arcJointTraits(drawing, discs),
    ...handleWidthTraits(drawing, endsOnDiscs),
    ...curveTraits(drawing),
    // Walls: how thick they are
    ...gapTraits(drawing, layout, endsOnDiscs),
    ...bands.flatMap((band) => bandTraits(drawing, band)),
    // Outlines as a whole: width, height, symmetry, half the section of a turned part, and where they stand
    ...widthAndLevelTraits(drawing, endsOnDiscs, parts.sectionAxes),
    ...symmetryTraits(drawing, layout),
    ...radiusTraits(drawing, parts.sectionAxes),
    ...placeTraits(drawing, layout, endsOnDiscs, placedByOthers(parts, !pulled)),
  ];
  const inDiscs = holesInDiscs.flatMap((hole) => holeInDiscTraits(drawing, hole));
  if (pulled) return [...weighted(own, pulled.shareOf), ...inDiscs, ...pulled.places];
  return [
    // Outlines are firmer than what lies in them.
    ...weighted(own, firmnessIn(drawing, layout)),
    ...inDiscs,
    ...equalDistanceTraits(
      holesInDiscs.map((hole) => reachOf(drawing, hole)),
      drawing,
    ),
    // Holes and what else lies in outlines, such as windows and texts
    ...roomTraits(spaced),
    ...twinWindowTraits(spaced),
    ...neighbourTraits(spaced),
  ];
}

const weighted = (traits: readonly Trait[], shareOf: (trait: Trait) => number): readonly Trait[] =>
  traits.map((trait) => {
    const share = shareOf(trait);
    return share === 1 ? trait : Object.assign({}, trait, { weight: trait.weight * share });
  });
