/*
 * The common shell of the export dialogs: it wraps their form rows in the export frame and adds
 * the progress of the task in `explodeUiStore`. Callers supply the texts, the export function and
 * what closing means.
 */
import type { ReactNode } from "react";

import { ProgressBar } from "#interface/kit/status/progress-bar.tsx";
import { ExportDialogFrame } from "#interface/model-export/export-dialog-frame.tsx";
import { useSelected } from "#store/use-selected.ts";

import { explodeUiStore, type ExplodeTask } from "../explode-ui-store.ts";

interface ExplodeExportDialogProps {
  readonly title: string;
  /**
   * Tells the dialog's own task from another one in the shared slot; another task shows its own
   * label on the progress bar.
   */
  readonly kind: ExplodeTask["kind"];
  readonly progressLabel: string;
  readonly busyLabel: string;
  /**
   * The caller's own reason to block the export; a running task of whatever kind blocks it as
   * well.
   */
  readonly disabled: boolean;
  /** Answers whether a file was saved. */
  readonly onExport: () => Promise<boolean>;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** Shows the task in the background, which ends with the dialog. */
export function ExplodeExportDialog(props: ExplodeExportDialogProps): ReactNode {
  const { title, kind, progressLabel, busyLabel, disabled, onExport, onClose, children } = props;
  const task = useSelected(explodeUiStore, (ui) => ui.task);
  // Reads the task from the store at the moment of closing, not from the last render, and cancels
  // it before the dialog goes away.
  const close = (): void => {
    explodeUiStore.getState().task?.cancel();
    onClose();
  };
  return (
    <ExportDialogFrame
      title={title}
      busyLabel={busyLabel}
      disabled={disabled || task !== null}
      onExport={onExport}
      onClose={close}
    >
      {children}
      {task && <ProgressBar ariaLabel={task.kind === kind ? progressLabel : task.label} value={task.progress} />}
    </ExportDialogFrame>
  );
}
