import { boundaryIds, type SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/**
 * The regions while a drag shows `drawn` in place of `solved`. Only those whose curves have moved are looked for again,
 * so what a dragged curve cuts off elsewhere shows when it is let go.
 */
export function drawnRegions(solved: Sketch, drawn: Sketch): readonly SketchProfile[] {
  const regions = sketchProfiles(solved);
  if (drawn === solved) return regions;
  const [before, now] = [new Set(sketchIndex(solved).curves()), sketchIndex(drawn).curves()];
  const moved = new Set(now.filter((piece) => !before.has(piece)).map(({ id }) => id));
  const touched = new Set(regions.filter((region) => boundaryIds(region).some((id) => moved.has(id))));
  const involved = new Set([...moved, ...[...touched].flatMap(boundaryIds)]);
  const owners = new Set(now.filter(({ id }) => involved.has(id)).map(({ entityId }) => entityId));
  const found = sketchProfiles({
    entities: drawn.entities.filter(({ id, kind }) => kind === "point" || owners.has(id)),
  });
  const kept = regions.filter((region) => !touched.has(region));
  const keptKeys = new Set(kept.map(({ key }) => key));
  return [...kept, ...found.filter(({ key }) => !keptKeys.has(key))];
}
