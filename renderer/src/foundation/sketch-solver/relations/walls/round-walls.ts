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
import type { ValueOf } from "../../problem/equations.ts";
import { placeTrait } from "../trait-kinds.ts";

/** The share of its width that a ring keeps where one of its sides is a whole circle. */
const RING_LEFT = 0.5;
/** A share of the smaller radius: arcs whose centres are further apart have nothing to do with each other. */
const NEARLY_CONCENTRIC = 0.5;

/** Rings between arcs keep their thickness, as those of a bent pipe do. One about a hole, or within a circle, keeps half of it. */
export const roundWallTraits = ({ geometry, at }: Drawing, { solidArcs }: Layout): readonly Trait[] =>
  solidArcs.flatMap((one, i) =>
    solidArcs.slice(0, i).flatMap((other) => {
      const [inner, outer] = at(one.radius) < at(other.radius) ? [one, other] : [other, one];
      const apart = dist2(geometry.position(one.center), geometry.position(other.center));
      const isRing = apart < SAME_PLACE;
      if (one.isCircle || other.isCircle) return isRing ? keepHalf(inner, outer, at) : [];
      const isNearlyRing =
        one.shape === other.shape && apart < NEARLY_CONCENTRIC * at(inner.radius) && areBentAlike(one, other);
      return isRing || isNearlyRing ? keepRing(inner, outer, at) : [];
    }),
  );

function keepHalf(inner: DrawnArc, outer: DrawnArc, at: ValueOf): readonly Trait[] {
  const width = at(outer.radius) - at(inner.radius);
  if (width < SAME_PLACE) return [];
  return [leastTrait(ROOM.ring, RING_LEFT, { distance: width, terms: stepBetween(inner.radius, outer.radius) }, at)];
}

/** Also arcs of one circle stay on one. */
function keepRing(inner: DrawnArc, outer: DrawnArc, at: ValueOf): readonly Trait[] {
  const width = Math.max(at(outer.radius) - at(inner.radius), SAME_PLACE);
  return [
    // By the larger radius: a small one that no longer fits in there has to leave the common centre.
    ...AXES.map((axis) =>
      placeTrait("gap", PLACES.oneCentre, stepBetween(inner.center[axis], outer.center[axis]), at(outer.radius), at),
    ),
    placeTrait("gap", PLACES.roundWall, stepBetween(inner.radius, outer.radius), width, at),
  ];
}

/** Whether one lies on the same side of its centre as the other: two rounded corners of a narrow end don't. */
const areBentAlike = (one: DrawnArc, other: DrawnArc): boolean =>
  reaches(one, middleWay(other)) || reaches(other, middleWay(one));

const middleWay = ({ start, sweep }: DrawnArc): Vec2 => [Math.cos(start + sweep / 2), Math.sin(start + sweep / 2)];
