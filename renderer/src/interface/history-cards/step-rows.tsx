/*
 * Turns the rows that describe a step into a History card. A card kind supplies `rowsOf`; the
 * component calls it with the feature and document state at each render, so rows carry no state of
 * their own. `Row` then picks a control by the properties that a row has, and what the user
 * commits goes back as a patch through `state.editFeatureParams` under the feature's id.
 */
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { expressionScopeAt } from "#foundation/model/parameters/sketch-dimension-names.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { LabelledSelect } from "#interface/kit/choices/labelled-select.tsx";
import { classNames } from "#interface/kit/class-names.ts";
import { ExpressionField } from "#interface/kit/fields/expression-field.tsx";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { historyCardClasses } from "#interface/kit/panels/panel-classes.ts";
import type { HistoryCardProps, HistoryCardSpec } from "#interface/ui-modules/history-cards.ts";
import type { DocumentState, FeaturePatch } from "#store/document/document-state.ts";
import { parameterValues } from "#store/document/parameter-values.ts";

import type { StepRow } from "./step-row.ts";

/** The History card of some kinds of step, from their rows. */
export function stepCard<Feature extends FeatureRecord>(
  kinds: readonly Feature["kind"][],
  rowsOf: (feature: Feature, state: DocumentState) => readonly StepRow[],
): HistoryCardSpec {
  const component = ({ feature, state }: HistoryCardProps<Feature>): ReactNode =>
    rowsOf(feature, state).map((row) => {
      const shown = <Row key={keyOf(row)} row={row} feature={feature} state={state} />;
      const remove = "remove" in row && row.remove;
      // The wrapper needs a key of its own, since it, and not the row inside, is now the list's
      // direct child. Its key is the remove label, which therefore has to differ from the other
      // keys of the card.
      if (!remove) return shown;
      return (
        <div key={remove.label} className={historyCardClasses.paramRemovable}>
          {shown}
          <IconButton
            icon={X}
            label={remove.label}
            onClick={() => state.editFeatureParams(feature.id, remove.patch())}
          />
        </div>
      );
    });
  return { kinds, component };
}

/** A number and the choice beside it may have the same label. */
function keyOf(row: StepRow): string {
  // The prefix keeps a note apart from a control with the same words: a note "Depth" gets
  // "note:Depth", a number "Depth" just "Depth".
  if ("note" in row) return `note:${row.note}`;
  return "options" in row ? row.ariaLabel : row.label;
}

function Row({
  row,
  feature,
  state,
}: { readonly row: StepRow } & Pick<HistoryCardProps, "feature" | "state">): ReactNode {
  const write = (patch: FeaturePatch): void => state.editFeatureParams(feature.id, patch);
  if ("note" in row) {
    return <p className={classNames(historyCardClasses.paramFull, historyCardClasses.paramNote)}>{row.note}</p>;
  }
  if ("options" in row) {
    // Choosing the value that is already set writes nothing, so it causes no edit of the document.
    return (
      <LabelledSelect
        label={row.label}
        ariaLabel={row.ariaLabel}
        options={row.options}
        value={row.value}
        onChoose={(value) => value !== row.value && write(row.choose(value))}
      />
    );
  }
  const { label, unit, value } = row;
  // The order of these tests narrows the type: notes and choices have returned by now, a row with
  // `patch` builds its own change, and what is left names a `field` of the feature.
  if ("patch" in row) {
    return (
      <UnitValueField
        label={label}
        unit={unit}
        value={value}
        refuse={row.refuse}
        onCommit={(typed) => write(row.patch(typed))}
      />
    );
  }
  // A field "depth" has its formula in "depthExpression". Committing a number sets the formula to
  // undefined, so that the two can't disagree; committing a formula leaves the number out of the
  // patch. `row.also` is spread last and so wins over both.
  const twin = `${row.field}Expression`;
  const expression = feature[twin];
  return (
    <ExpressionField
      label={label}
      unit={unit}
      value={value}
      expression={isString(expression) ? expression : undefined}
      signed={row.signed ?? false}
      parameters={state.parameters}
      {...expressionScopeAt(state.features, parameterValues(state.parameters), feature.id)}
      onCommitValue={(typed) => write({ [row.field]: typed, [twin]: undefined, ...row.also })}
      onCommitExpression={(text) => write({ [twin]: text, ...row.also })}
    />
  );
}
