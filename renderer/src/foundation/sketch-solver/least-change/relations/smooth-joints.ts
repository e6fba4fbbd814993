import { dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { SolverLine } from "../../problem/unknowns.ts";
import type { Drawing } from "../drawing.ts";
import { tiltTrait, type Trait } from "../trait.ts";

import type { ArcJoints } from "./arc-joints.ts";

/** By one radian. */
const SMOOTH = 60;
/** The cosine of the angle between the line and the radius there. */
const DRAWN_SMOOTH = 1e-4;

/** Where a line was drawn to run smoothly into an arc it goes on doing so, also if nothing asks for it, as in offsets. */
export function smoothJointTraits(
  { sketch, geometry, at, lines, placeOf }: Drawing,
  { isSmooth }: ArcJoints,
): readonly Trait[] {
  const ends = groupBy(
    lines.flatMap(({ isHelper, rest }) =>
      isHelper ? [] : [rest.a, rest.b].map((end) => ({ line: rest, place: placeOf(end) })),
    ),
    ({ place }) => place,
  );
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  return sketch.entities.flatMap((entity) => {
    if (entity.kind !== "arc" || entity.construction === true) return [];
    return [entity.start, entity.end].flatMap((end) => {
      const spoke = geometry.lineBetween(entity.center, end);
      if (!spoke || isSmooth(end)) return [];
      const smooth = (ends.get(placeOf(spoke.b)) ?? []).filter(
        ({ line }) => Math.abs(dot2(wayOf(line), wayOf(spoke))) < DRAWN_SMOOTH,
      );
      return smooth.map(({ line }) => tiltTrait("gap", SMOOTH, spoke, line, at));
    });
  });
}
