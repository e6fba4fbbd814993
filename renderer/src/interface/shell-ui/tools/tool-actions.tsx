/*
 * Draws the commit and cancel buttons of the active tool or, when no tool is active, the button
 * that ends a reference repair. The commit label is derived from the tool and its step, and it
 * also decides the icon and the identity of the button. Both tool buttons call the document store,
 * whose new state then changes the label or removes the buttons.
 */
import ArrowRight from "lucide-react/icons/arrow-right";
import Check from "lucide-react/icons/check";
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { ChromeButton, ChromeGroup, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { Spinner } from "#interface/kit/status/spinner.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { PICK_PLANS } from "#store/picking/pick-plans.ts";
import { isPickTool, type ActiveTool } from "#store/tools/active-tool.ts";
import { useSelected } from "#store/use-selected.ts";

import { referenceRepairStore } from "../repair/repair-store.ts";

function commitLabel(tool: ActiveTool): string {
  if (!isPickTool(tool)) return "Done";
  const plan = PICK_PLANS.get(tool.commandId);
  // In a plan of two steps, step 0 gives "Next" and step 1 gives "Start". Without a plan the label
  // is "Next".
  return plan && tool.step >= plan.steps.length - 1 ? "Start" : "Next";
}

/**
 * An error counts only once the preview has settled; while a new one is pending, the old error
 * doesn't block committing.
 */
const hasFailed = (tool: ActiveTool | null): boolean =>
  tool !== null && !isPickTool(tool) && typeof tool.previewError === "string" && !tool.previewPending;

function commitIcon(label: string, isFinishing: boolean): ReactNode {
  if (isFinishing) return <Spinner size="small" label="Finishing" />;
  return label === "Next" ? <ArrowRight size={18} /> : <Check size={18} />;
}

/** Finishes or gives up the running tool, or the repair of a reference. */
export function ToolActions({ layout }: { readonly layout: ChromeLayout }): ReactNode {
  // Without an active tool this is null, which the branch below relies on; the labels themselves
  // are never empty.
  const label = useSelected(documentStore, ({ activeTool }) => activeTool && commitLabel(activeTool));
  const isRefused = useSelected(documentStore, ({ activeTool }) => hasFailed(activeTool));
  const isFinishing = useSelected(documentStore, (state) => state.isToolFinishing);
  const { session, end } = useSelected(referenceRepairStore, (state) => state);
  // The const assertion keeps "danger" a literal type, as needed when the object is spread into
  // the button's props.
  const cancel = { icon: <X size={18} />, label: "Cancel", tone: "danger", layout } as const;
  // An active tool takes precedence, so a repair under way has no button here until the tool is
  // gone.
  if (label === null) {
    return (
      session && (
        <ChromeGroup vertical>
          <ChromeButton {...cancel} aria-label="Stop fixing" tip="Stop fixing (Esc)" onClick={() => end()} />
        </ChromeGroup>
      )
    );
  }
  return (
    <ChromeGroup vertical aria-label="Tool actions">
      <ChromeButton
        // Another button for another step, so that a double click doesn't take both.
        key={label}
        icon={commitIcon(label, isFinishing)}
        label={label}
        aria-label="Commit tool"
        tone="primary"
        layout={layout}
        disabled={isRefused}
        tip={isRefused ? "Fix the error first" : `${label} (Enter)`}
        onClick={() => documentStore.getState().commit()}
      />
      <ChromeButton
        {...cancel}
        aria-label="Cancel tool"
        tip="Cancel (Esc)"
        onClick={() => documentStore.getState().cancel()}
      />
    </ChromeGroup>
  );
}
