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
  type Outline,
  type Spot,
} from "../../drawing/outline.ts";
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
  function keepInFrame([outline, frame]: readonly [Outline, Outline]): readonly Trait[] {
    const first = geometry.point(begun.get(outline.shape));
    if (!first || areAsked(outline.shape, frame.shape) || goesFar(outline.shape)) return [];
    const [corner] = standing.has(outline) ? nearestSpot(frame, geometry.position(first)) : [];
    return WAYS.flatMap(([axis, along]) => {
      const partner = partnerOf([outline, frame], axis);
      const sides = corner ? [corner] : evenSides(frame, axis);
      if (corner ? partner === outline : sides.length === 0 && (partner ?? outline) !== outline) return [];
      const anchors = sides.length > 0 ? sides : stayingCorner(frame);
      const anchor = anchors.flatMap((spot) => spotTerms(spot, along, -1 / anchors.length));
      const size = corner ? Math.max(widthOf(outline, axis), near) : widthOf(frame, axis);
      return placeTrait("point", PLACES.symmetry, [...alongTerms(first, along), ...anchor], size, at);
    });
  }

  /** Where it was begun; of one within another outline, the corner nearest to where that was. */
  function stayingCorner(frame: Outline): readonly Spot[] {
    const around = layout.frameOf(frame);
    const [corner] = around ? stayingCorner(around) : [];
    return corner ? nearestSpot(frame, corner.place) : frame.spots.slice(0, 1);
  }

  /** What lies in the middle of a frame, or mirrors another about it, goes on doing so. */
  function keepCentred([outline, frame]: readonly [Outline, Outline]): readonly Trait[] {
    return WAYS.flatMap(([axis]) => {
      const partner = partnerOf([outline, frame], axis);
      return partner ? keepBalance(contents, [outline, frame, partner], [1, -2, 1], axis, PLACES.symmetry) : [];
    });
  }

  function partnerOf([outline, frame]: readonly [Outline, Outline], axis: Axis): Outline | undefined {
    const mirrored = 2 * middleOf(frame, axis) - middleOf(outline, axis);
    if (mirroredSpots(frame, axis).length === 0) return undefined;
    const beside = [...bases.keys()].filter((each) => bases.get(each) === frame);
    return [outline, ...beside].find((other) => Math.abs(middleOf(other, axis) - mirrored) < near);
  }
}

const nearestSpot = ({ spots }: Outline, place: Vec2): readonly Spot[] =>
  spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place)).slice(0, 1);
