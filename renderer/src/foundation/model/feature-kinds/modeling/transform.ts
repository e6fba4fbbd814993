import type { TurnAndShift } from "#foundation/geometry/placement.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { copyBodyId, featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkCopyNumbers, checkCopySeats, copyNumber, withCopyNumbers, type NumbersCopies } from "./copy-numbers.ts";
import { bodyIdsOf, listCapability, withBodyIds } from "./listed-items.ts";

/** Turns bodies about the world's axes through a pivot, and then shifts them. */
export interface TransformFeature extends FeatureRecord, TurnAndShift, NumbersCopies {
  readonly kind: "transform";
  readonly bodyId: string;
  readonly bodyIds?: readonly string[];
  readonly copy: boolean;
}

/** The first copy bears the step's name alone. */
export function transformCopyId(step: TransformFeature, bodyId: string, place: number): string {
  const number = copyNumber(step, bodyId, place);
  return number === 0 ? featureBodyId(step.id) : copyBodyId(step.id, number - 1);
}

export const transformKind: FeatureKindDefinition<TransformFeature> = {
  kind: "transform",
  module: "modeling",
  label: "Move/Rotate",
  bodyList: (step) => ({
    ids: bodyIdsOf(step),
    withIds: (ids) => withBodyIds(step.copy ? withCopyNumbers(step, bodyIdsOf(step), ids) : step, ids),
    ...(step.copy && { copyIds: (bodyId, place) => [transformCopyId(step, bodyId, place)] }),
  }),
  formatCapabilities: [listCapability("transform", "bodyIds", "Move/Rotate of several bodies")],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    checkCopySeats(check);
    check.str("bodyId");
    check.optionalNonEmptyStrList("bodyIds");
    for (const name of ["dx", "dy", "dz", "rx", "ry", "rz"]) check.num(name);
    check.vec3("pivot");
    check.bool("copy");
  },
};
