import { isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";

/** A kind of the maker module. Validators look at shapes and choices; whether sizes make sense, the kernel tells. */
export const makerKind = <Feature extends FeatureRecord>(
  definition: Omit<FeatureKindDefinition<Feature>, "module">,
): FeatureKindDefinition<Feature> => ({
  ...definition,
  module: "maker",
  validate(feature, path, context) {
    definition.validate(feature, path, context);
    for (const field of definition.expressionFields ?? []) {
      const formula = feature[`${field}Expression`];
      if (formula !== undefined && !(isString(formula) && formula !== "")) {
        context.fail(`${path}.${field}Expression`, "expected a non-empty string");
      }
    }
  },
});
