/*
 * Boolean steps combine a target body with a list of tools, and move steps carry three offsets for
 * one body. Both definitions validate field by field and stop at the first failure. The boolean
 * one also exposes its bodies as a single list that can be read and written back.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { HoldsParts } from "../../references/part-hold.ts";
import { fieldChecks, isStringList } from "../field-checks.ts";

const BOOLEAN_OPERATIONS = ["union", "subtract", "intersect"] as const;
export type BooleanOperation = (typeof BOOLEAN_OPERATIONS)[number];

export interface BooleanFeature extends FeatureRecord {
  readonly kind: "boolean";
  readonly operation: BooleanOperation;
  readonly targetBodyId: string;
  readonly toolBodyIds: readonly string[];
  readonly keepTools?: boolean;
  readonly keepTarget?: boolean;
}

export const booleanKind: FeatureKindDefinition<BooleanFeature> = {
  kind: "boolean",
  module: "document",
  label: "Boolean",
  booleanResult: () => true,
  // The target goes first, then the tools: target `a` with tools `b` and `c` reads as `a, b, c`.
  // Writing back `a, c` drops `a` from the list again and leaves `c` as the only tool.
  bodyList: (step) => ({
    ids: [step.targetBodyId, ...step.toolBodyIds],
    // A target that is missing stays, so that the step says so and goes on once it is back.
    withIds: (ids) => ({ ...step, toolBodyIds: ids.filter((id) => id !== step.targetBodyId) }),
  }),
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.oneOf("operation", BOOLEAN_OPERATIONS, 'expected "union", "subtract" or "intersect"');
    check.str("targetBodyId");
    // An empty tool list passes, since only the type of the items is tested.
    if (!isStringList(feature.toolBodyIds)) context.fail(`${path}.toolBodyIds`, "expected an array of strings");
    check.optionalBool("keepTools");
    check.optionalBool("keepTarget");
  },
};

export interface MoveFeature extends FeatureRecord, HoldsParts {
  readonly kind: "move";
  readonly bodyId: string;
  readonly dx: number;
  readonly dy: number;
  readonly dz: number;
}

export const moveKind: FeatureKindDefinition<MoveFeature> = {
  kind: "move",
  module: "document",
  label: "Move",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    // The offsets are tested before the body id, so a step with both wrong is refused at the
    // offset.
    check.num("dx");
    check.num("dy");
    check.num("dz");
    check.optionalPartHold("heldBy");
    check.str("bodyId");
  },
};
