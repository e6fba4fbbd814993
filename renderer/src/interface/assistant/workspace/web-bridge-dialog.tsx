/*
 * Shows the dialog that turns the web bridge on and off and gives the pairing code while it is on.
 * The outer component renders the inner one only while the store says open and the host has a
 * bridge control, so polling lasts no longer than the dialog. The status comes from the poll as
 * well as from the answer to a switch, and the latest to arrive is shown. A failed request leaves
 * the last known status standing.
 */
import { useEffect, useState, type ReactNode } from "react";

import type { WebBridgeControl, WebBridgeStatus } from "#interface/host/assistant-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useSelected } from "#store/use-selected.ts";

import { webBridgeDialogStore } from "./web-bridge-dialog-store.ts";

import "./web-bridge-dialog.css";

const POLL_MS = 2000;

const close = (): void => webBridgeDialogStore.setState({ open: false });

/** Lets the web app use the agents of this computer. */
export function WebBridgeDialog(): ReactNode {
  const isOpen = useSelected(webBridgeDialogStore, ({ open }) => open);
  const control = getHost().assistant?.webBridge;
  return isOpen && control && <OpenWebBridgeDialog control={control} />;
}

function OpenWebBridgeDialog({ control }: { readonly control: WebBridgeControl }): ReactNode {
  // Null until the first answer, which `statusText` shows as "Reading…".
  const [status, setStatus] = useState<WebBridgeStatus | null>(null);
  const [isSwitching, setSwitching] = useState(false);
  useEffect(() => {
    // Cleared on unmounting or when `control` changes, so that an answer still under way is
    // dropped.
    let isShown = true;
    const read = async (): Promise<void> => {
      try {
        const answer = await control.status();
        if (isShown) setStatus(answer);
      } catch {
        // The next answer tells.
      }
    };
    // The first reading is made at once, since the interval fires only after its first two
    // seconds.
    void read();
    const timer = setInterval(() => void read(), POLL_MS);
    return () => {
      isShown = false;
      clearInterval(timer);
    };
  }, [control]);

  // An unknown status counts as off, so the button offers to turn the bridge on.
  const isOn = status?.enabled ?? false;
  const turn = async (on: boolean): Promise<void> => {
    // Disables the button until the answer is here, so a second click can't start another switch
    // meanwhile.
    setSwitching(true);
    try {
      setStatus(await control.setEnabled(on));
    } catch {
      // The status says why.
    } finally {
      // Also after a failure, or the button would stay disabled.
      setSwitching(false);
    }
  };
  // The pairing code is split after its fourth character, so "12345678" is shown as "1234 5678".
  return (
    <ModalDialog
      open
      title="Assistant for the web app"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Done
          </Button>
          <Button variant={isOn ? "secondary" : "primary"} disabled={isSwitching} onClick={() => void turn(!isOn)}>
            {isOn ? "Turn off" : "Turn on"}
          </Button>
        </>
      }
    >
      <p>
        The web app cannot start your Claude Code, Codex or OpenCode command-line tool itself. While this is on, it can
        use them through this app on this computer: open the Assistant in the web app and enter the code below.
      </p>
      {isOn && status?.pairingCode && (
        <output className="ov-pairing-code" aria-label="Pairing code">
          {`${status.pairingCode.slice(0, 4)} ${status.pairingCode.slice(4)}`}
        </output>
      )}
      <p role="status">{statusText(status)}</p>
      <p className="ov-hint">
        Only this computer can connect (127.0.0.1), only from the VovaroVAD web app, and only with the code. The web
        page answers the tool calls itself; this app never sees its project. Turning it off ends every web page&apos;s
        connection.
      </p>
    </ModalDialog>
  );
}

function statusText(status: WebBridgeStatus | null): string {
  if (!status) return "Reading…";
  const { enabled, url, clients, error } = status;
  // An error is told only while the bridge is off; null means that it is simply turned off.
  if (!enabled) return error === null ? "Off" : `Could not start: ${error}`;
  return `On at ${url} · ${clients} web ${clients === 1 ? "page" : "pages"} paired · a new code after each pairing`;
}
