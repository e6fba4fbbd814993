import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { copyBodyId, featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import type { HoldsParts } from "../../references/part-hold.ts";
import { fieldChecks, objectChecks } from "../field-checks.ts";

import {
  checkCopyNumbers,
  checkCopySeats,
  copyNumber,
  withCopyNumbers,
  type NumbersCopies,
} from "./copies/copy-numbers.ts";
import { bodyIdsOf, listCapability, withBodyIds } from "./listed-items.ts";

/** What holds a part that an applied pose has moved. When that goes elsewhere, the part goes along. */
export interface JointHold {
  /** The part was turned about this round side or edge. */
  readonly about?: { readonly face: FaceRef } | { readonly edge: EdgeRef };
  /** Where the axis lay before the pose was applied. */
  readonly at: Vec3;
  /** The direction that it had there, since when it may have been tilted. */
  readonly along?: Vec3;
  /** A flat side of the same body, which tells the two senses of the axis apart. */
  readonly side?: string;
  /** A body of the part that has carried this one, and the step that moved it. */
  readonly carrier?: { readonly bodyId: string; readonly stepId: string };
}

/** Turns bodies about the world's axes through a pivot, and then shifts them. */
export interface TransformFeature extends FeatureRecord, TurnAndShift, NumbersCopies, HoldsParts {
  readonly kind: "transform";
  readonly bodyId: string;
  readonly bodyIds?: readonly string[];
  readonly copy: boolean;
  readonly hold?: JointHold;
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
    check.optionalPartHold("heldBy");
    check.optionalValue("hold", (hold, at) => {
      const fields = objectChecks(hold, at, context);
      fields.vec3("at");
      if (fields.has("along")) fields.vec3("along");
      fields.optionalStr("side");
      if (fields.has("about")) {
        const about = fields.object("about");
        if (about.has("face")) about.face("face");
        else about.edge("edge");
      }
      if (fields.has("carrier")) for (const name of ["bodyId", "stepId"]) fields.object("carrier").str(name);
    });
  },
};
