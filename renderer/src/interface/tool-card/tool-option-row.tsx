/*
 * Lays out tool options as rows. `groupOptionRows` first turns the flat list into rows, and each
 * is then drawn as a group of action buttons, a note, or a label beside its control.
 */
import { useId, type ReactNode } from "react";

import { Spinner } from "#interface/kit/status/spinner.tsx";
import type { NoteOption, ToolOption } from "#interface/ui-modules/tool-option.ts";

import { groupOptionRows, type OptionRow } from "./option-rows.ts";
import { ToolActionButton, ToolOptionControl } from "./tool-option-control.tsx";

import "./tool-option-row.css";

/** Options as rows of a label and a control; for any grid, also that of a History card. */
export const ToolOptionRows = ({ options }: { readonly options: readonly ToolOption[] }): ReactNode =>
  groupOptionRows(options).map((row) => <ToolOptionRow key={row.key} row={row} />);

function ToolOptionRow({ row }: { readonly row: OptionRow }): ReactNode {
  // Called before the early returns because hooks must run in the same order on every render,
  // though just a toggle row uses the id.
  const inputId = useId();
  // An actions row has no label, so an empty span stands in the label's place.
  if ("actions" in row) {
    return (
      <div className="ov-labelled" data-option-row="actions">
        <span />
        <div className="kor-option-control">
          {row.actions.map((action) => (
            <ToolActionButton key={action.id} option={action} />
          ))}
        </div>
      </div>
    );
  }
  const { option } = row;
  if (option.kind === "note") return <Note {...option} />;
  return (
    <div className="ov-labelled" data-option-row={option.id}>
      {option.kind === "toggle" ? <label htmlFor={inputId}>{option.label}</label> : <span>{option.label}</span>}
      <div className="kor-option-control" data-option={option.id}>
        <ToolOptionControl option={option} inputId={inputId} />
      </div>
    </div>
  );
}

/**
 * An error takes the alert role so that screen readers announce it; other tones stay silent. An
 * empty `label` leaves out the bold lead-in.
 */
const Note = ({ id, label, text, tone, busy }: NoteOption): ReactNode => (
  <p
    className={`kor-option-note ${tone === "error" ? "ov-error-text" : "ov-hint"}`}
    role={tone === "error" ? "alert" : undefined}
    data-option={id}
  >
    {busy && <Spinner size="small" label={text} />}
    <span>
      {label !== "" && <b>{label} </b>}
      {text}
    </span>
  </p>
);
