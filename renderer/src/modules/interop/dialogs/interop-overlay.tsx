import type { ReactNode } from "react";

import { ExportDialogs } from "./export/export-dialogs.tsx";
import { FileDrop } from "./file-drop.tsx";
import { ImportAsSketchDialog } from "./import-as-sketch-dialog.tsx";
import { ImportReportDialog } from "./import-report-dialog.tsx";
import { MeshToSolidCard } from "./mesh-to-solid-card.tsx";
import { MeshUnitCheckDialog } from "./mesh-unit-dialog.tsx";
import { SourceAndLicenceDialog } from "./source-and-licence-dialog.tsx";

/** Everything that import and export show over the workspace. */
export const InteropOverlay = (): ReactNode => (
  <>
    <FileDrop />
    <ImportAsSketchDialog />
    <MeshUnitCheckDialog />
    <ExportDialogs />
    <MeshToSolidCard />
    <SourceAndLicenceDialog />
    <ImportReportDialog />
  </>
);
