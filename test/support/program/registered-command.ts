/*
 * Looks up a command by its id and throws when the registry has none, so that callers needn't
 * handle undefined.
 */
import { findCommand } from "#store/commands/command-registry.ts";
import type { ListedCommand } from "#store/commands/listed-command.ts";

export function registeredCommand(id: string): ListedCommand {
  const command = findCommand(id);
  if (!command) throw new Error(`${id} is not registered`);
  return command;
}
