/*
 * Rewrites the entity ids in ribs and in holes placed on sketch points after their sketch was
 * edited. The caller gets one function to run on each step: it asks `succeedingCopies` for the new
 * ids, takes out those that belong to other steps, and returns steps of other kinds as they are.
 */
import type { FeatureRecord } from "../../document/project-document.ts";
import { isHole, type HolePlacement } from "../../feature-kinds/modeling/hole.ts";
import { isRib } from "../../feature-kinds/modeling/rib.ts";
import type { SketchFeature } from "../../sketch/sketch.ts";
import { succeedingCopies } from "../succession/succeeding-copies.ts";

/** For steps that name points and curves of an edited sketch, and not its regions. */
export function followNamedEntities(
  previous: SketchFeature,
  edited: SketchFeature,
  ofOthers: (step: FeatureRecord) => ReadonlySet<string>,
): (step: FeatureRecord) => FeatureRecord {
  const succeeding = succeedingCopies(previous, edited);
  const sketchId = edited.id;
  return (step) => {
    const others = ofOthers(step);
    const follow: typeof succeeding = (ids) => {
      const followed = succeeding(ids);
      // An id that the step names already stays, even if it is among the copies of others; only
      // newly gained ones are dropped.
      return others.size > 0 ? followed.filter((id) => ids.includes(id) || !others.has(id)) : followed;
    };
    if (isRib(step)) return step.sketchId === sketchId ? { ...step, entityIds: follow(step.entityIds) } : step;
    return isHole(step) ? { ...step, placements: withCopies(step.placements, sketchId, follow) } : step;
  };
}

function withCopies(
  placements: readonly HolePlacement[],
  featureId: string,
  follow: ReturnType<typeof succeedingCopies>,
): readonly HolePlacement[] {
  const idOf = (placement: HolePlacement): string | undefined =>
    placement.kind === "sketchPoint" && placement.featureId === featureId ? placement.entityId : undefined;
  const ids = placements.flatMap((placement) => idOf(placement) ?? []);
  const followed = follow(ids);
  if (followed === ids) return placements;
  // Placements elsewhere have the id undefined, which `ids` can't contain, so they are never
  // counted as gone.
  const gone = new Set<string | undefined>(ids.filter((id) => !followed.includes(id)));
  const added = followed.filter((id) => !ids.includes(id));
  return [
    ...placements.filter((placement) => !gone.has(idOf(placement))),
    ...added.map((entityId) => ({ kind: "sketchPoint", featureId, entityId }) as const),
  ];
}
