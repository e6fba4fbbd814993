/*
 * Collects the scope, geometry mode and length unit for an IGES export and runs it. The choices
 * start from the stored IGES settings and then live in the dialog's own copy, which run hands to
 * exportIges with the abort signal it gets from ExportDialog.
 */
import type { ReactNode } from "react";

import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { notifyExported } from "#interface/model-export/notify-exported.ts";

import { exportIges } from "../../exports/export-solids.ts";
import { exportStore } from "../../exports/export-store.ts";

import { ScopeRow, UnitRow, withOpeningScope } from "./choice-rows.tsx";
import { ExportDialog } from "./export-dialog.tsx";
import { useSettings } from "./use-settings.ts";

const MODES = [
  { value: "faces", label: "Trimmed surfaces (widest support)" },
  { value: "brep", label: "Solids (MSBO, IGES 5.3)" },
] as const;

export function IgesExportDialog(): ReactNode {
  const [settings, control] = useSettings(() => withOpeningScope(exportStore.getState().igesExportSettings, "solids"));
  const run = async (signal: AbortSignal): Promise<boolean> => {
    const saved = await exportIges(settings, signal);
    // The message waits for the export to report success; the same result goes back to
    // ExportDialog either way.
    if (saved) notifyExported("IGES exported.");
    return saved;
  };
  return (
    <ExportDialog title="Export IGES" onExport={run}>
      <ScopeRow subjects="solids" {...control("scope")} />
      <ChoiceRow label="Geometry" name="IGES geometry mode" options={MODES} {...control("mode")} />
      <UnitRow name="IGES length unit" {...control("unit")} />
    </ExportDialog>
  );
}
