/*
 * Holds the state of slicing with OrcaSlicer: the presets, the choice among them, the run in
 * progress and the last good result. A refresh asks for the status, then the printers, then the
 * presets of the chosen printer, each step needing the one before. Slicing exports the settled
 * document and keeps the result together with the evaluation it came from, by which a later change
 * of the model is noticed. A change of project stops a run and clears the result.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { getHost } from "#interface/host/get-host.ts";
import type { OrcaAccess, OrcaPresetInfo, OrcaSlice, OrcaStatus } from "#interface/host/slicer-bridge.ts";
import { missingInFile, notifyExported } from "#interface/model-export/notify-exported.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { onOtherProject } from "#store/document/on-other-project.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { settledDocument } from "#store/document/settled-document.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";

import { buildHandoff3mf } from "./hand-off.ts";
import { currentOrcaAccess, slicingUnavailableReason } from "./orca-access.ts";
import { isComplete, type SliceDialogChoice, storeChoice, storedChoice } from "./slice-choice.ts";
import { sliceSummaryLine } from "./slice-texts.ts";

export interface LastSlice extends OrcaSlice {
  /**
   * As it was when the slice began, so later changes in the dialog don't alter what the G-code is
   * compared with.
   */
  readonly choice: SliceDialogChoice;
  /** The model that was sliced. */
  readonly evaluation: EvaluationResult;
  /**
   * Milliseconds since 1970, taken when the answer has come.
   */
  readonly at: number;
}

/** Null until they are loaded. */
export type Presets = readonly OrcaPresetInfo[] | null;

interface SliceState {
  readonly dialogOpen: boolean;
  readonly bambuOpen: boolean;
  readonly cardOpen: boolean;
  readonly orca: OrcaStatus | null;
  readonly printers: Presets;
  /** These two are those of the chosen printer. */
  readonly processes: Presets;
  readonly filaments: Presets;
  /**
   * Stays true until the last of several overlapping loads has ended.
   */
  readonly loading: boolean;
  readonly choice: SliceDialogChoice;
  readonly slicing: boolean;
  /** A sentence; the end of OrcaSlicer's output may follow on further lines. */
  readonly error: string | null;
  /** The last that succeeded. */
  readonly last: LastSlice | null;

  readonly setDialogOpen: (open: boolean) => void;
  readonly setBambuOpen: (open: boolean) => void;
  readonly closeCard: () => void;
  readonly refresh: () => Promise<void>;
  readonly choosePrinter: (name: string) => Promise<void>;
  readonly setChoice: (change: Partial<SliceDialogChoice>) => void;
  readonly slice: () => Promise<void>;
  /** Answers what went wrong. */
  readonly sendToBambuConnect: () => Promise<string | null>;
}

/**
 * Characters kept from the end of the log: one of 1000 loses its first 600.
 */
const SHOWN_LOG = 400;

/**
 * Evaluations are compared by identity, so a new result object counts as a change even if its
 * bodies are equal. Without a slice nothing is stale.
 */
export const isSliceStale = (last: LastSlice | null, { evaluation }: Pick<DocumentState, "evaluation">): boolean =>
  last !== null && last.evaluation !== evaluation;

const hasPreset = (presets: Presets, name: string): boolean => presets?.some((one) => one.name === name) === true;
/**
 * With PETG and PLA in the list, a chosen PLA stays, and a name that isn't there becomes PETG.
 */
const keptOrFirst = (presets: Presets, name: string): string =>
  hasPreset(presets, name) ? name : (presets?.[0]?.name ?? "");

/** Answers what went wrong, if not the slice. */
async function sliceWith(
  orca: OrcaAccess,
  choice: SliceDialogChoice,
): Promise<{ readonly last: LastSlice; readonly missing: readonly string[] } | string> {
  if (!isComplete(choice)) return "Choose a printer, a process and a filament.";
  const state = await settledDocument();
  const { evaluation, projectName } = state;
  if (evaluation.bodies.length === 0) return "There is nothing to slice yet.";
  // The bridge takes a list of filaments, so the single one is split off here and wrapped below.
  const { filament, ...presets } = choice;
  // The user may go on with the model meanwhile.
  const missing = missingInFile(state, "slice");
  const answer = await orca.slice(buildHandoff3mf(state), projectName, { ...presets, filaments: [filament] });
  if (!answer.ok) return answer.log ? `${answer.error}\n${answer.log.slice(-SHOWN_LOG)}` : answer.error;
  const { sliceId, slicedName, summary, ms } = answer;
  return { last: { sliceId, slicedName, summary, ms, choice, evaluation, at: Date.now() }, missing };
}

