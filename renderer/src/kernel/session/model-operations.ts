import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { StepExportBody } from "#kernel/exchange/exports.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { MeshTolerance } from "#kernel/meshes/mesh-tolerance.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { BrepBodyIndex } from "#kernel/protocol/brep-index.ts";
import type { IgesExportOptions, StepExportOptions } from "#kernel/protocol/export-options.ts";
import type {
  ClearanceRequest,
  ClearanceResult,
  ComparisonRequest,
  ComparisonResult,
  DistanceResult,
  DistanceTarget,
} from "#kernel/protocol/measuring.ts";

/** A rebuilt model to read; what an operation gets from the library is freed after it. */
export interface RebuiltModel {
  readonly state: EvaluationState;
  readonly context: KernelContext;
}

export interface QueriedModel extends RebuiltModel {
  /** When the call began, before the rebuild, by `performance.now()`. */
  readonly askedAt: number;
  /** The body as a final evaluation shows it. */
  readonly shownBody: (body: BodyRecord) => ResultBody;
  /** Meshed apart, at a tolerance of its own. */
  readonly meshOf: (body: BodyRecord, tolerance: MeshTolerance) => BodyMesh;
}

type Operation<Input extends readonly unknown[], Answer, Model = QueriedModel> = (
  model: Model,
  ...input: Input
) => Answer | Promise<Answer>;

/** What can be asked of a model besides its evaluation. A kernel may lack some of it. */
export interface ModelOperations {
  readonly writeStep?: Operation<
    [bodies: readonly StepExportBody[], options: StepExportOptions],
    Uint8Array,
    RebuiltModel
  >;
  readonly writeIges?: Operation<
    [shapes: readonly TopoDS_Shape[], options: IgesExportOptions],
    Uint8Array,
    RebuiltModel
  >;
  readonly measureDistance?: Operation<[a: DistanceTarget, b: DistanceTarget], DistanceResult>;
  readonly measureClearance?: Operation<[request: ClearanceRequest], ClearanceResult>;
  readonly brepIndex?: Operation<[bodyIds: readonly string[]], readonly BrepBodyIndex[]>;
  readonly compareBodies?: Operation<[request: ComparisonRequest, modelOfA?: QueriedModel], ComparisonResult>;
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
