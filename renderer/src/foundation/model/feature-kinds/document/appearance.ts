/*
 * Defines the step that sets the look of a body and of single faces, and checks its stored form.
 * The body and its faces go through the same colour and material checks, which report below the
 * path of the object they belong to. Materials outside the basic set make the step report a format
 * capability.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import { BASIC_MATERIAL_IDS } from "../../materials/material.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

export interface FaceAppearance {
  readonly face: FaceRef;
  readonly color?: string;
  readonly material?: string;
}

/** The look of a body and of single faces of it. */
export interface SetAppearanceFeature extends FeatureRecord {
  readonly kind: "setAppearance";
  readonly bodyId: string;
  /** "#RRGGBB". */
  readonly color: string;
  /** The id of a material; one that the catalogue lacks is kept. */
  readonly material?: string;
  /** Above 0, at most 1. */
  readonly opacity?: number;
  readonly faces?: readonly FaceAppearance[];
}

export const isAppearanceStep = (step: FeatureRecord): step is SetAppearanceFeature => step.kind === "setAppearance";

export const setAppearanceKind: FeatureKindDefinition<SetAppearanceFeature> = {
  kind: "setAppearance",
  module: "document",
  label: "Appearance",
  formatCapabilities: [
    {
      id: "setAppearance.materialLibrary",
      label: "Material library",
      // One library material on a single face is enough, even when the body itself has a basic one
      // or none.
      usedBy: ({ material, faces = [] }) =>
        isLibraryMaterial(material) || faces.some((face) => isLibraryMaterial(face.material)),
    },
  ],
  validate(feature, path, context) {
    const { material, opacity } = feature;
    const check = fieldChecks(feature, path, context);
    check.str("bodyId");
    validateColour(feature.color, path, context);
    if (material !== undefined) validateMaterial(material, path, context);
    // The range is tested inside a negation, so that strings and NaN are refused too. An opacity
    // of 0 fails and 1 passes.
    if (opacity !== undefined && !(isFiniteNumber(opacity) && opacity > 0 && opacity <= 1)) {
      context.fail(`${path}.opacity`, "expected a number in (0, 1]");
    }
    for (const [index, entry] of check.optionalList("faces").entries()) {
      validateFaceAppearance(entry, `${path}.faces[${index}]`, context);
    }
  },
};

function validateFaceAppearance(value: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(value)) context.fail(path, "expected an object");
  // The face is required, while a colour or material may be missing; an entry with neither still
  // passes.
  context.faceRef(value.face, `${path}.face`);
  if (value.color !== undefined) validateColour(value.color, path, context);
  if (value.material !== undefined) validateMaterial(value.material, path, context);
}

/** Every reader of project files knows the basic materials. */
const isLibraryMaterial = (id: string | undefined): boolean => id !== undefined && !BASIC_MATERIAL_IDS.includes(id);

/**
 * Takes the path of the body step or face entry and adds ".color" itself. Both letter cases pass,
 * as in "#1a2B3c", but the short form "#fff" doesn't.
 */
function validateColour(value: unknown, path: string, context: ValidationContext): void {
  if (!isString(value) || !/^#[0-9a-f]{6}$/i.test(value)) {
    context.fail(`${path}.color`, 'expected a "#RRGGBB" string');
  }
}

function validateMaterial(value: unknown, path: string, context: ValidationContext): void {
  // Allows 1 to 63 characters, the first a lower-case letter or digit: "steel-2" passes, "Steel"
  // and "-steel" don't. The id isn't looked up, so that a file with an unknown material still
  // opens.
  if (!isString(value) || !/^[a-z0-9][a-z0-9-]{0,62}$/.test(value)) {
    context.fail(`${path}.material`, "expected a material id");
  }
}
