import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import { isSketchFeature } from "../../sketch/is-sketch-feature.ts";
import { regionKeyText } from "../region-keys.ts";
import type { SketchProfile } from "../sketch-profile.ts";
import { readySketchProfiles } from "../sketch-profiles.ts";
import { solidRegions } from "../solid-regions.ts";

import type { FollowingStep } from "./follow-regions.ts";
import { regionNumbers } from "./region-memory/region-memory.ts";

const SWEPT_KINDS: ReadonlySet<string> = new Set(["extrude", "revolve"]);

/**
 * The new profiles of steps that sweep a whole sketch, which would fill the first holes that are drawn in it: they get
 * the regions that are solid instead, in the order of their numbers, so that their faces keep their names.
 */
export function leaveNewHolesOpen(features: readonly FeatureRecord[], edited: FeatureRecord): readonly FollowingStep[] {
  const previous = features.find(({ id }) => id === edited.id);
  const sweeps = features.flatMap(({ id, kind, profile }) =>
    SWEPT_KINDS.has(kind) && isRecord(profile) && profile.featureId === edited.id && profile.regions === undefined
      ? [{ id, profile }]
      : [],
  );
  if (sweeps.length === 0 || !previous || !isSketchFeature(previous) || !isSketchFeature(edited)) return [];
  const [before, after] = [readySketchProfiles(previous), readySketchProfiles(edited)];
  if (!before || !after || solidRegions(before).length < before.length) return [];
  // An outline drawn around what is solid makes no hole of it. Together with letters it would bury them: these stay as
  // they are, and it can be extruded by itself.
  const kept = new Set(before.map(({ key }) => regionKeyText(key) ?? key));
  const isKept = (key: string): boolean => kept.has(regionKeyText(key) ?? key);
  const isAroundLetters = ({ holes }: SketchProfile): boolean =>
    holes.some(({ pieces }) => pieces.some(({ entityId }) => kept.has(regionKeyText(entityId) ?? "")));
  const drawn = new Set(solidRegions(after));
  const solid = after.filter((region) => isKept(region.key) || (drawn.has(region) && !isAroundLetters(region)));
  if (solid.length === after.length) return [];
  const numbers = regionNumbers(solid, edited.regionMemory);
  const regions = solid
    .map(({ key }, place) => ({ key, number: numbers[place] ?? place }))
    .toSorted((a, b) => a.number - b.number)
    .map(({ key }) => key);
  return sweeps.map(({ id, profile }) => ({ id, patch: { profile: { ...profile, regions } } }));
}
