/*
 * Shows a small titled form whose fields come from the caller, with an optional message under them
 * and a row of buttons at its end. It keeps no values itself: submitting and cancelling only call
 * back, so the caller owns both the fields' state and the closing. Without onSubmit the submit
 * button is left out and only Cancel remains.
 */
import { useEffect, useId, useRef, type ReactNode } from "react";

import { Button } from "../buttons/button.tsx";
import { useEscapeWithin } from "../layers/escape-chain.ts";
import { rightStackClasses } from "../panels/panel-classes.ts";
import { Callout } from "../status/callout.tsx";

import "./inline-form.css";

interface InlineFormProps {
  readonly title: string;
  readonly problem?: string | undefined;
  readonly submitLabel?: string;
  /** Also by Enter in one of its fields. */
  readonly onSubmit?: () => void;
  /** Also by Escape. */
  readonly onCancel: () => void;
  readonly children: ReactNode;
}

/** A small form among the rows of a panel. Its first field takes the focus. */
export function InlineForm({ title, problem, submitLabel, onSubmit, onCancel, children }: InlineFormProps): ReactNode {
  const form = useRef<HTMLFormElement>(null);
  const id = useId();
  useEscapeWithin(form, onCancel);
  useEffect(() => {
    // Only an input element counts, so a form that holds just a textarea or a select leaves the
    // focus where it was. This runs once, on mount, so later renders don't pull the caret away.
    const field = form.current?.querySelector("input");
    field?.focus();
    field?.select();
    form.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <form
      ref={form}
      className={`${rightStackClasses.stack} kor-inline-form`}
      aria-labelledby={id}
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load a page. It matters without
        // onSubmit too, as Enter in a lone text field submits a form that has no submit button.
        event.preventDefault();
        onSubmit?.();
      }}
    >
      <strong id={id}>{title}</strong>
      {children}
      {problem !== undefined && <Callout>{problem}</Callout>}
      <div className={rightStackClasses.line}>
        <span className="ov-spacer" />
        <Button onClick={onCancel}>Cancel</Button>
        {onSubmit && (
          <Button type="submit" variant="primary">
            {submitLabel}
          </Button>
        )}
      </div>
    </form>
  );
}

interface CaptionedFieldProps {
  readonly caption: string;
  readonly children: ReactNode;
}

/** For fields that stand side by side. */
export const CaptionedField = ({ caption, children }: CaptionedFieldProps): ReactNode => (
  <label className="kor-captioned">
    <span className="ov-truncate">{caption}</span>
    {children}
  </label>
);
