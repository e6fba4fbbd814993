import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";

import { canonicalJson } from "./canonical-json.ts";
import { withNameMark } from "./step-names.ts";

/** Fields of a step that say nothing about the model. */
const VOLATILE_FEATURE_FIELDS = new Set(["provenance", "repairNote"]);

/** The number that a formula gave stands beside it. */
const isVolatile = (field: string): boolean => VOLATILE_FEATURE_FIELDS.has(field) || field.endsWith("Expression");

function lastingFields(feature: FeatureRecord): object {
  const fields = Object.fromEntries(Object.entries(withNameMark(feature)).filter(([field]) => !isVolatile(field)));
  if (!isSketchFeature(feature)) return fields;
  const dimensions = feature.dimensions.map(({ name: _name, expression, ...rest }) => ({
    ...rest,
    // A profile may not be turned away from where a formula puts it, whatever the formula says.
    hasFormula: expression !== undefined,
  }));
  return { ...fields, dimensions };
}

/** By record: they are never changed in place, and an imported part makes 20 MB of text. */
const digests = new WeakMap<FeatureRecord, string>();

/** Equal for steps that have the same effect. */
export function featureDigest(feature: FeatureRecord): string {
  let digest = digests.get(feature);
  if (digest === undefined) {
    digest = hashString(canonicalJson(lastingFields(feature)));
    digests.set(feature, digest);
  }
  return digest;
}

/** For each step the name of the model after it: equal names mean equal steps up to there. */
export function featurePrefixHashes(features: readonly FeatureRecord[]): readonly string[] {
  let hash = "";
  return features.map((feature) => (hash = hashString(`${hash}|${featureDigest(feature)}`)));
}

const SEEDS = [2654435769, 2246822507] as const;

/** Two cyrb53 hashes of 53 bits each, as 28 hexadecimal digits. */
export const hashString = (text: string): string =>
  SEEDS.map((seed) => cyrb53(text, seed).toString(16).padStart(14, "0")).join("");

function cyrb53(text: string, seed: number): number {
  let h1 = 0xdeadbeef ^ seed;
  let h2 = 0x41c6ce57 ^ seed;
  for (let i = 0; i < text.length; i++) {
    // oxlint-disable-next-line unicorn/prefer-code-point -- the hash is defined over 16-bit units
    const unit = text.charCodeAt(i);
    h1 = Math.imul(h1 ^ unit, 2654435761);
    h2 = Math.imul(h2 ^ unit, 1597334677);
  }
  h1 = Math.imul(h1 ^ (h1 >>> 16), 2246822507) ^ Math.imul(h2 ^ (h2 >>> 13), 3266489909);
  h2 = Math.imul(h2 ^ (h2 >>> 16), 2246822507) ^ Math.imul(h1 ^ (h1 >>> 13), 3266489909);
  return 4294967296 * (2097151 & h2) + (h1 >>> 0);
}
