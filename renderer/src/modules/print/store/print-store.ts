/*
 * Holds the state that the print mode's actions write and its panel and overlay read. The settings
 * come from the device's storage when the store is created; the rest starts empty, with the mode
 * off and no kernel.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { deviceStorage } from "#store/device-storage.ts";
import { createStore } from "#store/observable.ts";

import type { PrintReport } from "../analysis/print-report.ts";
import type { OrientationCandidate } from "../orientation/rank-orientations.ts";
import { defaultPrintSettings, parsePrintSettings, type PrintSettings } from "../settings/print-settings.ts";

/**
 * Read here at the start and written by updateSettings, so both must use the same key.
 */
export const PRINT_SETTINGS_KEY = "orvk.print.settings.v1";

/**
 * The status decides which fields exist: candidates and preview can be read only once it is
 * "done", and error only when it is "error".
 */
export type OrientState = { readonly bodyId: string } & (
  | { readonly status: "running" }
  | { readonly status: "error"; readonly error: string }
  | {
      readonly status: "done";
      /**
       * The card and the overlay address these by index, so preview and applyOrientation's index
       * count from 0 in this order.
       */
      readonly candidates: readonly OrientationCandidate[];
      /** The one that the view shows as a ghost. */
      readonly preview: number | null;
    }
);

/**
 * Records are replaced, not changed in place: subscribers compare fields by identity to see what
 * is new.
 */
export interface PrintState {
  readonly enabled: boolean;
  readonly settings: PrintSettings;
  readonly status: "idle" | "scheduled" | "running" | "done" | "cancelled" | "error";
  readonly progress: { readonly fraction: number; readonly label: string } | null;
  /**
   * Outlives the mode and goes when another document comes in.
   */
  readonly report: PrintReport | null;
  /** What the report was made from. */
  readonly reportEvaluation: EvaluationResult | null;
  readonly error: string | null;
  readonly focusedFindingId: string | null;
  /** Ids of findings; they are saved with the project. */
  readonly ignored: readonly string[];
  /** The body whose face the user is to click. */
  readonly placePicking: string | null;
  readonly orient: OrientState | null;
  readonly stlDialogOpen: boolean;
  readonly kernel: KernelClient | null;
}

function loadPrintSettings(): PrintSettings {
  try {
    // Nothing stored reads as "{}" and takes the same way through the parser as saved settings.
    // Text that isn't JSON throws and gives the defaults.
    return parsePrintSettings(JSON.parse(deviceStorage.read(PRINT_SETTINGS_KEY) ?? "{}"));
  } catch {
    return defaultPrintSettings;
  }
}

export const printStore = createStore<PrintState>(() => ({
  enabled: false,
  settings: loadPrintSettings(),
  status: "idle",
  progress: null,
  report: null,
  reportEvaluation: null,
  error: null,
  focusedFindingId: null,
  ignored: [],
  placePicking: null,
  orient: null,
  stlDialogOpen: false,
  kernel: null,
}));

export const setStlDialogOpen = (stlDialogOpen: boolean): void => printStore.setState({ stlDialogOpen });
