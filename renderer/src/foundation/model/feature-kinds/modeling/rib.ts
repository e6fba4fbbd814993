import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import { fieldChecks } from "../field-checks.ts";

/** Webs from lines of a sketch to a body, equally thick on both sides of the sketch's plane. */
export interface RibFeature extends FeatureRecord {
  readonly kind: "rib";
  readonly sketchId: string;
  readonly entityIds: readonly string[];
  readonly thickness: number;
  readonly thicknessExpression?: string;
  /** Fills the other side of the lines. */
  readonly flip: boolean;
  /** Without it, the body that changed last. */
  readonly targetBodyId?: string;
}

export const isRib = (step: FeatureRecord | undefined): step is RibFeature => step?.kind === "rib";

export const ribKind: FeatureKindDefinition<RibFeature> = {
  kind: "rib",
  module: "modeling",
  label: "Rib",
  expressionFields: ["thickness"],
  sketchIdsUsedBy: ({ sketchId }) => [sketchId],
  booleanResult: () => true,
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.str("sketchId");
    check.nonEmptyStrList("entityIds");
    check.num("thickness");
    check.optionalStr("thicknessExpression");
    check.bool("flip");
    check.optionalStr("targetBodyId");
  },
};
