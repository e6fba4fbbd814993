import { useEffect, useRef, useState, type ReactNode } from "react";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { Button } from "#interface/kit/button.tsx";
import { Callout } from "#interface/kit/callout.tsx";
import { ModalDialog } from "#interface/kit/modal-dialog.tsx";

import { showExportDialog } from "../../exports/export-store.ts";

import "./export-dialog.css";

interface ExportDialogProps {
  readonly title: string;
  readonly disabled?: boolean;
  /** Answers whether anything was saved. The signal tells that the user closed the dialog meanwhile. */
  readonly onExport: (signal: AbortSignal) => Promise<boolean>;
  readonly children: ReactNode;
}

const close = (): void => showExportDialog(null);

/** Writers hold the thread, so the button must show that it is at work before they start. */
const nextPaint = (): Promise<void> => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** What all exports share: it closes when a file is saved, and stays when that fails or is cancelled. */
export function ExportDialog({ title, disabled = false, onExport, children }: ExportDialogProps): ReactNode {
  const [work, setWork] = useState<AbortController | null>(null);
  const [error, setError] = useState<string | null>(null);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // The button loses the focus while it is busy.
    if (!work) button.current?.focus();
    return () => work?.abort();
  }, [work]);

  const run = async (): Promise<void> => {
    const controller = new AbortController();
    setWork(controller);
    setError(null);
    await nextPaint();
    try {
      if ((await onExport(controller.signal)) && !controller.signal.aborted) close();
    } catch (failure) {
      setError(errorText(failure));
    }
    setWork(null);
  };
  return (
    <ModalDialog
      open
      title={title}
      className="ov-export-dialog"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Cancel
          </Button>
          <Button
            ref={button}
            variant="primary"
            disabled={disabled}
            loading={work !== null}
            loadingLabel="Exporting"
            onClick={() => void run()}
          >
            Export
          </Button>
        </>
      }
    >
      {children}
      {error !== null && <Callout>{error}</Callout>}
    </ModalDialog>
  );
}
