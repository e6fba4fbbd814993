/*
 * Shows a spinner, the elapsed time, the last step and the latest render while a turn runs.
 * Everything comes from the assistant store, so the display follows the turn without state of its
 * own.
 */
import type { ReactNode } from "react";

import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { ElapsedTime } from "#interface/kit/status/elapsed-time.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantStore } from "../../runtime/assistant-store.ts";

/** What the agent is doing, for as long as a turn runs. */
export function RunStatus(): ReactNode {
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const isStopping = useSelected(assistantStore, ({ stopping }) => stopping);
  const startedAt = useSelected(assistantStore, ({ turnStartedAt }) => turnStartedAt);
  const progress = useSelected(assistantStore, (state) => state.progress);
  const image = useSelected(assistantStore, ({ lastImage }) => lastImage);
  // This comes after the store hooks because React needs them to run in the same order on each
  // render, busy or not.
  if (!isBusy) return null;
  // Until a first step is reported, the line says instead that the model can't be edited.
  const detail = progress ? `Last step: ${progress.label}` : "The model is view-only until it finishes.";
  // While stopping, the tooltip adds that the turn ends at a safe point; the visible line keeps
  // the detail alone.
  return (
    <div className="kor-chat-status" role="status">
      <DelayedSpinner size="small" />
      <div>
        <strong>
          {isStopping ? "Stopping…" : "Working"}
          {startedAt !== null && <ElapsedTime since={startedAt} />}
        </strong>
        <Tooltip content={isStopping ? `Stopping at the next safe point. ${detail}` : detail} side="top" contents>
          {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- its end may be cut off */}
          <span className="ov-hint ov-truncate" tabIndex={0}>
            {detail}
          </span>
        </Tooltip>
      </div>
      {image && (
        <Tooltip content={`Latest render (${image.label})`} side="top" contents>
          <img src={image.data} alt="The agent’s latest render" />
        </Tooltip>
      )}
    </div>
  );
}
