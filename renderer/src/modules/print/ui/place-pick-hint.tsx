/*
 * Tells the user to click a face while a body waits to be laid on the plate. The print store holds
 * the id of that body, or null when no picking is under way; cancelling sets it back to null,
 * which removes the hint.
 */
import type { ReactNode } from "react";

import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { setPlacePicking } from "../store/placing.ts";
import { printStore } from "../store/print-store.ts";

export function PlacePickHint(): ReactNode {
  const bodyId = useSelected(printStore, ({ placePicking }) => placePicking);
  // The body may be missing from the current evaluation; the hint then says "the body". Both hooks
  // run before the early return, as React needs the same hooks at each render.
  const body = useSelected(documentStore, ({ evaluation }) =>
    bodyId === null ? undefined : findBody(evaluation, bodyId),
  );
  if (bodyId === null) return null;
  return (
    <div role="status" className={`ov-surface ${rightStackClasses.bar}`} style={{ pointerEvents: "auto" }}>
      Click the flat face of {body ? bodyDisplayName(body, itemsStore.getState()) : "the body"} that should lie on the
      plate
      <Button size="small" variant="quiet" onClick={() => setPlacePicking(null)}>
        Cancel
      </Button>
    </div>
  );
}
