import { useEffect, useRef, type ComponentType } from "react";

import type { ChromeRegion } from "#store/commands/ui-state.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";

import type { Icon } from "./icons.ts";

/** A mode's entry in the project sidebar. */
interface WorkspaceEntry {
  readonly label: string;
  readonly icon: Icon;
  readonly order: number;
  readonly description: string;
  readonly enter: () => void;
  readonly leave: () => void;
}

/** Takes over the tools column and the chrome while it is on. */
export interface WorkspaceMode {
  readonly id: string;
  /** A hook. */
  readonly useActive: () => boolean;
  readonly toolColumn?: ComponentType<{ readonly labels: boolean }>;
  readonly aside?: ComponentType<{ readonly labels: boolean }>;
  readonly hides?: readonly ChromeRegion[];
  /** Another mode or a tool takes over. */
  readonly leave?: () => void;
  readonly workspace?: WorkspaceEntry;
}

type Workspace = WorkspaceMode & { readonly workspace: WorkspaceEntry };

const modes = extensionRegistry<WorkspaceMode>("Workspace mode");

export const registerWorkspaceMode = modes.register;

export const listWorkspaceModes = (): readonly Workspace[] =>
  modes
    .all()
    .filter((mode): mode is Workspace => mode.workspace !== undefined)
    .toSorted((a, b) => a.workspace.order - b.workspace.order);

/** Null is Modelling. Answers false, and changes nothing, when there is no such workspace. */
export function switchWorkspace(target: string | null, current: string | null): boolean {
  const [next, last] = [target, current].map((id) => listWorkspaceModes().find((mode) => mode.id === id));
  if (target !== null && !next) return false;
  if (target === current) return true;
  last?.workspace.leave();
  next?.workspace.enter();
  return true;
}

/** The modes are all there before the first render, so their hooks always run in the same order. */
const useActiveModes = (): readonly WorkspaceMode[] => modes.all().filter(({ useActive: isActive }) => isActive());

export const useActiveWorkspaceMode = (): WorkspaceMode | undefined => useActiveModes()[0];

/** Tells a mode that is still on to leave, when another one or a tool has just started. */
export function useLeaveReplacedWorkspaceModes(toolActive: boolean): void {
  const active = useActiveModes();
  const previous = useRef({ active, toolActive });
  useEffect(() => {
    const before = previous.current;
    previous.current = { active, toolActive };
    const staying = active.filter((mode) => before.active.includes(mode));
    const isReplaced = staying.length < active.length || (toolActive && !before.toolActive);
    if (isReplaced) for (const mode of staying) mode.leave?.();
  });
}
