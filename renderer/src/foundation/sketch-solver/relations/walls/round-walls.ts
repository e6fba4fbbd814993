import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import { AXES } from "../../drawing/axes.ts";
import type { Drawing } from "../../drawing/drawing.ts";
import { reaches, type DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Layout } from "../../drawing/layout.ts";
import { SAME_PLACE } from "../../drawing/outline.ts";
import { stepBetween } from "../../drawing/terms.ts";
import { leastTrait } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, ROOM } from "../../least-change/weights.ts";
import { placeTrait } from "../trait-kinds.ts";

/** The share of its width that a ring about a circle keeps, or within one. */
const RING_LEFT = 0.5;
/** A share of the smaller radius: arcs whose centres are further apart have nothing to do with each other. */
const NEARLY_CONCENTRIC = 0.5;

/** Between arcs and circles about one centre, and arcs of an outline about nearly one. */
export function roundWallTraits({ geometry, at }: Drawing, { solidArcs }: Layout): readonly Trait[] {
  return solidArcs.flatMap((one, i) =>
    solidArcs.slice(0, i).flatMap((other) => {
      const apart = dist2(geometry.position(one.center), geometry.position(other.center));
      const [inner, outer] = at(one.radius) < at(other.radius) ? [one, other] : [other, one];
      if (one.isCircle || other.isCircle) return apart < SAME_PLACE ? keepHalf(inner, outer) : [];
      const isNear = one.shape === other.shape && apart < at(inner.radius) * NEARLY_CONCENTRIC;
      return apart < SAME_PLACE || (isNear && areBentAlike(one, other)) ? keepRing(inner, outer) : [];
    }),
  );

  function keepHalf(inner: DrawnArc, outer: DrawnArc): readonly Trait[] {
    const width = at(outer.radius) - at(inner.radius);
    if (width < SAME_PLACE) return [];
    return [leastTrait(ROOM.ring, RING_LEFT, { distance: width, terms: stepBetween(inner.radius, outer.radius) }, at)];
  }

  /** Arcs of one circle stay on one. */
  function keepRing(inner: DrawnArc, outer: DrawnArc): readonly Trait[] {
    const [radius, width] = [at(outer.radius), Math.max(at(outer.radius) - at(inner.radius), SAME_PLACE)];
    return [
      // By the larger radius: a small one that no longer fits in there has to leave the common centre.
      ...AXES.map((axis) =>
        placeTrait("gap", PLACES.oneCentre, stepBetween(inner.center[axis], outer.center[axis]), radius, at),
      ),
      placeTrait("gap", PLACES.roundWall, stepBetween(inner.radius, outer.radius), width, at),
    ];
  }
}

/** Whether one lies on the same side of its centre as the other: two rounded corners of a narrow end don't. */
const areBentAlike = (one: DrawnArc, other: DrawnArc): boolean =>
  reaches(one, middleWay(other)) || reaches(other, middleWay(one));

const middleWay = ({ start, sweep }: DrawnArc): Vec2 => [Math.cos(start + sweep / 2), Math.sin(start + sweep / 2)];
