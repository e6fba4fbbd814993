/*
 * Draws the body of an open card with the component registered for the step's kind, or a note if
 * that kind has none.
 */
import { memo, type ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { classNames } from "#interface/kit/class-names.ts";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import { historyCardFor } from "#interface/ui-modules/history-cards.ts";

import { useModelState } from "../dock/use-model-state.ts";

const { params, param, paramFull, paramNote } = historyCardClasses;

/** What an opened step shows. */
export const StepParameters = memo(function StepParameters({
  feature,
}: {
  readonly feature: FeatureRecord;
}): ReactNode {
  // Comes from a hook and not from a prop, so memo has only the feature to compare.
  const state = useModelState();
  // The component gets both class names, one for a usual parameter and one for a full one, and
  // places its fields itself.
  const card = historyCardFor(feature.kind);
  return (
    <div className={params}>
      {card ? (
        <card.component feature={feature} state={state} className={param} fullClassName={paramFull} />
      ) : (
        <p className={classNames(paramFull, paramNote)}>No editable parameters.</p>
      )}
    </div>
  );
});
