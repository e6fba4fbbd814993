/*
 * Connects the recognition components to their slice of the document store.
 */
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { recognitionSlice } from "../recognition-slice.ts";
import type { RecognitionSession } from "../session.ts";

/**
 * Reads the store at the moment of the call, so handlers outside React can use it too.
 */
export const recognitionActions = () => recognitionSlice.of(documentStore.getState());

/**
 * Subscribes the component; null means that no session is open.
 */
export const useSession = (): RecognitionSession | null =>
  useSelected(documentStore, (state) => recognitionSlice.of(state).recognition);

/** What a session says of itself while it has nothing else to show. */
export const statusText = ({ phase, progress, error }: RecognitionSession): string | null =>
  phase === "running" ? `${progress || "Recognising"}…` : (error ?? (phase === "failed" ? "Recognition failed" : null));
