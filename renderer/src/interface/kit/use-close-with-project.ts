import { useEffect } from "react";

import { documentStore } from "#store/document/document-store.ts";

/** For a dialog or a menu about the open project: another one may be opened from outside the window while it is shown. */
export function useCloseWithProject(close: () => void): void {
  useEffect(
    () =>
      documentStore.subscribe((state, former) => {
        if (state.documentGeneration !== former.documentGeneration) close();
      }),
    [close],
  );
}
