/*
 * Defines what a mirror step stores, how its bodies are listed and which checks its record has to
 * pass. The fields that number the copies, and their checks, come from the shared copy code.
 * Bodies, sketches and faces are separate lists, and a step needs an entry in just one of them.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { validateAxisRef, type AxisRef } from "../../references/axis-refs.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkCopyNumbers, checkCopySeats, listOfBodies, type NumbersCopies } from "./copies/copy-numbers.ts";

/** Mirror images of bodies, sketches and planar faces. Those of sketches and faces are always new sketches. */
export interface MirrorFeature extends FeatureRecord, NumbersCopies {
  readonly kind: "mirror";
  readonly bodyIds: readonly string[];
  /**
   * Required even when an axis replaces it: validation checks it in both cases.
   */
  readonly plane: PlaneRef;
  readonly keepOriginal: boolean;
  readonly sketchIds?: readonly string[];
  readonly faces?: readonly FaceRef[];
  /** A half turn about this line takes the place of the plane. */
  readonly axis?: AxisRef;
}

export const mirrorKind: FeatureKindDefinition<MirrorFeature> = {
  kind: "mirror",
  module: "modeling",
  label: "Mirror",
  bodyList: (step) => listOfBodies(step, step.keepOriginal),
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    checkCopySeats(check);
    // The list has to be there but may be empty, as for a mirror of sketches alone; the last check
    // below sees to that.
    check.strList("bodyIds");
    check.value("plane", validatePlaneRef);
    check.bool("keepOriginal");
    if (check.has("sketchIds")) check.strList("sketchIds");
    if (check.has("faces")) check.faceList("faces", true);
    check.optionalValue("axis", validateAxisRef);
    // With bodyIds [] and one face the step passes; with all three lists empty or absent it is
    // refused, under the name of bodyIds.
    if (["bodyIds", "sketchIds", "faces"].every((name) => check.optionalList(name).length === 0)) {
      check.refuse("bodyIds", "expected at least one body, sketch or face");
    }
  },
};
