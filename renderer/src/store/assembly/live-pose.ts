import { clampDofValues, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { dofsById } from "#foundation/model/assembly/kinematics/dofs.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { createStore } from "#store/observable.ts";

import { currentAssembly } from "./commit-assembly.ts";

/** Who set it: a hand or a number, a saved pose, or a study that plays. */
export type PoseSource = "user" | "pose" | "motion";

export interface PoseState {
  readonly values: DofValues;
  /** Null at rest. */
  readonly source: PoseSource | null;
}

const REST: PoseState = { values: {}, source: null };

/** How the parts are shown. It is no part of the document, and never saved. */
export const poseStore = createStore<PoseState>(() => REST);

export const getPose = poseStore.getState;

export const isPosed = ({ values }: Pick<PoseState, "values"> = getPose()): boolean =>
  Object.values(values).some((value) => value !== 0);

export const setPose = (values: DofValues, source: PoseSource): void => poseStore.setState({ values, source });

export function resetPose(): void {
  if (getPose().source !== null) poseStore.setState(REST);
}

/** Keeps to the degrees of freedom that there are, and to their limits. */
export function applyPoseValues(given: DofValues, source: PoseSource = "user"): void {
  const values = clampDofValues(currentAssembly(), given);
  if (isPosed({ values })) setPose(values, source);
  else resetPose();
}

type Modelled = Pick<DocumentFields, "features" | "assemblyDocument">;

/**
 * An applied pose, or one that is undone, puts the parts elsewhere: what was posed before counts from another rest. Saved
 * poses are then counted anew, along with the steps; an axis that only followed its edge leaves them alone.
 */
export const hasNewRest = (now: Modelled, former: Modelled): boolean =>
  now.features !== former.features && now.assemblyDocument.assembly.poses !== former.assemblyDocument.assembly.poses;

/**
 * Another document is at rest, a joint that is gone takes its value along, and new limits hold for the pose too. Answers
 * how to stop.
 */
export const keepPoseWithDocument = (): (() => void) =>
  documentStore.subscribe((state, former) => {
    const { assembly } = state.assemblyDocument;
    if (state.documentGeneration !== former.documentGeneration || hasNewRest(state, former)) return resetPose();
    if (assembly === former.assemblyDocument.assembly) return;
    const { values, source } = getPose();
    const [dofs, formerDofs] = [dofsById(assembly), dofsById(former.assemblyDocument.assembly)];
    const isKept = (id: string): boolean => dofs.has(id) && dofs.get(id)?.unit === formerDofs.get(id)?.unit;
    const kept = clampDofValues(assembly, Object.fromEntries(Object.entries(values).filter(([id]) => isKept(id))));
    if (Object.entries(values).every(([id, value]) => kept[id] === value)) return;
    applyPoseValues(kept, source === "pose" ? source : "user");
  });
