import { commandList, commandShortcut, findCommand, onCommandsChanged } from "./command-registry.ts";
import type { Command } from "./command.ts";
import type { ListedCommand } from "./listed-command.ts";

/** The user's keys by command id; an empty text is no key. */
export type ShortcutOverrides = Readonly<Record<string, string>>;
type Scope = Command["shortcutScope"];

/** The window and the 3D view answer these themselves. */
const RESERVED_SHORTCUTS = new Set([
  "Escape",
  "Enter",
  "Tab",
  "Space",
  "X",
  "Ctrl+F",
  "?",
  "Shift+?",
  "Ctrl+Alt+S",
  "Ctrl+Alt+H",
  "Ctrl+Alt+P",
  "Ctrl+Shift+\\",
  "Ctrl+Shift+|",
]);

/** Keys that hands know from other programs; they act as long as no command has them. */
const FAMILIAR_KEYS: Readonly<Record<string, string>> = { "Ctrl+Y": "edit.redo" };

let commandsByKey: Map<string | undefined, ListedCommand[]> | null = null;
onCommandsChanged(() => (commandsByKey = null));

const scopesOverlap = (a: Scope, b: Scope): boolean => a === undefined || b === undefined || a === b;

export function commandForKey(key: string, scope: NonNullable<Scope>): ListedCommand | undefined {
  if (!commandsByKey) {
    commandsByKey = new Map();
    for (const command of commandList)
      commandsByKey.set(command.shortcut, [...(commandsByKey.get(command.shortcut) ?? []), command]);
  }
  const owner = commandsByKey.get(key)?.find(({ shortcutScope }) => scopesOverlap(shortcutScope, scope));
  return owner ?? findCommand(FAMILIAR_KEYS[key] ?? "");
}

export const effectiveShortcut = ({ id }: Pick<Command, "id">, overrides: ShortcutOverrides): string | undefined =>
  (overrides[id] ?? commandShortcut(id)) || undefined;

/** The key that the user has put in the place of a model command's own; empty when they took it away. */
export function currentKeyFor(ownKey: string): string {
  const owner = commandList.find(
    ({ id, shortcutScope }) => commandShortcut(id) === ownKey && scopesOverlap(shortcutScope, "model"),
  );
  return owner ? (owner.shortcut ?? "") : ownKey;
}

export function validateShortcut(
  id: string,
  key: string,
  overrides: ShortcutOverrides,
): { readonly ok: true } | { readonly ok: false; readonly reason: string } {
  const command = findCommand(id);
  if (!command) return { ok: false, reason: "Unknown command." };
  if (RESERVED_SHORTCUTS.has(key)) return { ok: false, reason: `${key} is used by the app itself.` };
  const owner = commandList.find(
    (other) =>
      other !== command &&
      effectiveShortcut(other, overrides) === key &&
      scopesOverlap(other.shortcutScope, command.shortcutScope),
  );
  return owner ? { ok: false, reason: `${key} is already used by "${owner.label}".` } : { ok: true };
}

/** Gives every command its key, and answers the ids of the entries that could not be followed. */
export function applyShortcutOverrides(overrides: ShortcutOverrides): readonly string[] {
  const entries = Object.entries(overrides);
  const dropped = entries.filter(([id, key]) =>
    key === "" ? !findCommand(id) : !validateShortcut(id, key, overrides).ok,
  );
  const accepted = Object.fromEntries(entries.filter((entry) => !dropped.includes(entry)));
  for (const command of commandList) command.shortcut = effectiveShortcut(command, accepted);
  commandsByKey = null;
  return dropped.map(([id]) => id);
}
