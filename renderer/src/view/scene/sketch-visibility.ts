import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { sketchProfilesUsedByFeature } from "#foundation/model/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluatedProfile, EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { solidAmong } from "#foundation/model/profiles/solid-regions.ts";
import { planeCoordinates } from "#foundation/model/references/plane-frame.ts";

/**
 * The sketches of which every region has become part of a solid, or was left open as a hole of one: they are hidden
 * unless the user wants them.
 */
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
    const sketch = sketches.find((each) => each.featureId === featureId);
    const areUsed = (profiles: readonly EvaluatedProfile[]) => profiles.every(({ key }) => regions.has(key));
    if (!sketch || areUsed(sketch.profiles) || areUsed(solidProfiles(sketch))) whole.add(featureId);
  }
  return whole;
}

function solidProfiles({ frame, profiles }: EvaluatedSketch): readonly EvaluatedProfile[] {
  const flat = (point: Vec3): Vec2 => {
    const { u, v } = planeCoordinates(frame, point);
    return [u, v];
  };
  return solidAmong(
    profiles,
    ({ outline }) => outline.map(flat),
    ({ center }) => flat(center),
  );
}

/** What the user has said comes first. */
export const isSketchShown = (
  featureId: string,
  consumed: ReadonlySet<string>,
  visibility: Readonly<Record<string, boolean>>,
): boolean => visibility[featureId] ?? !consumed.has(featureId);
