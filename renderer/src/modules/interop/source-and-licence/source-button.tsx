import Copyright from "lucide-react/icons/copyright";
import type { ReactNode } from "react";

import { isImportFeature } from "#foundation/model/provenance/body-credits.ts";
import { creditLine } from "#foundation/model/provenance/credits.ts";
import { needsAttribution, type Provenance } from "#foundation/model/provenance/provenance.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { SOURCE_AND_LICENCE } from "./source-command.ts";

export const attributionNote = (provenance: Provenance): string =>
  needsAttribution(provenance) ? " · attribution required" : "";

/**
 * One entry for the whole module: a call with another state replaces it if one of the three
 * compared parts differs.
 */
let known: { readonly from: DocumentState; readonly byBody: ReadonlyMap<string, Provenance | undefined> } | undefined;

/** Kept, since every row asks at every change of the state. */
function provenanceByBody(state: DocumentState): ReadonlyMap<string, Provenance | undefined> {
  // These are all that the map is built from. They are compared by identity, so an edit has to
  // replace the array or object; one changed in place would leave the old map in use.
  const { features, referenceMeshes, evaluation } = state;
  const { from } = known ?? {};
  if (
    !known ||
    from?.features !== features ||
    from.referenceMeshes !== referenceMeshes ||
    from.evaluation !== evaluation
  ) {
    // Holds import steps only, so a body created by another kind of step maps to undefined and
    // gets no button.
    const byStep = new Map(features.filter(isImportFeature).map(({ id, provenance }) => [id, provenance]));
    const byBody = new Map([
      ...evaluation.bodies.map(({ id, createdBy }) => [id, byStep.get(createdBy)] as const),
      ...referenceMeshes.map(({ id, provenance }) => [meshBodyId(id), provenance] as const),
    ]);
    known = { from: state, byBody };
  }
  return known.byBody;
}

/**
 * A mesh has to be looked up under the same display id that `provenanceByBody` files it under.
 */
function bodyIdOf(item: SelectionItem): string {
  if (item.kind === "mesh") return meshBodyId(item.meshId);
  return item.kind === "body" ? item.bodyId : "";
}

/** In the Items row of what is somebody else's work. */
export function SourceButton({ item, name }: { readonly item: SelectionItem; readonly name: string }): ReactNode {
  const provenance = useSelected(documentStore, (state) => provenanceByBody(state).get(bodyIdOf(item)));
  if (!provenance) return null;
  return (
    <IconButton
      icon={Copyright}
      size="small"
      tabIndex={-1}
      label={`Source and licence of ${name}`}
      tip={creditLine(provenance) + attributionNote(provenance)}
      onClick={() => {
        // Must come before the command, which works out its target from the selection.
        documentStore.getState().select(item);
        runCommandIfEnabled(SOURCE_AND_LICENCE.id);
      }}
    />
  );
}
