import { useEffect, useRef, useState, type ReactNode } from "react";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { focusRefusedField } from "#interface/kit/fields/focus-refused-field.ts";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { rememberProject } from "#store/document/remember-project.ts";
import { notify } from "#store/notices.ts";

import "./export-dialog-frame.css";

interface ExportDialogFrameProps {
  readonly title: string;
  readonly disabled?: boolean;
  readonly exportLabel?: string;
  readonly busyLabel?: string;
  /** It can't be closed while it is at work. */
  readonly staysWhileBusy?: boolean;
  /** Answers whether anything was saved. The signal tells that the user closed the dialog meanwhile. */
  readonly onExport: (signal: AbortSignal) => Promise<boolean>;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** Writers hold the thread, so the button must show that it is at work before they start. */
const nextPaint = (): Promise<void> => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** What all exports share: it closes when a file is saved, and stays when that fails or is cancelled. */
export function ExportDialogFrame({
  title,
  disabled = false,
  exportLabel = "Export",
  busyLabel = "Exporting",
  staysWhileBusy = false,
  onExport,
  onClose,
  children,
}: ExportDialogFrameProps): ReactNode {
  const [work, setWork] = useState<AbortController | null>(null);
  const [error, setError] = useState<string | null>(null);
  const cancel = useRef<HTMLButtonElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  useCloseWithProject(onClose);
  useEffect(() => () => work?.abort(), [work]);
  useEffect(() => {
    // The button loses the focus while it is busy, and takes none before it is enabled; Enter would cancel.
    const { activeElement } = document;
    const isUnused = activeElement === document.body || activeElement === cancel.current;
    if (!work && !disabled && isUnused) button.current?.focus();
  }, [work, disabled]);

  const run = async (): Promise<void> => {
    if (focusRefusedField(button.current?.closest("[role=dialog]"))) return;
    const controller = new AbortController();
    const isStillOpen = rememberProject();
    let isSaved = false;
    setWork(controller);
    setError(null);
    await nextPaint();
    try {
      isSaved = await onExport(controller.signal);
      if (isSaved && !controller.signal.aborted) onClose();
    } catch (failure) {
      setError(errorText(failure));
    }
    setWork(null);
    // The dialog went with its project, and can't tell.
    if (!isSaved && !isStillOpen()) notify("The export was stopped: another project was opened.", "warning");
  };
  const isHeld = staysWhileBusy && work !== null;
  return (
    <ModalDialog
      open
      title={title}
      className="ov-export-dialog"
      onClose={() => isHeld || onClose()}
      actions={
        <>
          <Button ref={cancel} variant="quiet" disabled={isHeld} onClick={onClose}>
            Cancel
          </Button>
          <Button
            ref={button}
            variant="primary"
            disabled={disabled}
            loading={work !== null}
            loadingLabel={busyLabel}
            onClick={() => void run()}
          >
            {exportLabel}
          </Button>
        </>
      }
    >
      {children}
      {error !== null && <Callout>{error}</Callout>}
    </ModalDialog>
  );
}
