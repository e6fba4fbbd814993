/*
 * Asks each command twice, with the selection and without it, and keeps those whose answers
 * differ.
 */
import type { DocumentState } from "#store/document/document-state.ts";

import { commandList } from "./command-registry.ts";
import type { Availability } from "./command.ts";
import type { ListedCommand } from "./listed-command.ts";

/** What to offer for the selection, the best first: only commands for which the selection makes a difference. */
export function contextualCommands(state: DocumentState): readonly ListedCommand[] {
  // Null turns the comparison off; compared with itself, each command would drop out and leave
  // nothing to offer.
  const unselected: DocumentState | null = state.selection.length > 0 ? { ...state, selection: [] } : null;
  return commandList
    .filter(({ adaptive }) => adaptive !== false)
    .map((command) => ({ command, availability: command.availability(state) }))
    .filter(
      ({ command, availability }) =>
        availability.enabled && !(unselected && isSameOffer(command.availability(unselected), availability)),
    )
    .toSorted((a, b) => compareOffers(a.availability, b.availability))
    .map(({ command }) => command);
}

const isSameOffer = (a: Availability, b: Availability): boolean => a.enabled === b.enabled && compareOffers(a, b) === 0;

/**
 * Negative when a comes first. A recommendation outweighs any priority: recommended at 0 stands
 * before 5 without it.
 */
const compareOffers = (a: Availability, b: Availability): number =>
  Number(b.recommended ?? false) - Number(a.recommended ?? false) || (b.priority ?? 0) - (a.priority ?? 0);
