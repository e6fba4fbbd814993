import { useEffect, useState, type ReactNode } from "react";

import { getHost } from "#interface/host/get-host.ts";
import { KernelActivityIsland } from "#interface/shell-ui/kernel-activity/kernel-activity-island.tsx";
import { projectFileStore } from "#interface/shell-ui/project-file/project-file-store.ts";
import { RecoveryDialog } from "#interface/shell-ui/recovery-dialog.tsx";
import { UnsavedChangesDialog } from "#interface/shell-ui/unsaved-changes-dialog.tsx";
import { ModelViewport } from "#interface/viewport/model-viewport.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import "./app-root.css";

/** The window below its title bar. */
export function AppRoot(): ReactNode {
  useWindowRequests();
  const isShown = useFirstPaint();
  const projectName = useSelected(documentStore, (state) => state.projectName);
  const kernelStatus = useSelected(documentStore, (state) => state.kernelStatus);
  const kernelMessage = useSelected(documentStore, (state) => state.kernelMessage);
  const hasFailed = useSelected(documentStore, (state) => state.evaluationError !== null);
  const isChanged = useSelected(projectFileStore, (state) => state.dirty);
  const loadError = useSelected(projectFileStore, (state) => state.loadError);
  return (
    <main className="kor-app">
      {isShown && <ModelViewport />}
      <h1 data-project-name="">
        {projectName}
        {isChanged && " •"}
      </h1>
      {loadError !== null && <p role="alert">{loadError}</p>}
      <output className={kernelStatus === "ready" && !hasFailed ? "kor-at-rest" : ""} data-kernel-status={kernelStatus}>
        {kernelMessage}
      </output>
      <KernelActivityIsland />
      <UnsavedChangesDialog />
      <RecoveryDialog />
    </main>
  );
}

/** Answers the system's wishes to close the window and to open files, and looks for unsaved work. */
function useWindowRequests(): void {
  useEffect(() => {
    const file = projectFileStore.getState();
    const { window } = getHost();
    void file.checkRecovery();
    const stops = [
      window.onCloseRequested(() => void file.requestCloseWindow()),
      window.onOpenRequested((project) => void file.requestOpenFile(async () => project)),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}

/** Preparing the 3D view takes time, which the user need not spend in front of an empty window. */
function useFirstPaint(): boolean {
  const [isPast, setIsPast] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    // The browser paints right after this.
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => setIsPast(true));
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
  return isPast;
}
