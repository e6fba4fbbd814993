/*
 * Works out which fields of steps must change when a sketch they use is edited, and lays such
 * changes over the list of steps. Each step that uses the sketch goes through three passes in
 * turn: the entities it names, then region keys and curves at any depth in its fields, then whole
 * sides. The outcome is compared with the former fields by identity, so a pass that rebuilds an
 * unchanged value would give the step a needless patch.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { mapMembers } from "#foundation/basics/values/map-members.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { sketchIdsUsedByFeature } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { isStringList } from "../../feature-kinds/field-checks.ts";
import { isSketchFeature } from "../../sketch/is-sketch-feature.ts";
import { regionKeyEntities } from "../region-keys.ts";
import { succeedingRegions } from "../succession/succeeding-regions.ts";

import { copiesOfOthers } from "./copies-of-others.ts";
import { followNamedEntities } from "./follow-named-entities.ts";
import { keepSidesWhole } from "./whole-sides/keep-sides-whole.ts";
import { withNewCorners } from "./with-new-corners.ts";

/** The fields of a step that change with the sketch that it uses. */
export interface FollowingStep {
  readonly id: string;
  readonly patch: Readonly<Record<string, unknown>>;
}

export const withFollowing = (
  features: readonly FeatureRecord[],
  following: readonly FollowingStep[],
): readonly FeatureRecord[] => {
  const patches = new Map<string, FollowingStep["patch"]>();
  // Several patches for one step are merged field by field, and the later one wins: { a: 1, b: 1 }
  // followed by { b: 2 } gives { a: 1, b: 2 }.
  for (const { id, patch } of following) patches.set(id, { ...patches.get(id), ...patch });
  return mapChanged(features, (feature) => {
    const patch = patches.get(feature.id);
    return patch ? { ...feature, ...patch } : feature;
  });
};

type Follow = (keys: readonly string[]) => readonly string[];

/** What becomes of the steps that name regions, points or curves of an edited sketch. */
export function followRegions(features: readonly FeatureRecord[], edited: FeatureRecord): readonly FollowingStep[] {
  const previous = features.find(({ id }) => id === edited.id);
  const users = features.filter((feature) => sketchIdsUsedByFeature(feature).includes(edited.id));
  if (users.length === 0 || !previous || !isSketchFeature(previous) || !isSketchFeature(edited)) return [];
  // Most steps take the whole sketch, and what became of its regions takes a while to find out.
  let known: ReturnType<typeof succeedingRegions>;
  // Runs succeedingRegions at the first call only. If that has no answer, keys stay as they are,
  // and this is remembered as well.
  const follow: NonNullable<typeof known> = (keys, isCut) =>
    (known ??= succeedingRegions(previous, edited) ?? ((same) => same))(keys, isCut);
  const ofOthers = copiesOfOthers(users, previous, edited);
  const withCopies = followNamedEntities(previous, edited, ofOthers);
  const withWholeSides = keepSidesWhole(previous, edited);
  const followCurves: Follow = (curves) => withNewCorners(curves, previous, edited);
  return users.flatMap((feature) => {
    const others = ofOthers(feature);
    // Keys up to the former length stay in any case; those added behind them are dropped when they
    // touch an entity in others. Of two keys that became three, just the third is tested.
    const isForOthers = (key: string): boolean =>
      others.size > 0 && regionKeyEntities(key).some((id) => others.has(id));
    const followOwn: Follow = (keys) =>
      follow(keys, feature["operation"] === "cut").filter((key, place) => place < keys.length || !isForOthers(key));
    const followed = withWholeSides(
      mapMembers(withCopies(feature), (value) => withPresent(value, edited.id, followOwn, followCurves)),
    );
    const changed = Object.entries(followed).filter(([name, value]) => value !== feature[name]);
    return changed.length > 0 ? [{ id: feature.id, patch: Object.fromEntries(changed) }] : [];
  });
}

/** Answers the value itself when nothing in it changes. */
function withPresent(value: unknown, sketchId: string, follow: Follow, followCurves: Follow): unknown {
  const followMember = (member: unknown): unknown => withPresent(member, sketchId, follow, followCurves);
  if (Array.isArray(value)) return mapChanged<unknown>(value, followMember);
  if (!isRecord(value)) return value;
  const { kind, featureId, region, regions, curves } = value;
  if (featureId === sketchId && isStringList(curves)) {
    const present = followCurves(curves);
    return present === curves ? value : { ...value, curves: present };
  }
  // Whatever does not point at regions of this sketch is searched further, so that references
  // nested in lists or records are reached.
  if (kind !== "sketch" || featureId !== sketchId) return mapMembers(value, followMember);
  const keys = isString(region) ? [region] : regions;
  if (!isStringList(keys) || keys.length === 0) return value;
  const followed = follow(keys);
  if (followed.length === keys.length && followed.every((key, place) => key === keys[place])) return value;
  if (!isString(region)) return { ...value, regions: followed };
  // The region field holds a single key, so when its region was divided in two or has no
  // successor, the former key stays.
  return followed.length === 1 ? { ...value, region: followed[0] } : value;
}
