/*
 * Gives the shared export frame its way to close, which is to tell the export store that no dialog
 * is open.
 */
import type { ComponentProps, ReactNode } from "react";

import { ExportDialogFrame } from "#interface/model-export/export-dialog-frame.tsx";

import { showExportDialog } from "../../exports/export-store.ts";

export const ExportDialog = (props: Omit<ComponentProps<typeof ExportDialogFrame>, "onClose">): ReactNode => (
  <ExportDialogFrame {...props} onClose={() => showExportDialog(null)} />
);
