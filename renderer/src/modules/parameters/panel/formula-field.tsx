/*
 * Shows a text field for a number or formula with name suggestions, and hands typed entries to
 * attempt through useTriedEntry. The hook's props are spread after the caller's, so they win where
 * both set one.
 */
import type { ComponentProps, ReactNode } from "react";

import { FieldFrame } from "#interface/kit/fields/field.tsx";
import type { NameSuggestion } from "#interface/kit/fields/name-suggestions.ts";
import { SuggestingInput } from "#interface/kit/fields/suggesting-input.tsx";

import { useTriedEntry } from "./tried-entry.ts";

interface FormulaFieldProps extends Pick<ComponentProps<"input">, "aria-label" | "title" | "placeholder"> {
  readonly text: string;
  /**
   * True when a formula sets the value; here it only puts a data-driven attribute on the input.
   */
  readonly isDriven: boolean;
  readonly isInvalid?: boolean;
  readonly suggestions: readonly NameSuggestion[];
  /**
   * Returns undefined when an entry is not sent, as for an empty name.
   */
  readonly attempt: (typed: string) => Promise<unknown> | undefined;
}

export function FormulaField({ text, isDriven, isInvalid, attempt, ...rest }: FormulaFieldProps): ReactNode {
  const { input, type } = useTriedEntry({ text, attempt, selectOnFocus: true });
  return (
    <FieldFrame>
      <SuggestingInput
        {...rest}
        {...input}
        aria-invalid={isInvalid || undefined}
        data-driven={isDriven ? "" : undefined}
        onValueChange={type}
      />
    </FieldFrame>
  );
}
