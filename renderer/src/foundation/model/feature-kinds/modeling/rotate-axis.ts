/*
 * Describes a step that turns bodies, sketches, datums, images, faces, edges or single sketch
 * profiles about one axis by an angle. Each sort of item has a list of its own, and all but the
 * bodies may be absent. The definition derives the step's body list from the copy flag, declares a
 * format capability for each optional list, and checks the lists before the axis and the angle.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import { validateAxisRef, type AxisRef } from "../../references/axis-refs.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

import { checkCopyNumbers, checkCopySeats, listOfBodies, type NumbersCopies } from "./copies/copy-numbers.ts";
import { checkBodyIds, listCapability } from "./listed-items.ts";

/**
 * Some regions of one sketch. Validation wants at least one region, so an entry can't stand for
 * the whole sketch by leaving its list empty.
 */
export interface SketchRegions {
  readonly featureId: string;
  readonly regions: readonly string[];
}

/** Turns items about an axis. Images, faces, edges and single profiles can't be copied. */
export interface RotateAxisFeature extends FeatureRecord, NumbersCopies {
  readonly kind: "rotateAxis";
  readonly bodyIds: readonly string[];
  readonly sketchIds?: readonly string[];
  /** Construction planes and axes. */
  readonly datumIds?: readonly string[];
  readonly imageIds?: readonly string[];
  readonly faces?: readonly FaceRef[];
  readonly edges?: readonly EdgeRef[];
  readonly sketchRegions?: readonly SketchRegions[];
  readonly axis: AxisRef;
  /** In degrees. */
  readonly angle: number;
  readonly copy: boolean;
}

/**
 * The optional lists that hold plain ids and can share one check; faces, edges and regions are
 * objects and are checked one by one.
 */
const ID_LISTS = ["sketchIds", "datumIds", "imageIds"];

export const rotateAxisKind: FeatureKindDefinition<RotateAxisFeature> = {
  kind: "rotateAxis",
  module: "modeling",
  label: "Rotate",
  bodyList: (step) => listOfBodies(step, step.copy),
  formatCapabilities: [
    listCapability("rotateAxis", "sketchIds", "Rotation of sketches"),
    listCapability("rotateAxis", "datumIds", "Rotation of construction planes and axes"),
    listCapability("rotateAxis", "faces", "Rotation of faces"),
    listCapability("rotateAxis", "edges", "Rotation of edges"),
    listCapability("rotateAxis", "imageIds", "Rotation of reference images"),
    listCapability("rotateAxis", "sketchRegions", "Rotation of single sketch profiles"),
  ],
  // A further sort of item has to be added in several places: its own check, the names handed to
  // checkBodyIds, and a format capability.
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    checkCopyNumbers(check);
    checkCopySeats(check);
    for (const name of ID_LISTS) check.optionalNonEmptyStrList(name);
    if (check.has("faces")) check.faceList("faces", true);
    if (check.has("edges")) check.edgeList("edges", true);
    if (check.has("sketchRegions")) check.list("sketchRegions", validateSketchRegions, true);
    checkBodyIds(check, [...ID_LISTS, "faces", "edges", "sketchRegions"]);
    check.value("axis", validateAxisRef);
    check.num("angle");
    check.bool("copy");
  },
};

/**
 * Called for each entry of sketchRegions, with the path of that entry, so that a failure points at
 * the entry and not at the whole list.
 */
function validateSketchRegions(value: unknown, path: string, context: ValidationContext): void {
  const check = fieldChecks(fieldsOf(value), path, context);
  check.str("featureId");
  check.nonEmptyStrList("regions");
}
