import type { ComponentProps, ReactNode } from "react";

import { FieldFrame } from "#interface/kit/field.tsx";
import type { NameSuggestion } from "#interface/kit/name-suggestions.ts";
import { SuggestingInput } from "#interface/kit/suggesting-input.tsx";
import { useTextEntry } from "#interface/kit/text-entry.ts";

interface FormulaFieldProps extends Pick<ComponentProps<"input">, "aria-label" | "title" | "placeholder"> {
  readonly text: string;
  readonly isDriven: boolean;
  readonly isInvalid?: boolean;
  readonly suggestions: readonly NameSuggestion[];
  /** Gets trimmed text that differs. The field shows `text` again until that changes. */
  readonly onCommit: (typed: string) => void;
}

export function FormulaField({ text, isDriven, isInvalid, onCommit, ...rest }: FormulaFieldProps): ReactNode {
  const { input, type } = useTextEntry({
    text,
    selectOnFocus: true,
    commit(typed) {
      if (typed.trim() !== text) onCommit(typed.trim());
      return undefined;
    },
  });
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
