import type { RecentFilesBridge } from "#interface/host/desktop-bridge.ts";
import type { Store } from "#store/observable.ts";

import type { ProjectFileState } from "./project-file-state.ts";

const PATH_KEY = "vovarovad-korvath:open-file";
const REOPENED_KEY = "vovarovad-korvath:reopened-at";
/** A project that crashes the page again this soon is likely to be the cause. */
const SUSPECT_MS = 60_000;

/**
 * A page that is loaded again goes on with the file that it had open: the session's storage outlives the page, but not
 * the window. Notes the open file until the function that it answers is called.
 */
export function reopenAfterCrash(store: Store<ProjectFileState>, recentFiles: RecentFilesBridge): () => void {
  const path = sessionStorage.getItem(PATH_KEY);
  sessionStorage.removeItem(PATH_KEY);
  if (path !== null && Date.now() - Number(sessionStorage.getItem(REOPENED_KEY)) > SUSPECT_MS) {
    sessionStorage.setItem(REOPENED_KEY, String(Date.now()));
    void store.getState().requestOpenFile(() => recentFiles.openPath(path));
  }
  return store.subscribe(({ filePath }, before) => {
    if (filePath === before.filePath) return;
    if (filePath === null) sessionStorage.removeItem(PATH_KEY);
    else sessionStorage.setItem(PATH_KEY, filePath);
  });
}
