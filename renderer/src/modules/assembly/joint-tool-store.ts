import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Assembly, JointKind, Range } from "#foundation/model/assembly/assembly-document.ts";
import { documentStore } from "#store/document/document-store.ts";
import { finishOpenSketch, isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { createStore } from "#store/observable.ts";

import type { JointPick } from "./proposals/joint-proposal.ts";

export interface JointTool {
  /** On the part that moves; when a joint is being fixed, its new axis. */
  readonly moving: JointPick | null;
  /** On the part that it moves on. */
  readonly fixed: JointPick | null;
  /** Null for the proposed one. */
  readonly kind: JointKind | null;
  readonly limits: Range | null;
  /** Drops the proposed limits too. */
  readonly limitsOff: boolean;
  readonly reverse: boolean;
  readonly error: string | null;
  /** The joint that has lost its axis, and is to get a new one. */
  readonly fixJointId?: string;
}

export interface InstanceTool {
  readonly componentId: string;
  readonly count: number;
  /** From one copy to the next. */
  readonly step: Vec3;
  readonly error: string | null;
}

interface JointToolState {
  readonly jointTool: JointTool | null;
  readonly instanceTool: InstanceTool | null;
  /** In the Joints panel, in the order of selecting. */
  readonly selectedJoints: readonly string[];
}

const IDLE: JointToolState = { jointTool: null, instanceTool: null, selectedJoints: [] };

const NEW_JOINT: JointTool = {
  moving: null,
  fixed: null,
  kind: null,
  limits: null,
  limitsOff: false,
  reverse: false,
  error: null,
};

/** The two tools are none of the document's: it hears of them only when they are done. */
export const jointToolStore = createStore<JointToolState>(() => IDLE);
const { setState } = jointToolStore;

function start(tools: Pick<JointToolState, "jointTool" | "instanceTool">): void {
  finishOpenSketch();
  setState(tools);
}

export const setSelectedJoints = (selectedJoints: readonly string[]): void => setState({ selectedJoints });

export const startJointTool = (partial: Partial<JointTool> = {}): void =>
  start({ jointTool: { ...NEW_JOINT, ...partial }, instanceTool: null });

export const updateJointTool = (patch: Partial<JointTool>): void =>
  setState((state) => (state.jointTool ? { jointTool: { ...state.jointTool, ...patch } } : state));

export const closeJointTool = (): void => setState({ jointTool: null });

export const startInstanceTool = (componentId: string, step: Vec3): void =>
  start({ jointTool: null, instanceTool: { componentId, count: 1, step, error: null } });

export const updateInstanceTool = (patch: Partial<InstanceTool>): void =>
  setState((state) => (state.instanceTool ? { instanceTool: { ...state.instanceTool, ...patch } } : state));

export const closeInstanceTool = (): void => setState({ instanceTool: null });

/** Another document begins afresh. A tool of the document or a sketch that is opened ends these two. */
export function keepJointToolsWithDocument(): void {
  let wasSketching = false;
  documentStore.subscribe(({ documentGeneration, activeTool }, former) => {
    const isSketching = isSketchSessionOpen();
    const begins = activeTool !== former.activeTool || (isSketching && !wasSketching);
    wasSketching = isSketching;
    if (documentGeneration !== former.documentGeneration) setState(IDLE);
    else if (begins) setState({ jointTool: null, instanceTool: null });
  });
}

/** A selected joint may have been deleted since. */
export const existingJoints = (ids: readonly string[], { joints }: Assembly): readonly string[] =>
  ids.filter((id) => joints.some((joint) => joint.id === id));
