/*
 * Asks for the length unit of imported meshes whose file named none. The outer component takes the
 * first waiting offer from the store, and the inner one holds the user's choice until a button
 * hands it to `resolveUnitOffer`.
 */
import { useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useSelected } from "#store/use-selected.ts";

import { resolveUnitOffer } from "../imports/unit-question.ts";
import { interopStore, type UnitOffer } from "../interop-store.ts";

import { unitChoiceOptions } from "./unit-choice-options.ts";

/**
 * Closing the dialog gives this answer too, so every way out of the question resolves the offer.
 */
const keep = (): void => resolveUnitOffer("mm");

/** Waits until the last file of a batch is in and its report has been read. */
export function MeshUnitCheckDialog(): ReactNode {
  const offer = useSelected(interopStore, ({ job, report, dxfPending, unitOffers }) =>
    (job ?? report ?? dxfPending) ? undefined : unitOffers[0],
  );
  // An offer with another hint mounts a new question, so `useState(hint)` starts from that hint
  // and not from the earlier choice.
  return offer && <UnitQuestion key={offer.hint} offer={offer} />;
}

function UnitQuestion({ offer: { meshIds, hint } }: { readonly offer: UnitOffer }): ReactNode {
  const [unit, setUnit] = useState(hint);
  // One mesh gives "it looks like metres", three give "3 meshes look like metres".
  const subject = meshIds.length === 1 ? "it looks" : `${meshIds.length} meshes look`;
  const actions = (
    <>
      <Button variant="quiet" onClick={keep}>
        Keep as imported
      </Button>
      <Button variant="primary" onClick={() => resolveUnitOffer(unit)}>
        Rescale to millimetres
      </Button>
    </>
  );
  return (
    <ModalDialog open title="Check the imported mesh's units" onClose={keep} actions={actions}>
      <p>{`No unit in the file; ${subject} like ${hint === "m" ? "metres" : "inches"}.`}</p>
      <ChoiceRow
        label="File unit"
        name="Unit of the file"
        value={unit}
        onChange={setUnit}
        options={unitChoiceOptions}
      />
    </ModalDialog>
  );
}
