/*
 * Shows a form line for a new parameter and sends it to the parameters slice. Name, value and unit
 * are held locally until submit, so nothing reaches the document before that. The outcome goes to
 * report either way, and a refused entry keeps the row open with what was typed, while success
 * closes it.
 */
import { useEffect, useRef, useState, type ReactNode } from "react";

import type { Parameter, ParameterUnit } from "#foundation/model/parameters/parameter.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { FieldFrame, TextField } from "#interface/kit/fields/field.tsx";
import { parameterSuggestions } from "#interface/kit/fields/name-suggestions.ts";
import { SuggestingInput } from "#interface/kit/fields/suggesting-input.tsx";
import { useFocusReturn } from "#interface/kit/focus.ts";
import { useEscapeWithin } from "#interface/kit/layers/escape-chain.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";

import type { ParameterOutcome } from "../parameters-slice.ts";

import { parameterActions } from "./parameter-actions.ts";
import { typedParameterValue, UNIT_CHOICES } from "./typed-value.ts";

interface NewParameterRowProps {
  readonly parameters: readonly Parameter[];
  readonly report: (outcome: ParameterOutcome | null) => void;
  readonly onClose: () => void;
}

export function NewParameterRow({ parameters, report, onClose }: NewParameterRowProps): ReactNode {
  const form = useRef<HTMLFormElement>(null);
  const [typedName, setName] = useState("");
  const [value, setValue] = useState("1");
  const [unit, setUnit] = useState<ParameterUnit>("mm");
  const [isAdding, setAdding] = useState(false);
  // Trimmed once for both the submit and the duplicate test, so " wall " is compared and sent as
  // wall.
  const name = typedName.trim();
  useEscapeWithin(form, onClose);
  useFocusReturn(form);
  // Runs once on mount; the first input in the form is the name field, so typing can start there.
  useEffect(() => form.current?.querySelector("input")?.focus(), []);

  const submit = async (): Promise<void> => {
    // Submitting without a name counts as giving up and closes the row.
    if (name === "") return onClose();
    // While this is set a second Enter is ignored, and the name callout is hidden, since the
    // parameter just added may already be in the list and would match its own name.
    setAdding(true);
    const outcome = await parameterActions().upsertParameter({ name, unit, ...typedParameterValue(value.trim()) });
    setAdding(false);
    report(outcome);
    // A null outcome closes the row too; only a refusal keeps it.
    if (!outcome || outcome.ok) onClose();
  };
  return (
    <form
      ref={form}
      className={rightStackClasses.stack}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page.
        event.preventDefault();
        if (!isAdding) void submit();
      }}
    >
      <div className={rightStackClasses.line}>
        <TextField
          aria-label="New parameter name"
          placeholder="name"
          className={rightStackClasses.wide}
          value={typedName}
          onChange={({ currentTarget }) => setName(currentTarget.value)}
        />
        <FieldFrame>
          <SuggestingInput
            aria-label="New parameter value"
            value={value}
            suggestions={parameterSuggestions(parameters)}
            onValueChange={setValue}
            onFocus={({ currentTarget }) => currentTarget.select()}
          />
        </FieldFrame>
        <Select
          aria-label="New parameter unit"
          wrapClassName={rightStackClasses.narrow}
          options={UNIT_CHOICES}
          value={unit}
          onChange={({ target }) => setUnit(target.value)}
        />
        <Button type="submit" variant="primary">
          Add
        </Button>
      </div>
      {!isAdding && parameters.some((other) => other.name === name) && <Callout>Name already used</Callout>}
    </form>
  );
}
