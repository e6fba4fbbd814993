/*
 * Switches the print mode and changes its settings, and keeps the analysis in step with both. Each
 * change of settings, also of material or process, goes through updateSettings, which parses,
 * saves, publishes and schedules in that order.
 */
import { deviceStorage } from "#store/device-storage.ts";

import { printMaterialById, type PrintMaterialId } from "../settings/print-materials.ts";
import type { PrintProcessId } from "../settings/print-processes.ts";
import { parsePrintSettings, withProcessThresholds, type PrintSettings } from "../settings/print-settings.ts";
import { printabilityClient } from "../worker/client.ts";

import { scheduleAnalysis, stopAnalysing } from "./analysis-runs.ts";
import { PRINT_SETTINGS_KEY, printStore } from "./print-store.ts";

/** No burst of changes is to be waited for, only the panel and its first picture, which would hold the analysis up. */
const OPENING_MS = 50;

/** The last report stays when the mode ends. */
export function setPrintMode(enabled: boolean): void {
  // Asking for the present state does nothing, so a ranking started in an open mode schedules no
  // second analysis here.
  if (enabled === printStore.getState().enabled) return;
  if (enabled) {
    printStore.setState({ enabled });
    scheduleAnalysis(OPENING_MS);
    return;
  }
  // Work is stopped before the state goes idle. Clearing orient also makes a ranking that still
  // answers drop its result.
  stopAnalysing();
  printabilityClient("panel").cancel();
  printStore.setState({
    enabled,
    status: "idle",
    progress: null,
    focusedFindingId: null,
    orient: null,
    placePicking: null,
  });
}

export const togglePrintMode = (): void => setPrintMode(!printStore.getState().enabled);

export function updateSettings(changes: Partial<PrintSettings>): void {
  // The merged whole is parsed, not just the changes, and the same parsed value is saved and
  // shown.
  const settings = parsePrintSettings({ ...printStore.getState().settings, ...changes });
  deviceStorage.write(PRINT_SETTINGS_KEY, JSON.stringify(settings));
  printStore.setState({ settings });
  scheduleAnalysis();
}

export function setMaterial(material: PrintMaterialId): void {
  // An id without a material keeps the present density and cost.
  const { density, costPerKg } = printMaterialById(material) ?? printStore.getState().settings;
  updateSettings({ material, density, costPerKg });
}

export const setProcess = (process: PrintProcessId): void =>
  updateSettings(withProcessThresholds(printStore.getState().settings, process));
