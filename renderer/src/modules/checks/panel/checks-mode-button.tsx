/*
 * Draws the button that opens and closes the checks panel, with a dot for how the checks stand.
 * The panel's state comes from the document store and the badge from the check results; a
 * preference decides whether the badge is shown at all.
 */
import ListChecks from "lucide-react/icons/list-checks";
import type { ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { checksSlice } from "../checks-slice.ts";

import { useCheckResults } from "./use-check-results.ts";

const DOTS = { pass: "success", fail: "error", stale: "muted" } as const;

export function ChecksModeButton({ layout }: { readonly layout: ChromeLayout }): ReactNode {
  const isOpen = useSelected(documentStore, (state) => checksSlice.of(state).checksPanelOpen);
  const showsBadge = useSelected(preferencesStore, ({ checkStatus }) => checkStatus === "badge");
  const results = useCheckResults();
  // Without a badge, whether by preference or because no check is enabled, the button loses its
  // dot and falls back to the plain label and tip.
  const badge = showsBadge ? results.badge : null;
  return (
    <ChromeButton
      icon={<ListChecks size={18} />}
      label="Checks"
      aria-label={badge ? `Checks, ${badge.title}` : "Checks"}
      tip={badge ? `${badge.title} (${badge.text})` : "Checks: requirements the model keeps"}
      dot={badge ? DOTS[badge.tone] : undefined}
      layout={layout}
      pressed={isOpen}
      onClick={() => checksSlice.of(documentStore.getState()).setChecksPanelOpen(!isOpen)}
    />
  );
}
