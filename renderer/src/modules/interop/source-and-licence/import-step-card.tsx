/*
 * Shows the facts of an import or mesh-to-solid step as label and text rows, with a button
 * beneath. `linesOfKind` and `linesOfSource` each return a record from label to text, the card
 * merges them, and a row whose text is missing or empty is left out. The button only writes the
 * step's id into the interop store as the provenance target.
 */
import type { ReactNode } from "react";

import { formatCount } from "#foundation/basics/text/count-text.ts";
import type { ImportStepFeature, MeshSolidFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import type { HistoryCardProps } from "#interface/ui-modules/history-cards.ts";

import { interopStore } from "../interop-store.ts";

import { attributionNote } from "./source-button.tsx";

type Step = ImportStepFeature | MeshSolidFeature;
type Lines = Readonly<Record<string, string | undefined>>;

function linesOfKind(step: Step): Lines {
  if (step.kind === "importStep") {
    return { Repair: step.repair && "Invalid parts healed with ShapeFix (see the step's message)" };
  }
  // Flags that are off leave falsy entries, which the filter below removes before joining, so no
  // lone dot appears.
  const facts = [
    `${formatCount(step.triangles)} triangles`,
    step.merge && "planes merged with tolerance",
    step.cylinders && "exact cylinders",
  ];
  return { Mesh: facts.filter(Boolean).join(" · "), Repaired: step.repairNote };
}

function linesOfSource(provenance: Provenance): Lines {
  const { title, author, sourceUrl, spdx, license = spdx } = provenance;
  const id = spdx === undefined || spdx === license ? "" : ` (${spdx})`;
  return {
    Title: title,
    Author: author,
    Source: sourceUrl,
    Licence: license && license + id + attributionNote(provenance),
  };
}

/** What the History shows of an Import or Mesh to Solid step. */
export function ImportStepCard({ feature, className, fullClassName }: HistoryCardProps<Step>): ReactNode {
  const { id, fileName, provenance } = feature;
  // The order of the keys is the order of the rows. Spreading an undefined `provenance` adds
  // nothing.
  const lines = { From: fileName || "—", ...linesOfKind(feature), ...(provenance && linesOfSource(provenance)) };
  return (
    <>
      {Object.entries(lines).map(
        ([label, text]) =>
          text && (
            <div key={label} className={`${className} kor-import-fact`}>
              <span>{label}</span>
              <span>{text}</span>
            </div>
          ),
      )}
      <div className={fullClassName}>
        <Button
          variant="quiet"
          size="small"
          onClick={() => interopStore.setState({ provenanceTarget: { kind: "feature", featureId: id } })}
        >
          {provenance ? "Source and Licence…" : "Add source and licence…"}
        </Button>
      </div>
    </>
  );
}
