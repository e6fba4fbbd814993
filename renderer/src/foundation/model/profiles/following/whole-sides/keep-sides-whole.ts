/*
 * Marks the sides that an edit of a sketch has newly divided as `whole` in the profiles of steps
 * that sweep them. The regions before and after the edit are looked up once; the function that is
 * returned then goes over the steps one at a time. If either sketch's regions aren't ready, no
 * side is added.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../../../document/project-document.ts";
import { isStringList } from "../../../feature-kinds/field-checks.ts";
import type { SketchFeature } from "../../../sketch/sketch.ts";
import { boundaryIds } from "../../sketch-profile.ts";
import { readySketchProfiles } from "../../sketch-profiles.ts";

import { curvesAround, touchedCurves } from "./whole-sides.ts";

const SWEPT_KINDS: ReadonlySet<string> = new Set(["extrude", "revolve", "sweep", "loft"]);

/**
 * For steps that sweep profiles of an edited sketch: what was built on one of their sides would lose it, or stay on a
 * part of it, if a line that was drawn later and ends there divided it.
 */
export function keepSidesWhole(previous: SketchFeature, edited: SketchFeature): (step: FeatureRecord) => FeatureRecord {
  const now = readySketchProfiles(edited) ?? [];
  const before = readySketchProfiles(previous) ?? [];
  // Worked out for the first step that needs it and then shared by the others, as it depends on
  // the previous sketch alone.
  let known: { readonly curves: ReadonlySet<string>; readonly touched: ReadonlySet<string> } | undefined;
  const isNewlyTouched = (id: string): boolean => {
    known ??= { curves: new Set(before.flatMap(boundaryIds)), touched: touchedCurves(before) };
    return known.curves.has(id) && !known.touched.has(id);
  };
  const withWhole = (profile: unknown): unknown => {
    if (!isRecord(profile) || profile.kind !== "sketch" || profile.featureId !== edited.id) return profile;
    const { regions, whole } = profile;
    // A profile that lists no regions stands for all of the sketch.
    const swept = isStringList(regions) ? now.filter(({ key }) => regions.includes(key)) : now;
    const touched = touchedCurves(swept);
    if (touched.size === 0) return profile;
    const around = curvesAround(swept);
    const kept = isStringList(whole) ? whole : [];
    // A side counts if it bounded a region before, undivided, and has one swept region alone
    // beside it. One that was divided earlier is left in its parts, since steps may already stand
    // on those.
    const added = [...touched].filter((id) => around.has(id) && !kept.includes(id) && isNewlyTouched(id));
    return added.length > 0 ? { ...profile, whole: [...kept, ...added] } : profile;
  };
  return (step) => {
    if (!SWEPT_KINDS.has(step.kind)) return step;
    const { profile, profiles } = step;
    if (Array.isArray(profiles)) return { ...step, profiles: mapChanged(profiles, withWhole) };
    return { ...step, profile: withWhole(profile) };
  };
}
