/*
 * Lets the user choose presets and start a slice, all through the slice store; only the filter
 * text is kept here. Choosing a printer clears the lists of processes and filaments, whose selects
 * stay disabled until the new ones come. When slicing isn't possible, the reason takes the place
 * of the selects and the Slice button is disabled. The last result stays in sight below, and the
 * way to Bambu Connect is offered as long as it fits the model.
 */
import { type ReactNode, useId, useState } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { Select } from "#interface/kit/choices/select.tsx";
import { LabelledField, TextField } from "#interface/kit/fields/field.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useCloseWithProject } from "#interface/kit/layers/use-close-with-project.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { slicingUnavailableReason } from "../orca-access.ts";
import { isComplete } from "../slice-choice.ts";
import { isSliceStale, sliceStore } from "../slice-store.ts";

import { presetOptions, printerOptions } from "./preset-options.ts";
import { SliceSummaryCard } from "./slice-summary-card.tsx";

import "./printers.css";

/**
 * The actions are made once with the store and read its current state when called, so they can be
 * taken out here for good.
 */
const { setDialogOpen, setBambuOpen, choosePrinter, setChoice, slice } = sliceStore.getState();
const close = (): void => setDialogOpen(false);

export function SliceDialog(): ReactNode {
  const state = useSelected(sliceStore, (all) => all);
  const { dialogOpen, orca, printers, processes, filaments, loading, choice, slicing, error, last } = state;
  // The same test as in sliceWith, so the button is disabled where the slice would be refused for
  // want of bodies.
  const hasBodies = useSelected(documentStore, ({ evaluation }) => evaluation.bodies.length > 0);
  // Once the document holds another evaluation than the sliced one, the button to Bambu Connect
  // goes, as it would send the former model.
  const isStale = useSelected(documentStore, (document) => isSliceStale(last, document));
  const [filter, setFilter] = useState("");
  const filterId = useId();
  useCloseWithProject(close);
  // Has to stay below the hooks, which React needs in the same order at each render. The component
  // itself stays mounted, so the filter text outlives closing.
  if (!dialogOpen) return null;
  // The host's own sentence wins, as without access there is no status worth showing. An
  // unavailable OrcaSlicer that gives no reason still yields a string and not null, which keeps
  // the button disabled. Before the first status has come, orca is null and bars nothing.
  const reason = slicingUnavailableReason() ?? (orca?.available === false ? (orca.reason ?? "") : null);
  return (
    <ModalDialog
      open
      title="Slice with OrcaSlicer"
      className="kor-printers-dialog"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Close
          </Button>
          {last && !isStale && <Button onClick={() => setBambuOpen(true)}>Send to Bambu Connect…</Button>}
          <Button
            variant="primary"
            disabled={reason !== null || !hasBodies || !isComplete(choice)}
            loading={slicing}
            loadingLabel="Slicing"
            onClick={() => void slice()}
          >
            Slice
          </Button>
        </>
      }
    >
      {reason === null ? (
        <>
          <LabelledField label="Find" inputId={filterId}>
            <TextField
              id={filterId}
              aria-label="Filter printers"
              placeholder="P1S, MK4…"
              value={filter}
              onChange={({ target }) => setFilter(target.value)}
            />
          </LabelledField>
          <PresetRow
            label="Printer"
            options={printerOptions(printers, filter, choice.printer)}
            value={choice.printer}
            onChoose={(name) => void choosePrinter(name)}
          />
          <PresetRow
            label="Process"
            options={presetOptions(processes, choice.process)}
            value={choice.process}
            disabled={!processes}
            onChoose={(name) => setChoice({ process: name })}
          />
          <PresetRow
            label="Filament"
            options={presetOptions(filaments, choice.filament)}
            value={choice.filament}
            disabled={!filaments}
            onChoose={(name) => setChoice({ filament: name })}
          />
          {loading && <p className="ov-hint">Reading your OrcaSlicer presets…</p>}
        </>
      ) : (
        <p className="ov-hint">{reason}</p>
      )}
      {error !== null && <Callout tone="warning">{error}</Callout>}
      {last && <SliceSummaryCard last={last} />}
    </ModalDialog>
  );
}

interface PresetRowProps {
  readonly label: string;
  readonly options: readonly SelectOption[];
  readonly value: string;
  readonly disabled?: boolean;
  /**
   * Gets the value of the option, which is the name of the preset and not its label: "Mine" for
   * "Mine (yours)".
   */
  readonly onChoose: (name: string) => void;
}

/**
 * Options, value and disabled go on to the Select as they are. The id ties the label to its select
 * and differs from row to row.
 */
function PresetRow({ label, onChoose, ...select }: PresetRowProps): ReactNode {
  const id = useId();
  return (
    <LabelledField label={label} inputId={id}>
      <Select {...select} id={id} aria-label={`${label} preset`} onChange={({ target }) => onChoose(target.value)} />
    </LabelledField>
  );
}
