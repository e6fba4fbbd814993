import { add2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** A point inside the profile, or without a key the middle of all points: what a move or a turn takes hold of. */
export function profileSamplePoint(sketch: Sketch, regionKey?: string): Vec2 | undefined {
  if (regionKey !== undefined) return sketchProfiles(sketch).find(({ key }) => key === regionKey)?.sample;
  const points = sketch.entities.flatMap((entity): Vec2[] => (entity.kind === "point" ? [[entity.x, entity.y]] : []));
  return points.length > 0 ? scale2(points.reduce(add2), 1 / points.length) : undefined;
}
