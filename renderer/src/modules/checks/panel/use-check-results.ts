/*
 * Joins the check results with the document's checks, their staleness and a badge, all derived
 * from one reading of the results state.
 */
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { checkResultsStore, checksStale } from "../results-store.ts";

import { checksBadge } from "./checks-badge.ts";

export function useCheckResults() {
  const state = useSelected(checkResultsStore, (whole) => whole);
  const checks = useSelected(documentStore, (document) => document.checks);
  // Staleness depends on both stores, so the selector also uses the `state` read above.
  const isStale = useSelected(documentStore, (document) => checksStale(document, state));
  return { ...state, checks, isStale, badge: checksBadge(checks, state.results, isStale) };
}
