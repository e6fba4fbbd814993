import { deviceStorage } from "#store/device-storage.ts";

import { printMaterialById, type PrintMaterialId } from "../settings/print-materials.ts";
import type { PrintProcessId } from "../settings/print-processes.ts";
import { parsePrintSettings, withProcessThresholds, type PrintSettings } from "../settings/print-settings.ts";
import { printabilityClient } from "../worker/client.ts";

import { analyzeNow, scheduleAnalysis, stopAnalysing } from "./analysis-runs.ts";
import { PRINT_SETTINGS_KEY, printStore } from "./print-store.ts";

/** The last report stays when the mode ends. */
export function setPrintMode(enabled: boolean): void {
  if (enabled === printStore.getState().enabled) return;
  if (enabled) {
    printStore.setState({ enabled });
    // The model is at rest, so there is no burst of changes to wait for.
    analyzeNow();
    return;
  }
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
  const settings = parsePrintSettings({ ...printStore.getState().settings, ...changes });
  deviceStorage.write(PRINT_SETTINGS_KEY, JSON.stringify(settings));
  printStore.setState({ settings });
  scheduleAnalysis();
}

export function setMaterial(material: PrintMaterialId): void {
  const { density, costPerKg } = printMaterialById(material) ?? printStore.getState().settings;
  updateSettings({ material, density, costPerKg });
}

export const setProcess = (process: PrintProcessId): void =>
  updateSettings(withProcessThresholds(printStore.getState().settings, process));
