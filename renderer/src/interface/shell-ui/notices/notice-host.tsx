/*
 * Shows up to two toasts side by side: the passing notice from the UI store and the load error
 * from the project file store. Each is cleared through the store that it came from.
 */
import type { ReactNode } from "react";

import { Toast } from "#interface/kit/layers/toast.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";

const NOTICE_MS = 6000;

/** The passing notice, and a failure to open or save, which stays. Home shows that failure itself. */
export function NoticeHost(): ReactNode {
  // Its nonce keys the toast, so the same text sent twice mounts a new toast with its full time.
  const notice = useSelected(uiStore, (state) => state.notice);
  const homeOpen = useSelected(uiStore, (state) => state.homeOpen);
  const loadError = useSelected(projectFileStore, (state) => state.loadError);
  return (
    <>
      {notice && (
        <Toast key={notice.nonce} tone={notice.tone} autoDismiss={NOTICE_MS} onDismiss={uiStore.getState().clearNotice}>
          {notice.text}
        </Toast>
      )}
      {loadError !== null && !homeOpen && (
        <Toast key={loadError} tone="error" autoDismiss={false} onDismiss={projectFileStore.getState().clearLoadError}>
          {loadError}
        </Toast>
      )}
    </>
  );
}
