import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import {
  alongTerms,
  evenSides,
  middleOf,
  mirroredSpots,
  spotTerms,
  WAYS,
  widthOf,
  type Axis,
  type Figure,
  type Spot,
} from "../../drawing/figure.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES } from "../../least-change/weights.ts";
import { beginnings } from "../outlines/places.ts";
import { placeTrait } from "../trait-kinds.ts";

import { keepBalance } from "./alike-in-outline.ts";
import type { Contents } from "./contents.ts";

/** What lies in an outline or stands on it has its place there. */
export function placeInOutlineTraits(contents: Contents): readonly Trait[] {
  const { drawing, layout, bases, standing, goesFar, areAsked } = contents;
  const { geometry, at, near } = drawing;
  const begun = beginnings(drawing);
  return [...[...bases].flatMap(keepInFrame), ...[...bases].flatMap(keepCentred)];

  /**
   * As far as it was from where the frame was begun, or from the middle of one that is even about an axis. Two that mirror each other have their place by that. What stands on a side goes along
   * with the nearest corner, firmer the smaller it is, or stays in the middle.
   */
  function keepInFrame([figure, frame]: readonly [Figure, Figure]): readonly Trait[] {
    const first = geometry.point(begun.get(figure.shape));
    if (!first || areAsked(figure.shape, frame.shape) || goesFar(figure.shape)) return [];
    const [corner] = standing.has(figure) ? nearestSpot(frame, geometry.position(first)) : [];
    return WAYS.flatMap(([axis, along]) => {
      const partner = partnerOf([figure, frame], axis);
      const sides = corner ? [corner] : evenSides(frame, axis);
      if (corner ? partner === figure : sides.length === 0 && (partner ?? figure) !== figure) return [];
      const anchors = sides.length > 0 ? sides : stayingCorner(frame);
      const anchor = anchors.flatMap((spot) => spotTerms(spot, along, -1 / anchors.length));
      const size = corner ? Math.max(widthOf(figure, axis), near) : widthOf(frame, axis);
      return placeTrait("point", PLACES.symmetry, [...alongTerms(first, along), ...anchor], size, at);
    });
  }

  /** Where it was begun; of one within another outline, the corner nearest to where that was. */
  function stayingCorner(frame: Figure): readonly Spot[] {
    const around = layout.frameOf(frame);
    const [corner] = around ? stayingCorner(around) : [];
    return corner ? nearestSpot(frame, corner.place) : frame.spots.slice(0, 1);
  }

  /** What lies in the middle of a frame, or mirrors another about it, goes on doing so. */
  function keepCentred([figure, frame]: readonly [Figure, Figure]): readonly Trait[] {
    return WAYS.flatMap(([axis]) => {
      const partner = partnerOf([figure, frame], axis);
      return partner ? keepBalance(contents, [figure, frame, partner], [1, -2, 1], axis, PLACES.symmetry) : [];
    });
  }

  function partnerOf([figure, frame]: readonly [Figure, Figure], axis: Axis): Figure | undefined {
    const mirrored = 2 * middleOf(frame, axis) - middleOf(figure, axis);
    if (mirroredSpots(frame, axis).length === 0) return undefined;
    const beside = [...bases.keys()].filter((each) => bases.get(each) === frame);
    return [figure, ...beside].find((other) => Math.abs(middleOf(other, axis) - mirrored) < near);
  }
}

const nearestSpot = ({ spots }: Figure, place: Vec2): readonly Spot[] =>
  spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place)).slice(0, 1);
