import { sketchCurves } from "../sketch/entity-curves.ts";
import type { Sketch } from "../sketch/sketch.ts";

import { measureBoundaries, type Boundaries } from "./boundary-curves.ts";
import { withoutDanglingEnds, withoutDuplicates } from "./connected-pieces.ts";
import { lonelyLoops, nestLoops } from "./nest-loops.ts";
import { assignRegionKeys } from "./region-keys.ts";
import type { SketchProfile } from "./sketch-profile.ts";
import { splitCurves } from "./split-curves.ts";
import { withoutTextGaps } from "./text-ink.ts";
import { isPlane, walkFaces, type WalkedLoop } from "./walk-faces.ts";

const known = new WeakMap<Sketch["entities"], readonly SketchProfile[]>();

/**
 * The closed regions between the curves of a sketch, sorted by key. Remembered for each list of entities: the editor,
 * its overlay, the region memory and the agent API all ask after one edit.
 */
export function sketchProfiles({ entities }: Pick<Sketch, "entities">): readonly SketchProfile[] {
  const found = known.get(entities);
  if (found) return found;
  const profiles = findProfiles(entities);
  known.set(entities, profiles);
  return profiles;
}

function findProfiles(entities: Sketch["entities"]): SketchProfile[] {
  const curves = sketchCurves({ entities });
  const boundaries = measureBoundaries(curves);
  const regions = nestLoops(findLoops(boundaries), boundaries.tolerance * boundaries.extent);
  return assignRegionKeys(withoutTextGaps(regions, curves), curves);
}

/**
 * Where several curves almost touch within a few tolerances, what merges into one place and what doesn't can contradict
 * itself. Another tolerance then merges them all, or takes them apart.
 */
function findLoops(boundaries: Boundaries): readonly WalkedLoop[] {
  let loops: readonly WalkedLoop[] = [];
  for (const part of [1, 10, 0.1, 0.01, 0.001]) {
    const attempt = loopsWithin({ ...boundaries, tolerance: part * boundaries.tolerance });
    if (attempt.isPlane) return attempt.loops;
    if (part === 1) loops = attempt.loops;
  }
  return loops;
}

function loopsWithin(boundaries: Boundaries) {
  const { tolerance } = boundaries;
  const { pieces, lone } = splitCurves(boundaries);
  const connected = withoutDanglingEnds(withoutDuplicates(pieces, 10 * tolerance));
  const walked = walkFaces(connected, tolerance);
  return { loops: [...walked, ...lone.flatMap(lonelyLoops)], isPlane: isPlane(connected, walked) };
}
