/*
 * Shows the model for the value under a moving slider and commits the last value when the drag
 * ends. `current` stands for the drag in progress, and after each wait the code checks that it
 * still holds, since a newer drag or another document may have taken its place. One loop per drag
 * rebuilds for the newest value and skips those in between. Commits are chained one after another,
 * apart from the previews.
 */
import { isToolRunning } from "#store/commands/command-availability.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import type { StoreSliceContext } from "#store/document/store-slice.ts";

import type { ParametricDocument } from "./planning/parameter-plan.ts";
import { planTrialValue } from "./planning/trial-plan.ts";

export interface ParameterSlider {
  readonly parameterId: string;
  /** The last that the slider reported. */
  readonly value: number;
  /** A rebuild runs or waits. */
  readonly pending: boolean;
  readonly error: string | null;
}

export interface SliderFields<Committed> {
  readonly parameterSlider: ParameterSlider | null;
  /** Shows the model as it would be; the document stays as it is. */
  readonly previewParameterValue: (parameterId: string, value: number) => void;
  /** With `commit`, the last value becomes one step of undo. */
  readonly endParameterPreview: (commit: boolean) => Promise<Committed | null>;
}

/**
 * One drag over one state of the document. Each value is planned from `base`, not from the preview
 * before it, so the trials don't add up.
 */
interface SliderPreview {
  readonly parameterId: string;
  readonly base: ParametricDocument;
  readonly generation: number;
  /** The newest value that is not planned yet; those before it are skipped. */
  latest: number | undefined;
  running: boolean;
  cancel: (() => void) | undefined;
}

interface SliderStore<Committed> {
  readonly get: () => ParameterSlider | null;
  readonly set: (slider: ParameterSlider | null) => void;
  readonly commit: (parameterId: string, value: number) => Promise<Committed | null>;
}

export function sliderFields<Committed>(
  slider: SliderStore<Committed>,
  { getState, evaluateDetached, setDocumentPreview }: StoreSliceContext,
): SliderFields<Committed> {
  let current: SliderPreview | null = null;
  /** Keys end previews faster than they are committed, and the last value must be the last to land. */
  let lastCommit: Promise<unknown> = Promise.resolve();
  // Counts the endings, so that only the latest one clears the picture.
  let endings = 0;

  const isCurrent = (preview: SliderPreview) =>
    preview === current && preview.generation === getState().documentGeneration;
  const tell = (preview: SliderPreview, patch: Partial<ParameterSlider>): void => {
    const shown = slider.get();
    // A preview that was replaced must not write over the slider of its successor. `pending`
    // follows from whether a value is waiting, unless the patch sets it.
    if (shown && isCurrent(preview)) slider.set({ ...shown, pending: preview.latest !== undefined, ...patch });
  };

  async function show(preview: SliderPreview, value: number): Promise<void> {
    const plan = await planTrialValue(preview.base, preview.parameterId, value);
    // Planning takes time; a plan for a drag that is over is dropped here.
    if (!isCurrent(preview)) return;
    if (!plan.ok) return tell(preview, { error: plan.message });
    const job = evaluateDetached(activeFeatures(plan.features, getState().rollbackBefore), { channel: "preview" });
    if (!job) return;
    preview.cancel = job.cancel;
    const outcome = await job.outcome;
    preview.cancel = undefined;
    if (!isCurrent(preview)) return;
    // A superseded rebuild showed nothing, so its value goes back in line, unless a newer one
    // waits: with 12 superseded and 13 waiting, 13 stays.
    if (outcome.kind === "superseded") preview.latest ??= value;
    if (outcome.kind === "failed") tell(preview, { error: outcome.message });
    if (outcome.kind !== "done") return;
    const { errors } = outcome.result;
    // The preview is shown even if some features failed; the error names the first of them in list
    // order.
    const failed = plan.features.find(({ id }) => errors[id] !== undefined);
    setDocumentPreview(outcome.result);
    tell(preview, { error: failed ? `${failed.name}: ${errors[failed.id]}` : null });
  }

  async function follow(preview: SliderPreview): Promise<void> {
    preview.running = true;
    // If 11 and 12 arrive while 10 is being rebuilt, the next round takes 12 and 11 is never
    // planned.
    while (isCurrent(preview) && preview.latest !== undefined) {
      const value = preview.latest;
      preview.latest = undefined;
      // oxlint-disable-next-line no-await-in-loop -- one rebuild at a time
      await show(preview, value);
    }
    // Nothing is awaited between the loop's last test and this line, so no value can arrive in the
    // gap and be left without a loop.
    preview.running = false;
    tell(preview, {});
  }

  return {
    parameterSlider: null,
    previewParameterValue(parameterId, value) {
      const { features, parameters, documentGeneration: generation } = getState();
      if (isToolRunning(getState()) || !Number.isFinite(value)) return;
      // The lists are compared by identity, so an edit of the features or parameters during the
      // drag starts a new preview on the new base.
      const goesOn =
        current?.parameterId === parameterId &&
        current.base.features === features &&
        current.base.parameters === parameters;
      if (!current || !goesOn) {
        current?.cancel?.();
        const base = { features, parameters };
        current = { parameterId, base, generation, latest: value, running: false, cancel: undefined };
      }
      current.latest = value;
      // The last error stays in view until the new value has been tried; a new preview starts
      // without one.
      slider.set({ parameterId, value, pending: true, error: (goesOn ? slider.get()?.error : null) ?? null });
      // A running loop picks up `latest` by itself, and a second one would rebuild at the same
      // time.
      if (!current.running) void follow(current);
    },
    async endParameterPreview(commit) {
      // Value and preview are read before anything is awaited, because a new drag may replace both
      // in the meantime.
      const value = slider.get()?.value;
      const ended = current && isCurrent(current) ? current : null;
      const ending = (endings += 1);
      current?.cancel?.();
      current = null;
      const commitValue = async (): Promise<Committed | null> => {
        // Runs only when the commits before it are settled, so it reads the stored parameter
        // afresh. Nothing is committed if the parameter is gone, the document is another one, or
        // the value is already stored.
        const stored = getState().parameters.find(({ id }) => id === ended?.parameterId);
        const isDue = stored && value !== undefined && ended?.generation === getState().documentGeneration;
        return isDue && stored.value !== value ? slider.commit(stored.id, value) : null;
      };
      try {
        if (!commit) return null;
        // Passed for success and failure alike, so that a failed commit doesn't keep the next one
        // from running.
        const committed = lastCommit.then(commitValue, commitValue);
        lastCommit = committed;
        return await committed;
      } finally {
        // A drag that began meanwhile has its own picture.
        if (ending === endings && !current) {
          setDocumentPreview(null);
          slider.set(null);
        }
      }
    },
  };
}
