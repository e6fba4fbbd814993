import { isEllipticEntity } from "#foundation/model/sketch/entities.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, TURNS } from "../../least-change/weights.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/** Ellipses keep their axes, and splines the ways from one of their points to the next. */
export const curveTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.entities.flatMap((entity) => {
    if (isEllipticEntity(entity)) {
      const [major, minor] = [entity.major, entity.minor].map((end) => geometry.lineBetween(entity.center, end));
      if (!major || !minor) return [];
      const lengths = [major, minor].flatMap((axis) => stretchTraits("radius", LENGTHS.radius, axis, at));
      return [...turnTraits(TURNS.side, major, at), ...lengths];
    }
    if (entity.kind !== "spline") return [];
    const { points, handles: [start, end] = [] } = entity;
    const steps = points.slice(1).map((id, i) => [points[i], id] as const);
    return [...steps, [points[0], start] as const, [points.at(-1), end] as const].flatMap(([from, to]) => {
      const way = geometry.lineBetween(from, to ?? undefined);
      return way ? turnTraits(TURNS.spline, way, at).concat(stretchTraits("line", LENGTHS.spline, way, at)) : [];
    });
  });
