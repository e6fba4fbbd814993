/*
 * Draws a command as a chrome button, taking icon, label and tip from the command and the rest
 * from the caller.
 */
import { createElement, type ComponentProps, type ReactNode } from "react";

import { ChromeButton } from "#interface/kit/buttons/chrome-button.tsx";
import { commandIcon } from "#interface/ui-modules/built-in-icons.ts";
import type { Command } from "#store/commands/command.ts";

interface CommandButtonProps extends Omit<ComponentProps<typeof ChromeButton>, "icon" | "label"> {
  readonly command: Command;
  /** Why it is disabled. */
  readonly reason?: string | undefined;
}

function commandTip({ label, shortcut }: Command, reason: string | undefined): string {
  // A reason takes the place of the shortcut: "Delete — reason" instead of "Delete (Del)".
  if (reason) return `${label} — ${reason}`;
  return shortcut ? `${label} (${shortcut})` : label;
}

/**
 * The caller's props are spread last, so a tip passed in replaces the one built here.
 */
export const CommandButton = ({ command, reason, ...button }: CommandButtonProps): ReactNode => (
  <ChromeButton
    icon={createElement(commandIcon(command), { size: 18 })}
    label={command.label}
    tip={commandTip(command, reason)}
    {...button}
  />
);
