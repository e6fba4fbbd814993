/*
 * Describes the hollowing step as a type for the code that uses it and as a definition whose
 * validation checks the same fields on data of unknown shape. Problems are reported under the path
 * of the field, so nested entries extend the path they were given. A field added to the type needs
 * its check in the validation too.
 */
import type { FeatureKindDefinition } from "#foundation/document/feature-kinds.ts";
import type { FeatureRecord } from "#foundation/document/project-document.ts";
import { isRecord } from "#foundation/document/value-tests.ts";
import type { FaceRef } from "#foundation/references/face-and-edge-refs.ts";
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
    check.faceList("faces");
    check.num("thickness");
    check.optionalOneOf("direction", ["inside", "outside"]);
    check.optionalNum("clearance");
    for (const [index, entry] of check.optionalList("faceThickness").entries()) {
      const entryPath = `${path}.faceThickness[${index}]`;
      // Has to come before the entry's fields are read, since reading one from null would throw an
      // error without a path.
      if (!isRecord(entry)) context.fail(entryPath, "expected an object");
      context.faceRef(entry.face, `${entryPath}.face`);
      fieldChecks(entry, entryPath, context).num("thickness");
    }
    check.optionalStr("thicknessExpression");
  },
};
