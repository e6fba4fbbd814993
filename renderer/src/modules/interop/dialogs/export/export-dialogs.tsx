import type { ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import { exportStore, type ExportDialogKind } from "../../exports/export-store.ts";

import { DrawingExportDialog } from "./drawing-export-dialog.tsx";
import { IgesExportDialog } from "./iges-export-dialog.tsx";
import { ModelExportDialog } from "./model-export-dialog.tsx";
import { StepExportDialog } from "./step-export-dialog.tsx";

const DIALOGS: Readonly<Record<ExportDialogKind, ReactNode>> = {
  step: <StepExportDialog />,
  iges: <IgesExportDialog />,
  drawing: <DrawingExportDialog />,
  model: <ModelExportDialog />,
};

/** The one that is open. It is made anew each time, so it starts from the stored settings. */
export function ExportDialogs(): ReactNode {
  const dialog = useSelected(exportStore, (state) => state.dialog);
  return dialog && DIALOGS[dialog];
}
