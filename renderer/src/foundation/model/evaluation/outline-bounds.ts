import type { EvaluatedProfile } from "./evaluated-sketch.ts";
import { boundsOfCoordinates } from "./face-bounds.ts";
import { boundsOfPoints } from "./join-bounds.ts";
import type { Bounds } from "./visible-bounds.ts";

const known = new WeakMap<EvaluatedProfile, Bounds | null>();

/** The box around a region of a sketch. Commands ask for it whenever the selection changes. */
export function outlineBounds(profile: EvaluatedProfile): Bounds | null {
  const before = known.get(profile);
  if (before !== undefined) return before;
  const { outlineNumbers } = profile;
  const bounds = outlineNumbers ? boundsOfCoordinates(outlineNumbers) : boundsOfPoints(profile.outline);
  known.set(profile, bounds);
  return bounds;
}
