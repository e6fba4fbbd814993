/*
 * Compares the areas of a sketch with those that count as solid and, if some are left over,
 * returns a note with the region keys that would leave holes open. Otherwise the result is empty
 * and can be spread into an answer.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { readySketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { solidRegions } from "#foundation/model/profiles/solid-regions.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

/** Says when a step takes a whole sketch, and with it the areas that a drawing means as holes. */
export function filledHoleNotes(
  { profile }: FeatureRecord,
  features: readonly FeatureRecord[],
): { readonly notes?: readonly string[] } {
  // Given regions are a choice by the client, which needs no note.
  if (!isRecord(profile) || profile.kind !== "sketch" || profile.regions !== undefined) return {};
  const sketch = features.find(({ id }) => id === profile.featureId);
  // A missing or unready sketch counts as having no areas, so both lengths are 0 and no note
  // follows.
  const regions = (sketch && isSketchFeature(sketch) && readySketchProfiles(sketch)) || [];
  const solid = solidRegions(regions);
  if (solid.length === regions.length) return {};
  const wanted = JSON.stringify(solid.map(({ key }) => key));
  return {
    notes: [
      `Areas that lie inside others were taken too, so they make no holes. For holes set "profile.regions" to ${wanted}.`,
    ],
  };
}
