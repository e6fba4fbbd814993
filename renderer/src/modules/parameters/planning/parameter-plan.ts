import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { ParameterRange } from "#foundation/model/parameters/ranges.ts";
import type { ExpressionUsage } from "#foundation/model/parameters/usages.ts";

/** The part of the document that parameters act on. */
export interface ParametricDocument {
  readonly features: readonly FeatureRecord[];
  readonly parameters: readonly Parameter[];
}

/** The whole document as a change of one parameter leaves it. What stays the same are the same records. */
export interface ParameterPlan extends ParametricDocument {
  readonly ok: true;
  /** Of the parameter that was made, changed or deleted. */
  readonly id: string;
  /** The document that the plan was made for. */
  readonly base: ParametricDocument;
  readonly resolvedSketchIds: readonly string[];
  readonly changedFeatureIds: readonly string[];
}

/** A sketch that can't take the new values. */
export interface SketchConflict {
  readonly featureId: string;
  readonly featureName: string;
  readonly message: string;
  /** Of the constraints and dimensions that the solver blames. */
  readonly ids: readonly string[];
}

export interface ValueOutOfRange extends Pick<ParameterRange, "min" | "max"> {
  readonly parameterId: string;
  readonly name: string;
  readonly value: number;
}

export type RefusalCause =
  | { readonly kind: "unknownParameter" | "invalid" }
  | { readonly kind: "used"; readonly usages: readonly ExpressionUsage[] }
  | { readonly kind: "outOfRange"; readonly outOfRange: ValueOutOfRange }
  | { readonly kind: "conflicts"; readonly conflicts: readonly SketchConflict[] };

export interface PlanRefusal {
  readonly ok: false;
  /** One sentence for people. */
  readonly message: string;
  readonly cause: RefusalCause;
}

export const refusePlan = (message: string, cause: RefusalCause = { kind: "invalid" }): PlanRefusal => ({
  ok: false,
  message,
  cause,
});
