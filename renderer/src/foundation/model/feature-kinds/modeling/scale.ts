/*
 * Describes a step that scales bodies about a fixed point, by one factor or by one for each world
 * axis, in place or as copies. The definition hands the copy flag on to the body list and checks
 * the fields.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkCopyNumbers, listOfBodies, type NumbersCopies } from "./copies/copy-numbers.ts";

export const MIN_SCALE_FACTOR = 0.001;
export const MAX_SCALE_FACTOR = 1000;

export interface ScaleFeature extends FeatureRecord, NumbersCopies {
  readonly kind: "scale";
  readonly bodyIds: readonly string[];
  /**
   * Required even where factors takes its place. With a factor of 2 and a center at x = 10, a
   * point at x = 12 goes to x = 14.
   */
  readonly factor: number;
  readonly factorExpression?: string;
  /** Along the world's axes; they win over `factor`. */
  readonly factors?: Vec3;
  /** The point that stays where it is. */
  readonly center: Vec3;
  readonly copy: boolean;
}

export const scaleKind: FeatureKindDefinition<ScaleFeature> = {
  kind: "scale",
  module: "modeling",
  label: "Scale",
  bodyList: (step) => listOfBodies(step, step.copy),
  expressionFields: ["factor"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    // Bodies are the sole items of this step, so their list may not be empty.
    check.nonEmptyStrList("bodyIds");
    check.num("factor");
    check.optionalStr("factorExpression");
    if (check.has("factors")) check.vec3("factors");
    check.vec3("center");
    check.bool("copy");
  },
};
