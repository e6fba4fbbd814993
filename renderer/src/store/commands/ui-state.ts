import type { SelectionKind } from "#foundation/model/selection/selection-item.ts";
import type { EditLease } from "#store/edit-lease.ts";

/** What the window is about at the moment; the first that applies, in this order. */
export type UiStateName = "home" | "agent" | "mode" | "tool" | "selection" | "idle";

/** The parts of the window around the 3D view. */
export type ChromeRegion =
  | "app"
  | "card"
  | "view"
  | "tools"
  | "aside"
  | "history"
  | "panels"
  | "modes"
  | "status"
  | "dock"
  | "project";

export interface UiState {
  readonly state: UiStateName;
  /** Null outside the mode state. */
  readonly mode: string | null;
  readonly hidden: ReadonlySet<ChromeRegion>;
  readonly selectionKinds: ReadonlySet<SelectionKind>;
  /** Who holds the document; null outside the agent state. */
  readonly lock: EditLease["holder"] | null;
}

export interface UiSituation {
  readonly homeOpen: boolean;
  /** The active mode. */
  readonly mode: string | null;
  readonly modeHides: readonly ChromeRegion[];
  readonly modeIsWorkspace: boolean;
  /** A tool runs or a sketch is open. */
  readonly toolActive: boolean;
  readonly selectionCount: number;
  readonly selectionKinds: Iterable<SelectionKind>;
  /** The user wants to see the project sidebar. */
  readonly projectSidebar: boolean;
  readonly agentLock: EditLease["holder"] | null;
}

export function classifyUiState(situation: UiSituation): UiState {
  const state = uiStateOf(situation);
  const { mode, modeHides, modeIsWorkspace, projectSidebar, selectionCount, selectionKinds, agentLock } = situation;
  const inMode = state === "mode";
  const hidden = new Set(inMode ? modeHides : []);
  if (!projectSidebar || (inMode && !modeIsWorkspace)) hidden.add("project");
  if (state === "agent" && selectionCount === 0) hidden.add("status");
  return {
    state,
    mode: inMode ? mode : null,
    hidden,
    selectionKinds: new Set(selectionKinds),
    lock: state === "agent" ? agentLock : null,
  };
}

function uiStateOf({ homeOpen, agentLock, mode, toolActive, selectionCount }: UiSituation): UiStateName {
  if (homeOpen) return "home";
  if (agentLock) return "agent";
  if (mode !== null) return "mode";
  if (toolActive) return "tool";
  return selectionCount > 0 ? "selection" : "idle";
}

/** Where a command is offered; each absent list allows everything. */
export interface CommandWhen {
  readonly states?: readonly UiStateName[];
  readonly modes?: readonly string[];
  /** All that is selected must be of these kinds. */
  readonly selectionKinds?: readonly SelectionKind[];
}

export function commandVisibleInState(when: CommandWhen | undefined, uiState: UiState): boolean {
  if (!when) return true;
  if (uiState.state === "home") return false;
  const state = uiState.state === "agent" ? "idle" : uiState.state;
  const { states, modes, selectionKinds } = when;
  if (states && !states.includes(state)) return false;
  if (modes && (uiState.mode === null || !modes.includes(uiState.mode))) return false;
  return (
    !selectionKinds ||
    state !== "selection" ||
    [...uiState.selectionKinds].every((kind) => selectionKinds.includes(kind))
  );
}
