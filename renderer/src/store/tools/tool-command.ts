import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { createDraft } from "./draft-tools.ts";

/** A priority for the present selection; anything else when it gives none. */
type Ranking = (state: DocumentState) => number | false | null | undefined;

export interface ToolCommandSpec extends Pick<Command, "id" | "label" | "group" | "shortcut" | "when" | "keywords"> {
  /** The kind of step whose draft tool it starts. */
  readonly kind: string;
  /** Makes it the suggestion for the selection. */
  readonly recommend?: Ranking;
  /** Its place in the list when it isn't recommended. */
  readonly listFor?: Ranking;
}

const LISTED_PRIORITY = 40;

/** The command that starts a draft tool: available when the tool can make a draft of the selection. */
export const toolCommandFromSpec = ({ kind, recommend, listFor, ...fields }: ToolCommandSpec): Command => ({
  ...fields,
  availability(state) {
    const unavailable = kernelUnavailable(state);
    if (unavailable) return unavailable;
    const created = createDraft(kind, state);
    if (!created.ok) return { enabled: false, reason: created.reason };
    const priority = recommend?.(state);
    if (typeof priority === "number") return { enabled: true, recommended: true, priority };
    const listed = listFor?.(state);
    return { enabled: true, priority: typeof listed === "number" ? listed : LISTED_PRIORITY };
  },
  run: (state) => beginDraft(kind, state),
});

/** Starts the tool of a kind of step on the selection, if it takes that. */
export function beginDraft(kind: string, state: DocumentState): void {
  const created = createDraft(kind, state);
  if (created.ok) state.beginFeatureTool(created.draft);
}
