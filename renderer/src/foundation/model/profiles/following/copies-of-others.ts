import { sketchProfilesUsedByFeature } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { isHole } from "../../feature-kinds/modeling/hole.ts";
import { isRib } from "../../feature-kinds/modeling/rib.ts";
import { isDeletedRegion } from "../../feature-kinds/profile-ref.ts";
import type { Sketch, SketchFeature } from "../../sketch/sketch.ts";
import { regionKeyEntities } from "../region-keys.ts";
import { sourcesOfCopies } from "../succession/sources-of-copies.ts";

type Ids = ReadonlySet<string>;

/**
 * Steps can share the copies of a pattern among them, such as holes of two sizes. With a low count one of them may be on
 * all that is left; but as long as another one waits for its own, new copies aren't for the first.
 */
export function copiesOfOthers(
  users: readonly FeatureRecord[],
  previous: SketchFeature,
  edited: Sketch,
): (step: FeatureRecord) => Ids {
  const shared = (edited.patterns ?? []).flatMap((pattern) => {
    const { earlier = {} } = previous.patterns?.find(({ id }) => id === pattern.id) ?? {};
    const created = new Set(pattern.created);
    const back = Object.values(earlier).filter((id) => created.has(id));
    if (back.length === 0) return [];
    const sources = sourcesOfCopies(edited, pattern);
    return users.flatMap((user) => {
      const named = namedBy(user, previous.id);
      const originals = new Set(back.filter((id) => named.has(id)).map((id) => sources.get(id)));
      return originals.size > 0
        ? [{ user, copies: pattern.created.filter((id) => originals.has(sources.get(id))) }]
        : [];
    });
  });
  return (step) => {
    const ofOthers = shared.filter(
      ({ user }) => user.kind === step.kind && !haveCommon(namedBy(user, previous.id), namedBy(step, previous.id)),
    );
    return new Set(ofOthers.flatMap(({ copies }) => copies));
  };
}

const haveCommon = (some: Ids, others: Ids): boolean => [...some].some((id) => others.has(id));

/** The points and curves of the sketch that it is on, and those that it waits for. */
function namedBy(step: FeatureRecord, sketchId: string): Ids {
  if (isRib(step)) return new Set(step.sketchId === sketchId ? step.entityIds : []);
  if (isHole(step)) {
    return new Set(
      step.placements.flatMap((at) => (at.kind === "sketchPoint" && at.featureId === sketchId ? [at.entityId] : [])),
    );
  }
  const uses = sketchProfilesUsedByFeature(step).filter(({ featureId }) => featureId === sketchId);
  const keys = uses.flatMap(({ regions = [] }) => regions);
  return new Set(keys.flatMap((key) => regionKeyEntities(isDeletedRegion(key) ? key.slice(1) : key)));
}
