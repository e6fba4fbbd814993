import { sketchProfilesUsedByFeature } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";

/** The sketches of which every region has become part of a solid: they are hidden unless the user wants them. */
export function consumedSketchIds(
  features: readonly FeatureRecord[],
  sketches: readonly EvaluatedSketch[],
): ReadonlySet<string> {
  const whole = new Set<string>();
  const usedRegions = new Map<string, Set<string>>();
  for (const feature of features) {
    if (feature.suppressed) continue;
    for (const { featureId, regions } of sketchProfilesUsedByFeature(feature)) {
      if (!regions) whole.add(featureId);
      else usedRegions.set(featureId, new Set([...(usedRegions.get(featureId) ?? []), ...regions]));
    }
  }
  for (const [featureId, regions] of usedRegions) {
    const profiles = sketches.find((sketch) => sketch.featureId === featureId)?.profiles ?? [];
    if (profiles.every(({ key }) => regions.has(key))) whole.add(featureId);
  }
  return whole;
}

/** What the user has said comes first. */
export const isSketchShown = (
  featureId: string,
  consumed: ReadonlySet<string>,
  visibility: Readonly<Record<string, boolean>>,
): boolean => visibility[featureId] ?? !consumed.has(featureId);
