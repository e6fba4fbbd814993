import type { PlacementStep } from "#foundation/geometry/placement.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** Motions of single faces and edges; they change the body in place. */
export interface DirectEditProvider {
  moveFaces(
    context: KernelContext,
    state: EvaluationState,
    body: BodyRecord,
    faces: readonly FaceRef[],
    steps: readonly PlacementStep[],
    featureId: string,
  ): void | Promise<void>;
  moveEdge(
    context: KernelContext,
    state: EvaluationState,
    body: BodyRecord,
    edge: EdgeRef,
    steps: readonly PlacementStep[],
    featureId: string,
  ): void | Promise<void>;
}

let provider: DirectEditProvider | null = null;

/** Filled by the module that edits faces directly, so that the other modules do without importing it. */
export const setDirectEditProvider = (motions: DirectEditProvider): void => {
  provider = motions;
};

/** The motions; the step fails while no module offers them. */
export function requireDirectEditProvider({ fail }: Pick<KernelContext, "fail">): DirectEditProvider {
  return provider ?? fail("Turning faces and edges needs the direct-edit module");
}
