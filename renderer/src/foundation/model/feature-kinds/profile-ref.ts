import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { SketchProfileUse } from "../document/feature-kinds.ts";
import type { ValidationContext } from "../document/validation-context.ts";
import type { FaceRef } from "../references/face-and-edge-refs.ts";

import { isStringList } from "./field-checks.ts";

/**
 * Stands in a list of regions for one that was deleted: faces are named after their region's place in the list, so the
 * others keep theirs. No region has this key, since keys begin with a curve.
 */
export const DELETED_REGION = "#";

/** For a region of copies that a sketch pattern has for the time being no more: the step gets it back with them. */
export const awaitedRegion = (key: string): string => `${DELETED_REGION}${key}`;
export const isDeletedRegion = (key: string): boolean => key.startsWith(DELETED_REGION);

/** The closed outlines that a step works on: regions of a sketch, or a planar face. */
export type ExtrudeProfile =
  | {
      readonly kind: "sketch";
      readonly featureId: string;
      /** Region keys; without them every region of the sketch counts. */
      readonly regions?: readonly string[];
      /** Curves that later ones touch: the sides along them stay whole, as the step made them before. */
      readonly whole?: readonly string[];
    }
  | { readonly kind: "face"; readonly face: FaceRef };

export type SketchProfileRef = Extract<ExtrudeProfile, { readonly kind: "sketch" }>;

/** One region of a sketch, or without a key all of them. */
export const sketchProfileRef = (featureId: string, regionKey?: string): SketchProfileRef => ({
  kind: "sketch",
  featureId,
  ...(regionKey !== undefined && { regions: [regionKey] }),
});

export function validateExtrudeProfileRef(value: unknown, path: string, context: ValidationContext): ExtrudeProfile {
  checkProfile(value, path, context);
  return value;
}

function checkProfile(value: unknown, path: string, context: ValidationContext): asserts value is ExtrudeProfile {
  if (!isRecord(value)) context.fail(path, "expected an object");
  switch (value.kind) {
    case "sketch":
      if (!isString(value.featureId)) context.fail(`${path}.featureId`, "expected a string");
      if (value.regions !== undefined && !isStringList(value.regions)) {
        context.fail(`${path}.regions`, "expected an array of region keys");
      }
      if (value.whole !== undefined && !isStringList(value.whole)) {
        context.fail(`${path}.whole`, "expected an array of curve ids");
      }
      return;
    case "face":
      context.faceRef(value.face, `${path}.face`);
      return;
    default:
      context.fail(`${path}.kind`, 'expected "sketch" or "face"');
  }
}

/** The sketch profiles among those that a step works on; none for a face. */
export const profileUses = (profile: ExtrudeProfile): readonly SketchProfileUse[] =>
  profile.kind === "face"
    ? []
    : [{ featureId: profile.featureId, ...(profile.regions === undefined ? {} : { regions: profile.regions }) }];

export const profileSketchIds = (profile: ExtrudeProfile): readonly string[] =>
  profile.kind === "sketch" ? [profile.featureId] : [];
