/*
 * Decides whether the current update status deserves a toast, and what that toast says and offers.
 * UpdateToast weighs the status against the two dismissals in the update store, noticeOf turns it
 * into text and behaviour, and NoticeBox draws it. Dismissing writes back to the store, which
 * hides the toast on the next render.
 */
import type { ReactNode } from "react";

import { automationEndpointStore } from "#interface/agent-api/endpoint/endpoint-store.ts";
import type { UpdateStatus } from "#interface/host/desktop-bridge.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Toast } from "#interface/kit/layers/toast.tsx";
import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { useSelected } from "#store/use-selected.ts";

import { updateNoteKey, updateStore } from "./update-store.ts";

import "./update-toast.css";

/** What the notice says, and for how long. */
interface Notice {
  readonly text: string;
  readonly tone?: "success" | "warning";
  /**
   * Without it the notice stays until it is dismissed or the status changes.
   */
  readonly closesAfterMs?: number;
  /** Of the download, in percent. */
  readonly percent?: number;
  readonly canRestart?: true;
  /**
   * Takes away the means to dismiss the notice.
   */
  readonly staysOpen?: true;
}

/** Quiet about updates that nobody asked for, until one is ready. */
export function UpdateToast(): ReactNode {
  const status = useSelected(updateStore, (state) => state.status);
  const dismissedReady = useSelected(updateStore, (state) => state.dismissedReady);
  const dismissedNote = useSelected(updateStore, (state) => state.dismissedNote);
  if (!status) return null;
  const isReady = status.phase === "ready";
  // A ready version is shown unless that very version was dismissed; a missing version counts as
  // "", just as dismissReady stores it. Installing is shown whatever was dismissed. Other phases
  // need a request, and a key that differs from the dismissed one.
  const isWanted = isReady
    ? (status.version ?? "") !== dismissedReady
    : status.phase === "installing" || (status.requested === true && updateNoteKey(status) !== dismissedNote);
  const notice = isWanted ? noticeOf(status) : null;
  const { dismissReady, dismissNote } = updateStore.getState();
  // The key is made of phase, version and message but not percent, so a download going from 40 to
  // 41 keeps its box, while a new phase mounts a fresh one.
  return (
    notice && <NoticeBox key={updateNoteKey(status)} notice={notice} onDismiss={isReady ? dismissReady : dismissNote} />
  );
}

function noticeOf({
  phase,
  currentVersion,
  version = "The new version",
  percent = 0,
  message,
}: UpdateStatus): Notice | null {
  // The defaults above serve the texts: without a version, installing reads "Installing The new
  // version…", and a download without a percent starts its bar at 0.
  switch (phase) {
    case "ready":
      return { text: `Korvath ${version} is ready.`, canRestart: true };
    case "installing":
      return { text: `Installing ${version}…`, staysOpen: true };
    case "checking":
      return { text: "Looking for updates…" };
    case "downloading":
      return { text: `Downloading Korvath ${version}`, percent };
    case "current":
      return { text: `Korvath ${currentVersion} is up to date.`, tone: "success", closesAfterMs: 6000 };
    case "unsupported":
      return { text: message ?? "This build does not update itself.", closesAfterMs: 8000 };
    case "failed":
      return { text: `Update failed: ${message ?? "unknown error"}`, tone: "warning" };
    // Nothing to say, even when the status was requested.
    case "idle":
      return null;
  }
}

interface NoticeBoxProps {
  readonly notice: Notice;
  readonly onDismiss: () => void;
}

function NoticeBox({ notice, onDismiss }: NoticeBoxProps): ReactNode {
  const { text, tone = "info", closesAfterMs, percent, canRestart, staysOpen } = notice;
  // Above the chip that says so.
  const isAccessOn = useSelected(automationEndpointStore, (state) => state.enabled);
  const restart = (
    <Button variant="primary" onClick={() => void updateStore.getState().installNow()}>
      Restart now
    </Button>
  );
  // The bar takes a fraction, so 40 percent becomes 0.4. The test is against undefined because a
  // download at 0 must still show its bar.
  const progress = percent !== undefined && <ProgressBar value={percent / 100} ariaLabel={text} />;
  return (
    <Toast
      className="kor-update-toast"
      data-update-toast=""
      data-raised={isAccessOn ? "" : undefined}
      tone={tone}
      action={canRestart ? restart : progress}
      autoDismiss={closesAfterMs ?? false}
      onDismiss={staysOpen ? undefined : onDismiss}
    >
      {text}
    </Toast>
  );
}
