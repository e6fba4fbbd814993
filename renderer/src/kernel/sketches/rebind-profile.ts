import { findRedrawnRegion } from "#foundation/model/profiles/following/region-memory/redrawn-region.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";

export interface ReboundProfile {
  readonly region: SketchProfile;
  /** What the user is warned of. */
  readonly message: string;
}

/** Finds the region that took the place of a lost one, among those that the step doesn't use yet. */
export function rebindProfile(
  key: string,
  regions: readonly SketchProfile[],
  taken: ReadonlySet<string>,
  sketch: SketchFeature,
): ReboundProfile | undefined {
  const free = regions.filter((region) => !taken.has(region.key));
  const found = findRedrawnRegion(key, free, sketch);
  if (!found) return undefined;
  const { region, evidence, edges } = found;
  const target = {
    geometry: `re-bound by geometry to "${region.key}"`,
    edges: `re-bound to "${region.key}" by its unchanged edges (${edges.join(", ")})`,
    only: `re-bound to the sketch's only remaining profile "${region.key}"`,
  }[evidence];
  return { region, message: `Profile "${key}" of "${sketch.name}" was redrawn; ${target} — check the result` };
}
