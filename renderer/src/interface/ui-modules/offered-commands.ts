import type { Command } from "#store/commands/command.ts";

import { hasPanel } from "./panels.ts";

/** A command that only opens a panel would do nothing while no module has registered that panel. */
export const isOffered = ({ panel }: Command): boolean => panel === undefined || hasPanel(panel);
