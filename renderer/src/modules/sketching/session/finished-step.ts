import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { keepRedrawnIds } from "#foundation/model/profiles/following/redrawn/keep-redrawn-ids.ts";
import {
  rememberRegions,
  type rememberFoundRegions,
} from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { idAllocator } from "#foundation/model/sketch/ids.ts";
import { sketchGeometry, type Sketch, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { sameSketch } from "#foundation/sketch-edit/same-sketch.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { findSketchFeature } from "./open.ts";
import type { SketchSession } from "./sketch-session.ts";

/**
 * The step that finishing would leave in the History; null while the session has nothing to write. What the regions look
 * like can be written down by another function.
 */
export function finishedStep(
  session: SketchSession,
  features: readonly FeatureRecord[],
  remember: typeof rememberFoundRegions = rememberRegions,
): SketchFeature | null {
  const { featureId: id, isNew, plane, sketch, baseline } = session;
  if (isNew) {
    if (sketch.entities.length === 0) return null;
    const name = nextFeatureName("Sketch", features);
    return { id, name, suppressed: false, kind: "sketch", plane, ...storedFields(sketch, baseline, remember) };
  }
  const feature = findSketchFeature(features, id);
  if (!feature || sameSketch(sketchGeometry(sketch), sketchGeometry(baseline))) return null;
  return { ...feature, ...storedFields(withKeptIds(session), feature, remember) };
}

const kept = new WeakMap<Sketch, { readonly baseline: Sketch; readonly sketch: Sketch }>();

/** The drawing with the ids that steps know, where curves were drawn anew. Save and Done both ask after one edit. */
export function withKeptIds({ sketch, baseline }: Pick<SketchSession, "sketch" | "baseline">): Sketch {
  const known = kept.get(sketch);
  if (known?.baseline === baseline) return known.sketch;
  const renamed = keepRedrawnIds(withoutReusedIds(sketch, baseline), baseline);
  if (readySketchProfiles(sketch) && readySketchProfiles(baseline)) kept.set(sketch, { baseline, sketch: renamed });
  return renamed;
}

/** What is written over a step's sketch. A list that is gone is written empty, or the old one would stay. */
export const storedFields = (
  sketch: Sketch,
  previous: Sketch,
  remember: typeof rememberFoundRegions = rememberRegions,
): Sketch => ({
  ...(previous.projections && { projections: [] }),
  ...(previous.patterns && { patterns: [] }),
  ...(previous.resized && { resized: [] }),
  ...sketchGeometry(remember(sketch, previous)),
});

/**
 * A new dimension may have got the id of one that was deleted in the same session. The document would take it for that
 * one under a new name, and the formulas that read the old one would follow.
 */
function withoutReusedIds(sketch: Sketch, baseline: Sketch): Sketch {
  const oldNames = new Map(baseline.dimensions.map(({ id, name }) => [id, name]));
  const freshId = idAllocator({ ...sketch, dimensions: [...baseline.dimensions, ...sketch.dimensions] });
  const dimensions = sketch.dimensions.map((dimension) =>
    (oldNames.get(dimension.id) ?? dimension.name) === dimension.name ? dimension : { ...dimension, id: freshId("m") },
  );
  return { ...sketch, dimensions };
}
