/*
 * Edits the fields, label and on/off state of one check, either a new one or one that exists. What
 * the user types is held as text and parsed only on saving; the document is changed through
 * addCheck or changeCheck, and the editor then closes itself through the results store. A problem
 * in parsing or in the change itself is shown in the form, which stays open with the typed text.
 */
import { useState, type ReactNode } from "react";

import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { CaptionedField, InlineForm } from "#interface/kit/fields/inline-form.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import type { CheckKind, CheckParams } from "#store/checks/check-kinds.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import { addCheck, changeCheck, CheckEditError } from "#store/checks/edit-checks.ts";

import { editCheck } from "../results-store.ts";

import { checkFieldText, parseCheckFields } from "./parse-check-fields.ts";

interface CheckEditorProps {
  readonly kind: CheckKind;
  readonly params: CheckParams;
  /** None for a new one. */
  readonly check?: CheckRecord;
}

/**
 * State is taken from the props on mounting only, so the panel gives the editor a key that differs
 * by check or by draft kind; without it, text typed for one would show up in another.
 */
export function CheckEditor({ kind, params, check }: CheckEditorProps): ReactNode {
  // Holds just the fields that were touched. The others show the text of their value in params,
  // and an emptied field counts as touched because "" is not nullish.
  const [typed, setTyped] = useState<ReadonlyMap<string, string>>(new Map());
  const [name, setName] = useState(check?.name ?? "");
  // A check without the flag counts as enabled.
  const [enabled, setEnabled] = useState(check?.enabled !== false);
  // Stays visible while typing goes on, until another save replaces it or the form closes.
  const [problem, setProblem] = useState<string>();

  const save = (): void => {
    // A string is the message of what is wrong; anything else is the finished params.
    const parsed = parseCheckFields(kind.fields, typed, params);
    if (typeof parsed === "string") return setProblem(parsed);
    try {
      if (check) changeCheck(check, { params: parsed, name, enabled });
      else addCheck(kind.kind, parsed, { name, enabled });
      // Reached only if the change went through, since a throw above skips it and leaves the form
      // open.
      editCheck(null);
    } catch (error) {
      // Other errors are not about the input and are passed on.
      if (!(error instanceof CheckEditError)) throw error;
      // Cuts the technical path off the message: "params.max: too small" becomes "too small", and
      // so does "params: too small".
      setProblem(error.message.replace(/^params(?:\.\S+)?: /u, ""));
    }
  };
  return (
    <InlineForm
      title={`${check ? "Edit" : "New"} check · ${kind.label}`}
      problem={problem}
      submitLabel={check ? "Save" : "Add check"}
      onSubmit={save}
      onCancel={() => editCheck(null)}
    >
      <div className={rightStackClasses.pairs}>
        {kind.fields.map((field) => (
          <CaptionedField key={field.key} caption={field.optional ? field.label : `${field.label} *`}>
            <TextField
              inputMode="decimal"
              data-ov-keypad="expression"
              unit={field.unit === "deg" ? "°" : field.unit}
              placeholder={field.optional ? "none" : undefined}
              value={typed.get(field.key) ?? checkFieldText(params, field)}
              onChange={({ currentTarget }) => setTyped(new Map(typed).set(field.key, currentTarget.value))}
            />
          </CaptionedField>
        ))}
      </div>
      <TextField
        aria-label="Check label"
        placeholder="Label (optional)"
        value={name}
        onChange={({ currentTarget }) => setName(currentTarget.value)}
      />
      <Checkbox label="Evaluate after every change" checked={enabled} onChange={() => setEnabled(!enabled)} />
    </InlineForm>
  );
}
