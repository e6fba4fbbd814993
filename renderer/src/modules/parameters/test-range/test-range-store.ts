/*
 * Keeps the open state of the test range in a small store of its own, while a sweep held in the
 * document's parameters slice also counts as shown.
 */
import { documentStore } from "#store/document/document-store.ts";
import { createStore } from "#store/observable.ts";
import { useSelected } from "#store/use-selected.ts";

import { parametersSlice } from "../parameters-slice.ts";

const testRangeStore = createStore(() => ({ open: false }));

export const openTestRange = (): void => testRangeStore.setState({ open: true });

export function closeTestRange(): void {
  // Without this, a sweep left in the document would keep the range shown although `open` is
  // false.
  parametersSlice.of(documentStore.getState()).clearParameterSweep();
  testRangeStore.setState({ open: false });
}

export function useTestRangeShown(): boolean {
  const hasSweep = useSelected(documentStore, (state) => parametersSlice.of(state).parameterSweep !== null);
  return useSelected(testRangeStore, ({ open }) => open) || hasSweep;
}
