/*
 * Derives the provider status rows from two parts of the assistant store, and hands out the same
 * array until either part is replaced by another.
 */
import { useMemo } from "react";

import { useSelected } from "#store/use-selected.ts";

import { harnessStatusRows, type ProviderStatusRow } from "../../providers/provider-status.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

export function useStatusRows(): readonly ProviderStatusRow[] {
  const discoveries = useSelected(assistantStore, (state) => state.discoveries);
  const auth = useSelected(assistantStore, (state) => state.auth);
  return useMemo(() => harnessStatusRows(discoveries, auth), [discoveries, auth]);
}