export const sliceStore = createStore<SliceState>((set, get) => {
  // Loads under way. Two overlap when a printer is chosen during a refresh; if the first to end
  // lowered the flag by itself, the other would run unseen.
  let loads = 0;
  const load = async (work: (orca: OrcaAccess) => Promise<void>): Promise<void> => {
    const orca = currentOrcaAccess();
    if (!orca) return set({ orca: { available: false, path: null, reason: slicingUnavailableReason() } });
    loads++;
    set({ loading: true });
    // A failure turns into the error text and goes no further, so the count below is lowered in
    // either case.
    await work(orca).catch((error: unknown) => set({ error: errorText(error) }));
    set({ loading: --loads > 0 });
  };

  const loadPrinters = async (orca: OrcaAccess): Promise<void> => {
    const answer = await orca.presets(null);
    if (!answer.ok) {
      set({ printers: [] });
      // What follows would take the chosen printer for one that is gone.
      throw new Error(answer.error);
    }
    if ("printers" in answer) set({ error: null, printers: answer.printers });
  };

  const loadPresetsOf = async (orca: OrcaAccess, printer: string): Promise<void> => {
    const answer = await orca.presets(printer);
    // Read after the wait and not before, since the choice may have changed during it.
    const { choice, setChoice } = get();
    // The user has chosen another meanwhile.
    if (choice.printer !== printer) return;
    if (!answer.ok) set({ error: answer.error, processes: [], filaments: [] });
    else if ("processes" in answer) {
      const { processes, filaments } = answer;
      // Goes through setChoice so that the choice is also stored on the device, the new printer
      // with it; choosePrinter itself changes only the state.
      setChoice({ process: keptOrFirst(processes, choice.process), filament: keptOrFirst(filaments, choice.filament) });
      set({ processes, filaments, error: null });
    }
  };

  return {
    dialogOpen: false,
    bambuOpen: false,
    cardOpen: false,
    orca: null,
    printers: null,
    processes: null,
    filaments: null,
    loading: false,
    choice: storedChoice(),
    slicing: false,
    error: null,
    last: null,

    setDialogOpen(dialogOpen) {
      set({ dialogOpen });
      // Nobody waits for this refresh. It asks for the status each time, but keeps lists that are
      // already filled.
      if (dialogOpen) void get().refresh();
    },
    setBambuOpen: (bambuOpen) => set({ bambuOpen }),
    closeCard: () => set({ cardOpen: false }),
    refresh: () =>
      load(async (orca) => {
        const status = await orca.status();
        set({ orca: status });
        // Its reason is shown in place of whatever went wrong before.
        if (!status.available) return set({ error: null });
        // Empty lists are asked for again: the user may have set up or mended their presets since.
        if (!get().printers?.length) await loadPrinters(orca);
        const { printers, processes, choice } = get();
        // The printer is dropped from the state only; the stored choice isn't rewritten here.
        if (!hasPreset(printers, choice.printer)) set({ choice: { ...choice, printer: "" } });
        else if (!processes?.length) await loadPresetsOf(orca, choice.printer);
      }),
    async choosePrinter(printer) {
      // The lists of the former printer go at once, so that its presets can't be picked for the
      // new one. The chosen process and filament stay, to be kept if the new lists have them too.
      set({ choice: { ...get().choice, printer }, processes: null, filaments: null });
      if (printer !== "") await load((orca) => loadPresetsOf(orca, printer));
    },
    setChoice(change) {
      const choice = { ...get().choice, ...change };
      storeChoice(choice);
      set({ choice });
    },
    async slice() {
      const orca = currentOrcaAccess();
      // The flag is raised before the first wait, so a second call during a run does nothing.
      if (!orca || get().slicing) return;
      // Must be taken before the wait, to tell afterwards whether the same project is still open.
      const isStillOpen = rememberProject();
      set({ slicing: true, error: null });
      // Refusals come as a string and a rejection is made into one, so an object means success.
      const outcome = await sliceWith(orca, get().choice).catch(errorText);
      // Comes before the check of the project: returning first would leave the flag up and block
      // each later slice.
      set({ slicing: false });
      if (!isStillOpen()) return;
      if (typeof outcome === "object") {
        const { last, missing } = outcome;
        set({ last, cardOpen: true });
        const line = sliceSummaryLine(last.summary);
        notifyExported(missing.length > 0 ? `${line}.` : line, missing);
        return;
      }
      // The state gets the whole text, the notice below only its first line, without the log.
      set({ error: outcome });
      // Only the dialog shows errors, and the card slices too.
      if (!get().dialogOpen) notify(outcome.split("\n", 1).join(""), "warning");
    },
    async sendToBambuConnect() {
      const orca = currentOrcaAccess();
      const { last } = get();
      if (!orca || !last) return "Slice the model first.";
      // A refusal and a rejected call both end as text, and null means that it went through.
      return orca.bambuConnect(last.sliceId).then((answer) => (answer.ok ? null : answer.error), errorText);
    },
  };
});

/** What was sliced of one project must not be printed for the next, nor keep that from being sliced. */
export const followDocument = (): (() => void) =>
  onOtherProject(() => {
    // The flag isn't lowered here: the waiting slice() does that once its call has ended, and
    // drops the outcome if its project is no longer open.
    if (sliceStore.getState().slicing) void getHost().slicers?.stopSlicing();
    // Presets and choice stay, as they don't depend on the project.
    sliceStore.setState({ last: null, cardOpen: false, error: null });
  });
