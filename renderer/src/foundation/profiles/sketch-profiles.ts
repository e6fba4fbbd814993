import { sketchCurves } from "../sketch/entity-curves.ts";
import type { Sketch } from "../sketch/sketch.ts";

import { measureBoundaries } from "./boundary-curves.ts";
import { withoutDanglingEnds, withoutDuplicates } from "./connected-pieces.ts";
import { lonelyLoops, nestLoops } from "./nest-loops.ts";
import { assignRegionKeys } from "./region-keys.ts";
import type { SketchProfile } from "./sketch-profile.ts";
import { splitCurves } from "./split-curves.ts";
import { withoutTextGaps } from "./text-ink.ts";
import { walkFaces } from "./walk-faces.ts";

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
  const { tolerance, extent } = boundaries;
  const { pieces, lone } = splitCurves(boundaries);
  const connected = withoutDanglingEnds(withoutDuplicates(pieces, 10 * tolerance));
  const loops = [...walkFaces(connected, tolerance), ...lone.flatMap(lonelyLoops)];
  const regions = nestLoops(loops, tolerance * extent);
  return assignRegionKeys(withoutTextGaps(regions, curves), curves);
}
