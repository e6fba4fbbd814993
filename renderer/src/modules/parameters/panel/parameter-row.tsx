/*
 * Shows one parameter as an editable row and sends edits to the parameters slice, with the
 * outcomes passed to report. Name, value, unit and range fields share one edit helper, which adds
 * the id; deletion has its own path, which names the users of the parameter. While this
 * parameter's slider is moved, the previewed value replaces the stored one in the field and on the
 * slider.
 */
import SlidersHorizontal from "lucide-react/icons/sliders-horizontal";
import { useState, type ReactNode } from "react";

import { formatParameterNumber, formatParameterRange } from "#foundation/model/parameters/number-text.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { parameterRangeProblem, RANGE_FIELDS } from "#foundation/model/parameters/ranges.ts";
import { ArmedDeleteButton } from "#interface/kit/buttons/armed-delete-button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { CaptionedField } from "#interface/kit/fields/inline-form.tsx";
import { parameterSuggestions, type NameSuggestion } from "#interface/kit/fields/name-suggestions.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { parametersSlice, type ParameterOutcome } from "../parameters-slice.ts";
import type { ParameterEdit } from "../planning/parameter-change.ts";

import { FormulaField } from "./formula-field.tsx";
import { parameterActions } from "./parameter-actions.ts";
import { ParameterSlider } from "./parameter-slider.tsx";
import type { ResolvedParameter } from "./resolved-ranges.ts";
import { sliderStep } from "./slider-steps.ts";
import { useTriedEntry } from "./tried-entry.ts";
import { typedParameterValue, UNIT_CHOICES } from "./typed-value.ts";

interface ParameterRowProps extends ResolvedParameter {
  readonly parameters: readonly Parameter[];
  readonly report: (outcome: ParameterOutcome | null) => void;
}

/** Letters of a name and its value that fit in one line. Many names differ only at their ends. */
const LONGEST_LINE = 16;

const CAPTIONS = { min: "Min", max: "Max", step: "Step" } as const;

/**
 * Rewrites only the refusal for a parameter in use, so that the message names the places to
 * change; null, success and other refusals pass unchanged.
 */
async function remove({ id, name }: Parameter): Promise<ParameterOutcome | null> {
  const outcome = await parameterActions().deleteParameter(id);
  if (!outcome || outcome.ok || outcome.cause?.kind !== "used") return outcome;
  // A feature Shell with the field thickness becomes "Shell (thickness)"; an empty list falls back
  // to "other fields" below.
  const users = outcome.cause.usages.map(({ featureName, field }) => `${featureName} (${field})`);
  return { ok: false, message: `"${name}" is used by ${users.join(", ") || "other fields"}.` };
}

