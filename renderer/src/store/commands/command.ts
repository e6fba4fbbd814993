import type { DocumentState } from "#store/document/document-state.ts";

import type { CommandWhen } from "./ui-state.ts";

/** The menu that a command stands in. */
export type CommandGroup =
  | "edit"
  | "file"
  | "view"
  | "display"
  | "modes"
  | "tools"
  | "sketch"
  | "add"
  | "transform"
  | "construct";

export interface Availability {
  readonly enabled: boolean;
  /** One sentence: why it is disabled. */
  readonly reason?: string;
  /** The suggestion for what is selected. */
  readonly recommended?: boolean;
  /** Higher comes first among the suggestions; 0 when absent. */
  readonly priority?: number;
}

export const ENABLED: Availability = { enabled: true };

/** One thing that the user can do from a menu, a toolbar, the keyboard or the search, and an agent by its id. */
export interface Command {
  /** "group.name", though the first part need not be the group. */
  readonly id: string;
  /** May be a getter, for commands whose name follows their state. */
  readonly label: string;
  readonly group: CommandGroup;
  /** Such as "Ctrl+Shift+Z". */
  readonly shortcut?: string | undefined;
  /** Where the shortcut acts; everywhere when absent. */
  readonly shortcutScope?: "sketch" | "model";
  readonly keywords?: readonly string[];
  /** "view" changes only how the model is shown; the group decides when absent. */
  readonly effect?: "view" | "document";
  /** False keeps it out of the suggestions. */
  readonly adaptive?: boolean;
  /** A line is drawn above it. */
  readonly separatorBefore?: boolean;
  /** Where the toolbar and the list for agents offer it; everywhere when absent. */
  readonly when?: CommandWhen;
  /** The id of the panel that it opens; the window offers the command only with that panel. */
  readonly panel?: string;
  /** The state of a command that switches something on and off. */
  checked?(state: DocumentState): boolean;
  availability(state: DocumentState): Availability;
  run(state: DocumentState): void;
}

/** For the ticks of menus: a command that is never suggested says by `recommended` that it is on. */
export function menuTick(command: Command, state: DocumentState): boolean | undefined {
  if (command.checked) return command.checked(state);
  return (command.adaptive === false && command.availability(state).recommended) || undefined;
}

const VIEW_GROUPS: ReadonlySet<CommandGroup> = new Set(["view", "display", "modes"] as const);

export const commandEffect = ({ effect, group }: Pick<Command, "effect" | "group">): "view" | "document" =>
  effect ?? (VIEW_GROUPS.has(group) ? "view" : "document");
