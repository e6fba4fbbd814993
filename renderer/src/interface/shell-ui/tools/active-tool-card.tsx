/*
 * Shows the card of the active tool by turning the tool into common card content and handing that
 * to ToolCard. Pick tools, feature tools and tools with a registered panel each have their own
 * source of content, and any other tool gets a bare card. Errors and warnings of the preview are
 * added below the options, after body names in them have been reworded.
 */
import { useRef, type ReactNode } from "react";

import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";
import { rewordBodyNames } from "#foundation/model/items/reword-body-names.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { usePublishCardStackBottom } from "#interface/tool-card/card-stack-bottom.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { toolPanelFor, type ToolCardContent } from "#interface/ui-modules/tool-panels.ts";
import { currentKeyFor } from "#store/commands/shortcuts.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { warningOfPreview } from "#store/document/evaluation/tool-preview.ts";
import { itemsStore } from "#store/items-store.ts";
import { isFeatureTool, isPickTool, isPreviewPending, type ActiveTool } from "#store/tools/active-tool.ts";
import { useSelected } from "#store/use-selected.ts";
import { emptyClickFinishes } from "#view/handles/empty-click.ts";

import { useModelState } from "../dock/use-model-state.ts";

import { draftCard } from "./draft-card.ts";
import { pickCard } from "./pick-card.ts";

/**
 * The order matters for the types as well: once pick and feature tools are ruled out, the rest is
 * looked up by its kind. A kind without a panel still gets a card, with the label "Tool" and no
 * options.
 */
function contentOf(state: DocumentState, items: Pick<ItemsMeta, "names">, tool: ActiveTool): ToolCardContent {
  if (isPickTool(tool)) return pickCard(state, items, tool);
  if (isFeatureTool(tool)) return draftCard(state, tool.draft);
  const bare = { cardId: tool.kind, label: "Tool", shortcut: "", prompt: "", options: [] };
  return toolPanelFor(tool.kind)?.content(tool) ?? bare;
}

const EMPTY_CLICK_ASIDE = (
  <Tooltip content="A click on empty space finishes this tool, like Done (Enter). Esc cancels." contents>
    <span>Click empty space to finish</span>
  </Tooltip>
);

/**
 * Stands in for the preview fields that a pick tool doesn't have, so that both cases can be
 * destructured alike.
 */
const NO_PREVIEW = { previewError: null, previewEvaluation: null };

/** What the running tool wants next, and its options. */
export function ActiveToolCard(): ReactNode {
  const tool = useSelected(documentStore, (state) => state.activeTool);
  const names = useSelected(itemsStore, (items) => items.names);
  const state = useModelState();
  const card = useRef<HTMLDivElement>(null);
  // This hook has to run before the early return below, since React needs the same hooks in each
  // render. The second argument tells it whether there is a card at all.
  usePublishCardStackBottom(card, tool !== null);
  if (!tool) return null;
  const { cardId, label, shortcut, prompt, options } = contentOf(state, { names }, tool);
  // An error alone shows just its text; the line about the last valid preview needs an evaluation
  // beside it.
  const { previewError: error, previewEvaluation } = isPickTool(tool) ? NO_PREVIEW : tool;
  // The History, which keeps it with the finished step, may be closed.
  const warning = isPickTool(tool) ? undefined : warningOfPreview(tool);
  // Errors and warnings share this function, so both speak of bodies by the names now in the items
  // store.
  const reworded = (text: string): string => rewordBodyNames(text, state.evaluation.bodies, { names });
  return (
    <ToolCard
      cardRef={card}
      cardId={cardId}
      card="tool"
      ariaLabel={`${label} tool active`}
      title={label}
      shortcut={currentKeyFor(shortcut)}
      busy={isPreviewPending(tool)}
      hint={prompt}
      hintAside={emptyClickFinishes(tool) && EMPTY_CLICK_ASIDE}
      options={options}
    >
      {error && (
        <Callout>
          {reworded(error)} {previewEvaluation && <p className="ov-hint">Showing the last valid preview.</p>}
        </Callout>
      )}
      {warning !== undefined && <Callout tone="warning">{reworded(warning)}</Callout>}
    </ToolCard>
  );
}
