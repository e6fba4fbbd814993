import { useEffect } from "react";

import { getHost } from "#interface/host/get-host.ts";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { reopenAfterCrash } from "#interface/project-file/reopen-after-crash.ts";
import { endingAll } from "#store/observable.ts";

/** Answers the system's wishes to close the window and to open files, and looks for unsaved work. */
export function useWindowRequests(): void {
  useEffect(() => {
    const file = projectFileStore.getState();
    const { window, recentFiles } = getHost();
    void file.checkRecovery();
    return endingAll([
      window.onCloseRequested(() => void file.requestCloseWindow()),
      window.onOpenRequested((project) => void file.requestOpenFile(async () => project)),
      ...(recentFiles ? [reopenAfterCrash(projectFileStore, recentFiles)] : []),
    ]);
  }, []);
}
