import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

type Way = readonly [from: string | undefined, to: string | null | undefined];

/** Ellipses and splines keep the directions and lengths of the ways between their points. */
export const curveTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.entities.flatMap(waysOf).flatMap(([from, to]) => {
    const way = geometry.lineBetween(from, to ?? undefined);
    return way ? turnTraits(TURNS.curve, way, at).concat(stretchTraits("line", LENGTHS.curve, way, at)) : [];
  });

/** The axes of an ellipse; from one point of a spline to the next, and to the handles at both ends. */
function waysOf(entity: SketchEntity): readonly Way[] {
  if (isEllipticEntity(entity)) return [entity.major, entity.minor].map((end): Way => [entity.center, end]);
  if (entity.kind !== "spline") return [];
  const { points, handles: [start, end] = [] } = entity;
  return [...points.slice(1).map((next, i): Way => [points[i], next]), [points[0], start], [points.at(-1), end]];
}
