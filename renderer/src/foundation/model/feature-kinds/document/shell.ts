/*
 * A shell step names a body, the faces to open and a wall thickness, with optional exceptions for
 * single faces. Validation goes through the fields in order and throws at the first problem,
 * handing each exception to a helper that checks its face and its thickness.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** A solid hollowed to a wall thickness. */
export interface ShellFeature extends FeatureRecord {
  readonly kind: "shell";
  readonly bodyId: string;
  /** Removed, so that the solid opens there. */
  readonly faces: readonly FaceRef[];
  readonly thickness: number;
  readonly thicknessExpression?: string;
  readonly direction?: "inside" | "outside";
  readonly clearance?: number;
  /** Faces whose wall has a thickness of its own. */
  readonly faceThickness?: readonly { readonly face: FaceRef; readonly thickness: number }[];
}

export const shellKind: FeatureKindDefinition<ShellFeature> = {
  kind: "shell",
  module: "document",
  label: "Shell",
  expressionFields: ["thickness"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.str("bodyId");
    // At least one face is required; an empty list is refused.
    check.faceList("faces");
    check.num("thickness");
    check.optionalOneOf("direction", ["inside", "outside"]);
    check.optionalNum("clearance");
    // An absent list yields no entries, so the loop is skipped, while null is refused as not being
    // an array. The index goes into the path, as in `faceThickness[0].thickness`.
    for (const [index, entry] of check.optionalList("faceThickness").entries()) {
      validateFaceThickness(entry, `${path}.faceThickness[${index}]`, context);
    }
    check.optionalStr("thicknessExpression");
  },
};

function validateFaceThickness(value: unknown, path: string, context: ValidationContext): void {
  // Failing never returns, so the lines below can rely on a record.
  if (!isRecord(value)) context.fail(path, "expected an object");
  context.faceRef(value.face, `${path}.face`);
  fieldChecks(value, path, context).num("thickness");
}
