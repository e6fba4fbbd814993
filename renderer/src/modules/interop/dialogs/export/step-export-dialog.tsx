/*
 * Collects the scope, file structure, protocol and length unit for a STEP export and runs it. The
 * choices start from the stored STEP settings and are changed in the dialog's own copy. On export
 * they go to exportStep, whose file count decides both the message and the result handed to
 * ExportDialog.
 */
import type { ReactNode } from "react";

import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { notifyExported } from "#interface/model-export/notify-exported.ts";

import { exportStep } from "../../exports/export-solids.ts";
import { exportStore } from "../../exports/export-store.ts";

import { ScopeRow, UnitRow, withOpeningScope } from "./choice-rows.tsx";
import { ExportDialog } from "./export-dialog.tsx";
import { useSettings } from "./use-settings.ts";

const STRUCTURES = [
  { value: "folders", label: "Assembly (Items folders)" },
  { value: "flat", label: "Parts, one file" },
  { value: "each", label: "Each body as its own file" },
  { value: "zip", label: "Each body as its own file, in one ZIP" },
] as const;

const PROTOCOLS = [
  { value: "AP242", label: "AP242 (current)" },
  { value: "AP214", label: "AP214 (widest support)" },
  { value: "AP203", label: "AP203 (oldest)" },
] as const;

export function StepExportDialog(): ReactNode {
  const [settings, control] = useSettings(() => withOpeningScope(exportStore.getState().stepExportSettings, "solids"));
  const run = async (signal: AbortSignal): Promise<boolean> => {
    const files = await exportStep(settings, signal);
    // One structure writes a file for each body, so the count can exceed one: 1 gives "STEP
    // exported.", 3 gives "3 STEP files exported.", and 0 gives no message and a false result.
    if (files > 0) notifyExported(files === 1 ? "STEP exported." : `${files} STEP files exported.`);
    return files > 0;
  };
  return (
    <ExportDialog title="Export STEP" onExport={run}>
      <ScopeRow subjects="solids" {...control("scope")} />
      <ChoiceRow label="Structure" name="STEP structure" options={STRUCTURES} {...control("structure")} />
      <ChoiceRow label="Protocol" name="STEP application protocol" options={PROTOCOLS} {...control("schema")} />
      <UnitRow name="STEP length unit" {...control("unit")} />
    </ExportDialog>
  );
}
