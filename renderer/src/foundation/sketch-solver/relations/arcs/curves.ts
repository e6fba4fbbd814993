import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

export const curveTraits = (drawing: Drawing): readonly Trait[] => [
  ...ellipseTraits(drawing),
  ...splineTraits(drawing),
];

/** Ellipses keep the lengths of their axes, and the direction of the major one. */
const ellipseTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.entities.filter(isEllipticEntity).flatMap(({ center, major: majorEnd, minor: minorEnd }) => {
    const [major, minor] = [majorEnd, minorEnd].map((end) => geometry.lineBetween(center, end));
    if (!major || !minor) return [];
    const keepLengths = [major, minor].flatMap((axis) => stretchTraits("radius", LENGTHS.radius, axis, at));
    return turnTraits(TURNS.side, major, at).concat(keepLengths);
  });

/** Splines keep the ways from one of their points to the next, and to the handles at both ends. */
const splineTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.entities.flatMap((entity) => {
    if (entity.kind !== "spline") return [];
    const { points, handles: [start, end] = [] } = entity;
    const ways = [
      ...points.slice(1).map((next, i) => geometry.lineBetween(points[i], next)),
      geometry.lineBetween(points[0], start ?? undefined),
      geometry.lineBetween(points.at(-1), end ?? undefined),
    ];
    return ways.flatMap((way) =>
      way ? turnTraits(TURNS.spline, way, at).concat(stretchTraits("line", LENGTHS.spline, way, at)) : [],
    );
  });