export function ParameterRow({ parameter, value, range, parameters, report }: ParameterRowProps): ReactNode {
  const { id, name, unit, expression } = parameter;
  // The slider needs both bounds, max above min and no formula: 0 to 10 shows one, 5 to 5 does
  // not, and neither does a value driven by an expression.
  const { min, max } = range;
  const [isRangeOpen, setRangeOpen] = useState(false);
  // The slider state is shared by the rows, so a row takes it only when the id is its own; the
  // others select null throughout the gesture.
  const slider = useSelected(documentStore, (state) => {
    const { parameterSlider } = parametersSlice.of(state);
    return parameterSlider?.parameterId === id ? parameterSlider : null;
  });
  // Only the fields passed are sent along with the id. The promise resolves after report has run,
  // and the text fields hand it on to useTriedEntry.
  const edit = (fields: ParameterEdit) =>
    parameterActions()
      .upsertParameter({ id, ...fields })
      .then(report);
  const { input: nameInput } = useTriedEntry({
    text: name,
    // An empty name is not sent; a rename goes by id, so the old name is not needed to find the
    // parameter.
    attempt: (typed) => (typed === "" ? undefined : edit({ name: typed })),
  });
  const suggestions = parameterSuggestions(parameters, name);
  const rangeText = formatParameterRange(range, unit);
  // Tested on the resolved value, so a formula can land outside too: wall * 2 with wall at 6 gives
  // 12, beyond a max of 10. The text then marks the field, leads its tooltip and shows as a
  // callout.
  const outside = parameterRangeProblem(parameter, value, range);
  const resolved = formatParameterNumber(value);
  // A preview wins over the formula, and the formula over the stored number. The length of this
  // text also decides wrapping: thickness (9) with wall * 2 (8) makes 17, above LONGEST_LINE, so
  // the line wraps.
  const text = slider ? formatParameterNumber(slider.value) : (expression ?? String(parameter.value));
  const plainTip = rangeText ? `${resolved} (range ${rangeText})` : resolved;
  return (
    <div className={rightStackClasses.stack} data-tight="">
      <div className={rightStackClasses.line} data-wrap={name.length + text.length > LONGEST_LINE || undefined}>
        <TextField
          aria-label={`Parameter name (${name})`}
          className={rightStackClasses.wide}
          title={expression && `${name} = ${expression}`}
          {...nameInput}
        />
        <FormulaField
          aria-label={`${name} value or expression`}
          title={outside ?? (expression ? `${expression} = ${resolved}` : plainTip)}
          text={text}
          isDriven={expression !== undefined}
          isInvalid={outside !== undefined}
          suggestions={suggestions}
          attempt={(typed) => (typed === "" ? undefined : edit(typedParameterValue(typed)))}
        />
        <Select
          aria-label={`${name} unit`}
          wrapClassName={rightStackClasses.narrow}
          options={UNIT_CHOICES}
          value={unit}
          onChange={({ target }) => void edit({ unit: target.value })}
        />
        <IconButton
          icon={SlidersHorizontal}
          label={`${name} range`}
          tip={rangeText ? `Range ${rangeText}` : "Range and slider"}
          pressed={rangeText !== ""}
          aria-expanded={isRangeOpen}
          onClick={() => setRangeOpen(!isRangeOpen)}
        />
        <ArmedDeleteButton
          label={`Delete ${name}`}
          tip="Delete parameter"
          armedTip="Click again to confirm"
          onDelete={() => void remove(parameter).then(report)}
        />
      </div>
      {outside !== undefined && <Callout tone="warning">{outside}</Callout>}
      {min !== undefined && max !== undefined && max > min && expression === undefined && (
        <ParameterSlider
          {...{ parameter, min, max, report }}
          value={slider?.value ?? value}
          step={sliderStep(range)}
          isPending={slider?.pending ?? false}
        />
      )}
      {slider?.error && (
        <span className="ov-error-text" role="status">
          {slider.error}
        </span>
      )}
      {isRangeOpen && <RangeFields {...{ parameter, suggestions, edit }} />}
    </div>
  );
}

interface RangeFieldsProps {
  readonly parameter: Parameter;
  readonly suggestions: readonly NameSuggestion[];
  readonly edit: (fields: ParameterEdit) => Promise<void>;
}

/**
 * Each field shows its formula if it has one, otherwise the number, or nothing when unset; `??`
 * keeps a bound of 0 visible. Cleared text is sent as null and removes the bound, while anything
 * else goes as typed, so reading "5 mm" or a formula is left to the planner.
 */
const RangeFields = ({ parameter, suggestions, edit }: RangeFieldsProps): ReactNode => (
  <div className={rightStackClasses.line} role="group" aria-label={`${parameter.name} range`}>
    {RANGE_FIELDS.map((field) => (
      <CaptionedField key={field} caption={CAPTIONS[field]}>
        <FormulaField
          aria-label={`${parameter.name} ${field}`}
          placeholder={field === "step" ? "auto" : "none"}
          text={parameter[`${field}Expression`] ?? String(parameter[field] ?? "")}
          isDriven={parameter[`${field}Expression`] !== undefined}
          suggestions={suggestions}
          attempt={(typed) => edit({ [field]: typed || null })}
        />
      </CaptionedField>
    ))}
  </div>
);
