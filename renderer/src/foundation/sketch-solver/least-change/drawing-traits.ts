import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import type { Drawing } from "../drawing/drawing.ts";
import { mirrorTraits, placeTraits, symmetryTraits } from "../relations/anchors.ts";
import { jointTraits, radiusTraits } from "../relations/arcs.ts";
import { contentTraits } from "../relations/contents.ts";
import { cornerTraits } from "../relations/corners.ts";
import { equalRadii, equalSides, equalTraits } from "../relations/equals.ts";
import { gapTraits } from "../relations/gaps.ts";
import { equalReaches, reachesOf, reachTraits } from "../relations/reaches.ts";
import { measuredTraits, pieceTraits, sideTraits } from "../relations/sides.ts";
import { bandsOf, bandTraits } from "../relations/walls.ts";

import type { Trait } from "./trait.ts";
import { SHARES } from "./weights.ts";

/** With more sides, each of which looks at all others, it takes too long; holes look along the axes only. */
const MOST_FOR_GAPS = 250;
const MOST_FOR_CONTENTS = 1000;

/**
 * All of a drawing that would rather stay as it is, with what its changes cost. While points of it are pulled, what lies in
 * its outlines may be left behind.
 */
export function drawingTraits(drawing: Drawing, pulled: PulledShapes | undefined): readonly Trait[] {
  const { lines, arcs } = drawing;
  const hasGaps = lines.length <= MOST_FOR_GAPS;
  const hasContents = !pulled && lines.length + arcs.length <= MOST_FOR_CONTENTS;
  const bands = hasGaps ? bandsOf(drawing) : [];
  const reaches = reachesOf(drawing);
  // Shapes that have their place by the walls around them, or by a disc.
  const framed = new Set(bands.flatMap(({ inner }) => inner ?? []));
  const carried = new Set(reaches.flatMap((reach) => reach.carried ?? []));
  const own = [
    // Sides and arcs: directions, lengths and radii, and how they meet
    ...sideTraits(drawing),
    ...measuredTraits(drawing),
    ...pieceTraits(drawing),
    ...radiusTraits(drawing),
    ...jointTraits(drawing),
    // How thick an outline is, and how far things are from the middle of a disc
    ...(hasGaps ? gapTraits(drawing) : []),
    ...bands.flatMap((band) => bandTraits(band, drawing)),
    ...reaches.flatMap((reach) => reachTraits(reach, drawing)),
    // Corners: widths, levels and places
    ...cornerTraits(drawing),
    ...symmetryTraits(drawing),
    ...mirrorTraits(drawing),
    ...placeTraits(drawing),
    // What is about as large as another
    ...equalTraits([...equalSides(drawing), ...equalRadii(drawing), ...equalReaches(reaches)]),
  ];
  return [
    ...weighted(own, pulled?.shareOf ?? firmnessIn(drawing)),
    ...(pulled?.places ?? []),
    ...(hasContents ? contentTraits(drawing, framed, carried) : []),
  ];
}

const weighted = (traits: readonly Trait[], shareOf: (trait: Trait) => number): readonly Trait[] =>
  traits.map((trait) => {
    const share = shareOf(trait);
    return share === 1 ? trait : Object.assign({}, trait, { weight: trait.weight * share });
  });

/**
 * How much firmer a trait is: outlines don't bend for what lies in them, and windows move rather than change their size. One
 * that names several is as firm as the least firm of them. Where no outline lies in another or on it, all are alike.
 */
function firmnessIn({ outlines }: Drawing): (trait: Trait) => number {
  if (outlines.every(({ base }) => !base)) return () => 1;
  const bases = new Set(outlines.map(({ base }) => base));
  const shares = new Map(
    outlines.flatMap((outline) => {
      const share = bases.has(outline) ? SHARES.base : outline.frame && outline.shape.size > 1 ? SHARES.window : 1;
      return outline.spots.flatMap(({ along }) => along([1, 1]).map(([unknown]) => [unknown, share] as const));
    }),
  );
  return ({ unknowns }) => Math.min(...unknowns.map((unknown) => shares.get(unknown) ?? 1));
}
