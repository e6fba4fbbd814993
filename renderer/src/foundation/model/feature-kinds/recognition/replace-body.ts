import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { fieldChecks } from "../field-checks.ts";

/** Gives a body the geometry of another, which is used up; whatever refers to the first one keeps working. */
export interface ReplaceBodyFeature extends FeatureRecord {
  readonly kind: "replaceBody";
  readonly bodyId: string;
  readonly withBodyId: string;
  /** From the keys of the new faces to the keys that they take. */
  readonly faceKeys?: Readonly<Record<string, string>>;
}

const isName = (value: unknown): boolean => isString(value) && value !== "";

export const replaceBodyKind: FeatureKindDefinition<ReplaceBodyFeature> = {
  kind: "replaceBody",
  module: "recognition",
  label: "Replace Body",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    for (const name of ["bodyId", "withBodyId"]) if (!isName(feature[name])) check.refuse(name, "expected a body id");
    if (feature.withBodyId === feature.bodyId) check.refuse("withBodyId", "expected another body");
    const { faceKeys = {} } = feature;
    if (!isRecord(faceKeys)) return check.refuse("faceKeys", "expected an object");
    if (!Object.entries(faceKeys).every((pair) => pair.every(isName))) {
      check.refuse("faceKeys", "expected face keys (strings)");
    }
  },
};
