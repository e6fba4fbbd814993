/*
 * Shows a summary of the last turn's changes with buttons to undo or keep them, and a slider that
 * steps through the features the turn added. It reads the review, the undo flag and the slider
 * position from the assistant store and sends each choice back through the assistant actions. The
 * slider takes its step names from the document store.
 */
import Check from "lucide-react/icons/check";
import type { ReactNode } from "react";

import { countsText } from "#foundation/basics/text/count-text.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { TurnReview } from "../../runtime/assistant-state.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

/** What the last turn did to the model, to be kept or taken back. */
export function ReviewBar(): ReactNode {
  const review = useSelected(assistantStore, (state) => state.review);
  const isUndoable = useSelected(assistantStore, ({ reviewUndoable }) => reviewUndoable);
  // Both hooks above must run before this return, as React needs the same hooks on each render.
  if (!review) return null;
  const undoTip = isUndoable
    ? "Undo everything this turn did (one undo step)"
    : "The turn is not one undo step any more (the model changed after it)";
  return (
    <section className="kor-chat-card" aria-label="Review this turn">
      <header>
        <p>
          <strong>Review</strong> {reviewSummary(review)}
        </p>
        <Tooltip content={undoTip} describeDisabled contents>
          <Button size="small" disabled={!isUndoable} onClick={() => assistantActions.undoTurn()}>
            Undo turn
          </Button>
        </Tooltip>
        <Button size="small" variant="primary" icon={<Check size={14} />} onClick={() => assistantActions.keepReview()}>
          Keep
        </Button>
      </header>
      <StepSlider review={review} />
    </section>
  );
}

function reviewSummary({ addedFeatureIds, changedFeatureIds, removedFeatureCount, faceCount }: TurnReview): string {
  const summary = countsText(
    [
      [addedFeatureIds.length, "step added", "steps added"],
      [changedFeatureIds.length, "changed", "changed"],
      [removedFeatureCount, "removed", "removed"],
      [faceCount, "face"],
    ],
    " · ",
  );
  // Without this fallback an empty summary would leave the heading with nothing after it.
  return summary || "Changes to existing steps";
}

function StepSlider({ review }: { readonly review: TurnReview }): ReactNode {
  const features = useSelected(documentStore, (state) => state.features);
  const scrub = useSelected(assistantStore, ({ reviewScrub }) => reviewScrub);
  // Walking the ids keeps the turn's own order, and an id whose feature is no longer in the
  // document drops out.
  const steps = review.addedFeatureIds.flatMap((id) => features.filter((feature) => feature.id === id));
  if (steps.length === 0) return null;
  // No stored position means the end of the turn.
  const position = scrub ?? steps.length;
  // With three steps, 0 reads "Before the turn", 1 names the first step, 2 the second, and 3 reads
  // "After the turn".
  const place =
    position >= steps.length
      ? "After the turn"
      : position === 0
        ? "Before the turn"
        : `After “${steps[position - 1]?.name}”`;
  // The last position is stored as null, not as a number. The value is capped because a stored
  // position can exceed the steps that are left.
  return (
    <div className="kor-chat-scrub">
      <Slider
        aria-label="Step through the turn"
        max={steps.length}
        value={Math.min(position, steps.length)}
        valueText={place}
        onValueChange={(next) => assistantActions.scrubReview(next >= steps.length ? null : next)}
      />
      <span className="ov-hint ov-truncate">{place}</span>
    </div>
  );
}
