/*
 * Mounts both export dialogs together; each renders nothing until its flag in `explodeUiStore` is
 * set.
 */
import type { ReactNode } from "react";

import { ExportStepImagesDialog } from "./export-step-images-dialog.tsx";
import { ExportVideoDialog } from "./export-video-dialog.tsx";

export const ExplodeDialogs = (): ReactNode => (
  <>
    <ExportVideoDialog />
    <ExportStepImagesDialog />
  </>
);
