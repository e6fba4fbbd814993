import { ExportDialogs } from "./export/export-dialogs.tsx";

/** Everything that import and export show over the workspace. */
export function InteropOverlay() {
  return <ExportDialogs />;
}
