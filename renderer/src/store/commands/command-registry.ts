import { orderedGroups } from "#foundation/basics/registry/ordered-groups.ts";

import type { Command } from "./command.ts";
import { listCommand, type ListedCommand } from "./listed-command.ts";

interface RegisteredCommand {
  readonly command: Command;
  readonly listed: ListedCommand;
}

const registry = orderedGroups<RegisteredCommand>("Command");
const listeners = new Set<() => void>();
const list: ListedCommand[] = [];

/** In the order of their groups; whoever holds the list sees later registrations in it. */
export const commandList: readonly ListedCommand[] = list;

/** `order` is one of `COMMAND_GROUP_ORDER`. */
export function registerCommands(order: number, commands: readonly Command[], module: string): void {
  const entries = commands.map((command) => [command.id, { command, listed: listCommand(command) }] as const);
  registry.add([{ order, module, entries }]);
  list.splice(0, list.length, ...registry.entries().map(([, { listed }]) => listed));
  for (const listener of listeners) listener();
}

export const findCommand = (id: string): ListedCommand | undefined => registry.get(id)?.listed;

/** The command without the rules that hold for all of them. */
export const getCommand = (id: string): Command | undefined => registry.get(id)?.command;

/** The shortcut that it was registered with. */
export const commandShortcut = (id: string): string | undefined => getCommand(id)?.shortcut;

/** Answers the function that ends the subscription. */
export function onCommandsChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
