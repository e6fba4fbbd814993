import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { Provenance } from "../../provenance/provenance.ts";
import { fieldChecks, validateStepProvenance } from "../field-checks.ts";

interface EmbeddedFileFeature extends FeatureRecord {
  /** In Base64. */
  readonly data: string;
  readonly fileName: string;
  readonly provenance?: Provenance;
}

/** A body read from an exchange file, which the document keeps. */
export interface ImportStepFeature extends EmbeddedFileFeature {
  readonly kind: "importStep";
  /** Keeps the assembly structure of the file. */
  readonly structure?: "assembly";
  /** Makes one body of each part, also where it has several solids. Absent: each solid becomes a body. */
  readonly wholeParts?: true;
  /** Absent: STEP. */
  readonly format?: "iges";
  /** Repairs the shapes of the imported parts. */
  readonly repair?: true;
  /** Makes planes, cylinders and the like of splines that are just that. Absent: all stay splines, and tools rely on it. */
  readonly plainSplines?: true;
}

export const importStepKind: FeatureKindDefinition<ImportStepFeature> = {
  kind: "importStep",
  module: "document",
  label: "Import",
  formatCapabilities: [
    {
      id: "importStep.repair",
      label: "Repair of imported parts (ShapeFix)",
      usedBy: ({ repair }) => repair === true,
    },
    {
      id: "importStep.plainSplines",
      label: "Imported splines read as planes and cylinders",
      usedBy: ({ plainSplines }) => plainSplines === true,
    },
    {
      id: "importStep.wholeParts",
      label: "Imported parts of several solids kept as one body",
      usedBy: ({ wholeParts }) => wholeParts === true,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    validateEmbeddedData(feature.data, path, context);
    check.str("fileName");
    check.optionalOneOf("structure", ["assembly"]);
    check.optionalOneOf("format", ["iges"]);
    check.optionalTrue("repair");
    check.optionalTrue("plainSplines");
    check.optionalTrue("wholeParts");
    validateStepProvenance(feature, path, context);
  },
};

/** A triangle mesh turned into a solid. */
export interface MeshSolidFeature extends EmbeddedFileFeature {
  readonly kind: "meshSolid";
  readonly triangles: number;
  /** Merges faces that are planar within a tolerance. */
  readonly merge?: "tolerant";
  /** Makes exact cylinders of cylindrical regions. */
  readonly cylinders?: true;
  /** Also of those with a hole in their end, such as posts for screws. Older steps leave these faceted. */
  readonly nested?: true;
  /** What the repair of the mesh did. */
  readonly repairNote?: string;
}

export const meshSolidKind: FeatureKindDefinition<MeshSolidFeature> = {
  kind: "meshSolid",
  module: "document",
  label: "Mesh to Solid",
  formatCapabilities: [
    {
      id: "meshSolid.tolerantPlanes",
      label: "Mesh to Solid with tolerant planar faces",
      usedBy: ({ merge }) => merge === "tolerant",
    },
    {
      id: "meshSolid.cylinders",
      label: "Mesh to Solid with exact cylinders",
      usedBy: ({ cylinders }) => cylinders === true,
    },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    validateEmbeddedData(feature.data, path, context);
    check.str("fileName");
    if (!isFiniteNumber(feature.triangles) || feature.triangles < 0) {
      context.fail(`${path}.triangles`, "expected a non-negative number");
    }
    check.optionalOneOf("merge", ["tolerant"]);
    check.optionalTrue("cylinders");
    check.optionalTrue("nested");
    check.optionalStr("repairNote");
    validateStepProvenance(feature, path, context);
  },
};

function validateEmbeddedData(data: unknown, path: string, context: ValidationContext): void {
  if (!isString(data) || data === "") context.fail(`${path}.data`, "expected a non-empty string");
}
