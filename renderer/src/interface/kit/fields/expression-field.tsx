/*
 * Shows a number, or the formula that drives it, as editable text with suggested names.
 * `useTextEntry` hands the typed text to `commit`, which tries it as a number first and as a
 * formula second, and reports each through its own callback. Numbers follow the user's length
 * unit, while formulas stay in the document's.
 */
import { useId, type ReactNode } from "react";

import { expressionRefs, hasReferences } from "#foundation/model/expressions/compile.ts";
import { readPlainNumber } from "#foundation/model/expressions/plain-number.ts";
import { typedFormula } from "#foundation/model/expressions/typed-formula.ts";
import { evaluateExpressionInput } from "#foundation/model/parameters/expression-input.ts";
import type { ExpressionScope } from "#foundation/model/parameters/sketch-dimension-names.ts";

import { FieldFrame, LabelledField } from "./field.tsx";
import { parameterSuggestions, type SuggestedParameter } from "./name-suggestions.ts";
import { fieldText, fieldUnit, typedValue, withUnit } from "./number-text.ts";
import { SuggestingInput } from "./suggesting-input.tsx";
import { useTextEntry } from "./text-entry.ts";
import { useLengthUnit } from "./use-length-unit.ts";

/** The scope is what `expressionScopeAt` answers. */
interface ExpressionFieldProps extends ExpressionScope {
  readonly label: string;
  /**
   * In `unit`, like the number that `onCommitValue` gets, whichever unit is shown.
   */
  readonly value: number;
  /** What drives the value, always in the document's units. */
  readonly expression?: string | undefined;
  readonly unit: string;
  readonly parameters: readonly SuggestedParameter[];
  readonly onCommitValue: (value: number) => void;
  readonly onCommitExpression: (text: string) => void;
  readonly precision?: number;
  /** An expression may also give zero or less. */
  readonly signed?: boolean;
}

const UNREADABLE =
  "Enter a number or an expression (numbers, parameters, sketch dimensions such as Sketch1.d1, + - * /).";

/** A labelled row for a number, or a formula over parameters and sketch dimensions. */
export function ExpressionField(props: ExpressionFieldProps): ReactNode {
  const { label, value, expression, unit, paramValues, nameProblem, precision = 3, signed = false } = props;
  const id = useId();
  const lengthUnit = useLengthUnit();
  const shown = fieldText(value, unit, lengthUnit, precision);
  const shownUnit = fieldUnit(unit, lengthUnit);

  // Answers with the problem to show, or undefined when the text is accepted, also if nothing had
  // to be reported.
  const commit = (typed: string): string | undefined => {
    const formula = typedFormula(typed.trim());
    // Text with a reference is never converted. With inches shown over millimetres, "2" is
    // reported as 50.8, but "2*width" stays a formula in millimetres.
    const isConverted = shownUnit !== unit && !hasReferences(formula);
    const number = isConverted ? typedValue(formula, unit, lengthUnit) : readPlainNumber(formula);
    if (number !== undefined && Number.isFinite(number)) {
      // A number equal to the current one but for rounding is no change. With an expression in
      // force it is reported all the same, so it can take the formula's place: typing 10 over
      // "2*5" counts.
      if (expression || Math.abs(number - value) > 1e-12) props.onCommitValue(number);
      return undefined;
    }
    // Has to come before the evaluation below, which would otherwise take text meant in the shown
    // unit for a formula in the document's unit.
    if (isConverted) return UNREADABLE;
    if (!evaluateExpressionInput(formula, paramValues, { signed }).ok) {
      // Blames the first name that has a problem; if none has, the general message is used.
      const problem = expressionRefs(formula).map(nameProblem).find(Boolean);
      return problem === undefined ? UNREADABLE : `Cannot read it: ${problem}.`;
    }
    // Reports the text as `typedFormula` gives it, not as typed: "1/2 in" becomes "1 in/2".
    if (formula !== expression) props.onCommitExpression(formula);
    return undefined;
  };
  const { input, problem, type } = useTextEntry({ text: expression || shown, selectOnFocus: true, commit });
  // Formulas are in the document's unit, whichever unit numbers are shown in.
  const isFormula = input.value === expression || hasReferences(typedFormula(input.value));
  const suggestions = [
    ...parameterSuggestions(props.parameters),
    ...props.sketchDimensions.map((dimension) => ({
      name: dimension.name,
      detail: `${withUnit(dimension.value, dimension.angle ? "°" : "mm")} · sketch dimension`,
    })),
  ];
  return (
    <LabelledField label={label} inputId={id}>
      <FieldFrame unit={isFormula ? unit : shownUnit} problem={problem}>
        <SuggestingInput
          id={id}
          title={expression ? `${expression} = ${shown}${shownUnit}` : undefined}
          data-driven={expression ? "" : undefined}
          suggestions={suggestions}
          onValueChange={type}
          {...input}
        />
      </FieldFrame>
    </LabelledField>
  );
}
