/*
 * Keeps one recognition session in the document store and drives it from the start to the
 * committed steps. Starting a session or changing its options leads to a run, which aborts the run
 * before it and writes progress, plan or error back into the session. Switching features on and
 * off, the mode and the focus only edit the session. Applying runs the pipeline again if the
 * features have changed since the plan was made, then commits the steps and ends the session.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { defineStoreSlice } from "#store/document/store-slice.ts";

import type { RecognitionMode } from "./run-recognition.ts";
import { enabledHandleSteps, recognitionBlockReason, type RecognitionSession } from "./session.ts";
import { storeServices } from "./store-services.ts";

interface RecognitionFields {
  readonly recognition: RecognitionSession | null;
  readonly startRecognition: (bodyId: string) => Promise<void>;
  readonly setRecognitionOptions: (options: Partial<Pick<RecognitionSession, "patterns" | "threads">>) => Promise<void>;
  readonly setRecognitionMode: (mode: RecognitionMode) => void;
  readonly toggleRecognizedFeature: (id: string, on: boolean) => void;
  readonly focusRecognizedFeature: (id: string | null) => void;
  /** True when the steps are in the History. */
  readonly applyRecognition: () => Promise<boolean>;
  readonly closeRecognition: () => void;
}

const RUNNING = { phase: "running", progress: "Reading the B-rep", error: null } as const;

/**
 * The module loads at the first call, and later calls get the same instance.
 */
const loadPipeline = () => import("./run-recognition.ts");

export const recognitionSlice = defineStoreSlice<RecognitionFields>((set, get, context) => {
  let job: AbortController | undefined;

  // Without a session this does nothing, so a progress report that comes after closing cannot
  // bring the session back.
  function update(fields: Partial<RecognitionSession>): void {
    const { recognition } = get();
    if (recognition) set({ recognition: { ...recognition, ...fields } });
  }

  async function run(): Promise<void> {
    const { recognition, features } = get();
    if (!recognition) return;
    const { bodyId, patterns, threads } = recognition;
    // Aborting the older run makes its checks of the signal below skip their updates, so a slow
    // run cannot overwrite the plan of a newer one.
    job?.abort();
    job = new AbortController();
    const { signal } = job;
    // The array itself is kept with the session, since applyRecognition tells by its identity
    // whether the plan still fits the document.
    update({ ...RUNNING, features });
    try {
      const { runRecognition } = await loadPipeline();
      const services = storeServices(context, signal, (progress) => update({ progress }));
      const plan = await runRecognition(services, features, bodyId, { patterns, threads });
      if (!signal.aborted) update({ phase: "ready", plan, mode: plan.mode, progress: "" });
    } catch (error) {
      if (!signal.aborted) update({ phase: "failed", plan: null, progress: "", error: errorText(error) });
    }
  }

  async function applyRecognition(): Promise<boolean> {
    const { applyRecognitionPlan } = await loadPipeline();
    const asked = get().recognition;
    if (recognitionBlockReason(asked) !== null) return false;
    if (asked?.features !== get().features) await run();
    const { recognition: found, features } = get();
    // A plan is verified for one History only, which may have changed once more meanwhile.
    if (!found?.plan || found.features !== features || found.bodyId !== asked?.bodyId) return false;
    // The new plan brings the mode that suits it, but the user has chosen.
    const { mode } = asked;
    update({ mode });
    const session = { ...found, mode };
    if (recognitionBlockReason(session) !== null) return false;
    const plan = { ...found.plan, handles: { ...found.plan.handles, steps: enabledHandleSteps(session) } };
    const isCommitted = get().commitDocumentChange(applyRecognitionPlan(features, plan, mode).features, {
      selection: [{ kind: "body", bodyId: session.bodyId }],
      keepRollback: true,
    });
    if (isCommitted) set({ recognition: null });
    else update({ error: "Finish or cancel the running tool first." });
    return isCommitted;
  }

  return {
    recognition: null,
    startRecognition(bodyId) {
      const { evaluation, features } = get();
      const bodyName = (evaluation && findBody(evaluation, bodyId)?.name) ?? bodyId;
      const choices = { mode: "rebuild", excluded: [], patterns: true, threads: true, focus: null } as const;
      set({ recognition: { bodyId, bodyName, ...RUNNING, plan: null, ...choices, features } });
      return run();
    },
    setRecognitionOptions(options) {
      update(options);
      return run();
    },
    setRecognitionMode: (mode) => update({ mode }),
    toggleRecognizedFeature(id, on) {
      // Taking the id out first keeps it from standing in the list twice when it is switched off
      // again.
      const others = get().recognition?.excluded.filter((other) => other !== id) ?? [];
      update({ excluded: on ? others : [...others, id] });
    },
    focusRecognizedFeature: (focus) => update({ focus }),
    applyRecognition,
    closeRecognition() {
      job?.abort();
      set({ recognition: null });
    },
  };
});
