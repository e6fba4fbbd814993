import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { isSameStep } from "#foundation/model/references/follow-references.ts";
import type { DocumentState, HistoryMark, HistorySnapshot } from "#store/document/document-state.ts";
import type { EditLease } from "#store/edit-lease.ts";

import type { ModelChoice } from "../assistant-state.ts";

const TERMINAL_TURN_STATES = ["completed", "failed", "interrupted", "stopped"] as const;
export type TerminalTurnState = (typeof TERMINAL_TURN_STATES)[number];

export const isTerminalTurnState = (state: string): state is TerminalTurnState =>
  TERMINAL_TURN_STATES.some((terminal) => terminal === state);

/** One message of the user, and all that an agent does about it. */
export interface AssistantTurn {
  readonly id: string;
  readonly conversationId: string;
  readonly threadId: string;
  readonly lease: EditLease;
  readonly choice: ModelChoice;
  readonly mark: HistoryMark;
  /** The document at the start. */
  readonly start: HistorySnapshot;
  /** Of that document. */
  startEvaluation: EvaluationResult;
  /** Meshes, and reliefs among them, know no undo. */
  readonly startMeshes: readonly ReferenceMesh[];
  /** Reliefs of the user that the turn may change. */
  readonly changeableReliefs: Set<string>;
  readonly unsubscribeStore: () => void;
  /** Calls of the agent API that are under way. */
  readonly calls: Set<Promise<unknown>>;
  /** Ends with the newest call that takes a step back. */
  undoing: Promise<unknown>;
  /** Lags behind `calls` by a moment, in which the document may still follow a call. */
  running: number;
  /** Tools that the agent waits for. */
  toolsInFlight: number;
  /** How often somebody else changed the document. */
  foreignChanges: number;
  /** Whether it took back something from before its start. */
  undidEarlier: boolean;
  /** Called once it has ended by itself. */
  readonly whenCompleted: () => void;
  /** The agent has ended; its last calls have not. */
  endedAs: TerminalTurnState | null;
}

/** How many steps of undo the turn has put on the history. Below 0 once it has undone what was there before. */
export function turnSteps({ mark }: Pick<AssistantTurn, "mark">, document: Pick<DocumentState, "markHistory">): number {
  const { depth, generation } = document.markHistory();
  return generation === mark.generation ? depth - mark.depth : 0;
}

interface Identified {
  readonly id: string;
}

export const addedSince = <Item extends Identified>(
  now: readonly Item[],
  start: readonly Identified[],
): readonly Item[] => {
  const known = new Set(start.map(({ id }) => id));
  return now.filter(({ id }) => !known.has(id));
};

/** Those that are there still, but were edited. */
export function changedSince(now: readonly FeatureRecord[], start: readonly FeatureRecord[]): readonly FeatureRecord[] {
  const former = new Map(start.map((step) => [step.id, step]));
  return now.filter((step) => {
    const before = former.get(step.id);
    return before && !isSameStep(step, before);
  });
}
