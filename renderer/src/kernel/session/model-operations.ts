import type { TopoDS_Shape } from "../library/oc.ts";
import type { EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext } from "../model/kernel-context.ts";
import type { IgesExportOptions, StepExportOptions } from "../protocol/export-options.ts";
import type {
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  DistanceResult,
  DistanceTarget,
} from "../protocol/measuring.ts";

import type { StepExportBody } from "./exports.ts";

/** A rebuilt model to read; what an operation gets from the library is freed after it. */
export interface RebuiltModel {
  readonly state: EvaluationState;
  readonly context: KernelContext;
}

type Operation<Input extends readonly unknown[], Answer> = (
  model: RebuiltModel,
  ...input: Input
) => Answer | Promise<Answer>;

/** What can be asked of a model besides its evaluation. A kernel may lack some of it. */
export interface ModelOperations {
  readonly writeStep?: Operation<[bodies: readonly StepExportBody[], options: StepExportOptions], Uint8Array>;
  readonly writeIges?: Operation<[shapes: readonly TopoDS_Shape[], options: IgesExportOptions], Uint8Array>;
  readonly measureDistance?: Operation<[a: DistanceTarget, b: DistanceTarget], DistanceResult>;
  readonly measureClearance?: Operation<[request: ClearanceRequest], ClearanceResult>;
  readonly brepIndex?: Operation<[bodyIds: readonly string[]], unknown>;
  readonly compareBodies?: Operation<[request: ComparisonRequest], unknown>;
}

const MISSING_OPERATION: Readonly<Record<keyof ModelOperations, string>> = {
  writeStep: "STEP export is not supported by this kernel",
  writeIges: "IGES export is not supported by this kernel",
  measureDistance: "Distance queries are not available",
  measureClearance: "Clearance queries are not available",
  brepIndex: "B-rep queries are not available",
  compareBodies: "Body comparison is not available",
};

export function requireOperation<Name extends keyof ModelOperations>(
  operations: ModelOperations,
  name: Name,
): NonNullable<ModelOperations[Name]> {
  const operation = operations[name];
  if (!operation) throw new Error(MISSING_OPERATION[name]);
  return operation;
}
