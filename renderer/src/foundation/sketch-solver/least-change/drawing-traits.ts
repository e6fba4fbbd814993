import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import type { Drawing } from "../drawing/drawing.ts";
import { placeTraits, symmetryTraits } from "../relations/anchors.ts";
import { equalRadii, jointTraits, radiusTraits } from "../relations/arcs.ts";
import { nearCornerTraits, stepsBetween, widthsOf } from "../relations/contents.ts";
import { cornerTraits } from "../relations/corners.ts";
import { equalDistance, keepDistance } from "../relations/distances.ts";
import { equalTraits } from "../relations/equals.ts";
import { gapTraits } from "../relations/gaps.ts";
import { equalReaches, reachesOf, reachTraits } from "../relations/reaches.ts";
import { equalMargins, offTrait, roomsAround, roomTraits } from "../relations/rooms.ts";
import { equalSides, measuredTraits, pieceTraits, sideTraits } from "../relations/sides.ts";
import { bandsOf, bandTraits } from "../relations/walls.ts";

import { firmnessIn, weighted } from "./firmness.ts";
import type { Trait } from "./trait.ts";
import { PLACES } from "./weights.ts";

/** With more sides, each of which looks at all others, it takes too long. */
const MOST_FOR_GAPS = 250;
const MOST_FOR_ROOMS = 1000;

/**
 * All of a drawing that would rather stay as it is, with what its changes cost. While points of it are pulled, the rooms
 * between its outlines may change.
 */
export function drawingTraits(drawing: Drawing, pulled: PulledShapes | undefined): readonly Trait[] {
  const { lines, arcs, outlines, sent, round, near } = drawing;
  const reaches = reachesOf(drawing);
  const hasGaps = lines.length <= MOST_FOR_GAPS;
  const bands = hasGaps ? bandsOf(drawing) : [];

  // What lies in outlines or stands on them, unless walls all around it or a disc place it already
  const rims = new Set(bands.map(({ inner }) => inner));
  const onDiscs = new Set(reaches.flatMap(({ carried }) => carried ?? []));
  const hasRooms = lines.length + arcs.length <= MOST_FOR_ROOMS;
  const apart = hasRooms ? outlines.filter((each) => !rims.has(each) && !sent.has(each.shape)) : [];
  const contents = apart.filter(({ shape }) => !onDiscs.has(shape));
  const rooms = apart.flatMap((outline) => roomsAround(drawing, outline));
  const keptRooms = rooms.filter(({ outline }) => contents.includes(outline));
  const steps = stepsBetween(drawing, contents);
  const widths = contents
    .filter(({ shape, base }) => base && !round.has(shape))
    .flatMap((each) => widthsOf(drawing, each));

  const own = [
    // Sides and arcs: directions, lengths and radii, and how they meet
    ...sideTraits(drawing),
    ...measuredTraits(drawing),
    ...pieceTraits(drawing),
    ...radiusTraits(drawing),
    ...jointTraits(drawing),
    // Distances within an outline, and along walls and offsets: how thick it is
    ...reaches.flatMap((reach) => reachTraits(reach, drawing)),
    ...(hasGaps ? gapTraits(drawing) : []),
    ...bands.flatMap(bandTraits),
    // Corners: widths, levels and places
    ...cornerTraits(drawing),
    ...placeTraits(drawing, pulled !== undefined),
    // What is as large as another
    ...equalTraits([...equalSides(drawing), ...equalRadii(drawing)]),
    ...symmetryTraits(drawing),
  ];
  if (pulled) return [...weighted(own, pulled.shareOf), ...pulled.places];
  return [
    ...weighted(own, firmnessIn(drawing)),
    // Holes and what else lies in outlines, such as windows and texts
    ...rooms.map((room) => offTrait(room, drawing)),
    ...keptRooms.flatMap((room) => roomTraits(room, drawing)),
    ...nearCornerTraits(drawing, contents),
    ...steps.map((step) => keepDistance(PLACES.room, step, drawing)),
    ...equalTraits([
      ...equalReaches(reaches),
      ...keptRooms.flatMap((room) => equalMargins(room)),
      ...steps.filter(({ distance }) => distance.drawn > near).map((step) => equalDistance("equalSteps", step)),
      ...widths.map((width) => equalDistance("twinWindows", width)),
    ]),
  ];
}
