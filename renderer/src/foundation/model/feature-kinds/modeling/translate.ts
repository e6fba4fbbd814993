/*
 * Describes a step that shifts bodies and whole sketches by the way between two points, in place
 * or as copies. The definition passes the copy flag to the body list, declares a format capability
 * for sketches and checks the items before the points.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { HoldsParts } from "../../references/part-hold.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkCopyNumbers, checkCopySeats, listOfBodies, type NumbersCopies } from "./copies/copy-numbers.ts";
import { checkBodyIds, listCapability } from "./listed-items.ts";

/** Moves bodies and whole sketches from one point to another. */
export interface TranslateFeature extends FeatureRecord, NumbersCopies, HoldsParts {
  readonly kind: "translate";
  readonly bodyIds: readonly string[];
  readonly sketchIds?: readonly string[];
  /**
   * Only the way from here to the other point matters: from x = 1 to x = 4 shifts by 3, wherever
   * the items lie.
   */
  readonly from: Vec3;
  readonly to: Vec3;
  readonly copy: boolean;
}

export const translateKind: FeatureKindDefinition<TranslateFeature> = {
  kind: "translate",
  module: "modeling",
  label: "Translate",
  bodyList: (step) => listOfBodies(step, step.copy),
  formatCapabilities: [listCapability("translate", "sketchIds", "Translation of sketches")],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    checkCopySeats(check);
    check.optionalNonEmptyStrList("sketchIds");
    // Gets the name of the other list, since a step can carry sketches beside its bodies.
    checkBodyIds(check, ["sketchIds"]);
    check.vec3("from");
    check.vec3("to");
    check.bool("copy");
    check.optionalPartHold("heldBy");
  },
};
