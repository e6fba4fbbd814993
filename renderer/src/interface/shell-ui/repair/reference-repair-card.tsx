/*
 * Shows the open repair session as a tool card that says what to pick next. The session comes from
 * the repair store and the running tool from the document store; while a tool runs the card hides,
 * but the session stays open.
 */
import type { ReactNode } from "react";

import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { problemNote } from "#interface/tool-card/problem-note.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { referenceRepairStore } from "./repair-store.ts";

/** Asks for the replacement, in the place of a tool's card. */
export function ReferenceRepairCard(): ReactNode {
  const { session, end } = useSelected(referenceRepairStore, (state) => state);
  const isShown = !useSelected(documentStore, isToolRunning) && session !== null;
  // Stands before the early return because hooks must run on each render; `active` keeps a hidden
  // card from reacting to Escape.
  useEscapeHandler("tool", end, { active: isShown });
  if (!isShown) return null;
  const { featureName, missing, total, problem } = session;
  const outline = missing.ghost ? " — the missing one is outlined in red" : "";
  // `total` is fixed at the start, so the count doesn't fall as picks succeed.
  const count = total > 1 ? ` (${total} missing references)` : "";
  return (
    <ToolCard
      cardId="fix"
      card="fix"
      title={`Fix ${featureName}`}
      ariaLabel={`Fix ${featureName}`}
      hint={`Pick a replacement ${missing.label}${outline}.${count}`}
      onClose={end}
      closeLabel="Stop fixing"
      options={problemNote(problem)}
    />
  );
}
