/*
 * Shows the card on which a mesh is set up for conversion to a solid, with what the analysis
 * found. The request and the analysis both live in interopStore: controls change the request
 * through setMeshSolidRequest, and the card draws whatever analysis the store then holds.
 * Converting is possible only once that analysis is ready. Local state is limited to the last
 * custom tolerance, which the request cannot hold while another merge mode is chosen.
 */
import { useId, useRef, useState, type ReactNode } from "react";

import { formatCount } from "#foundation/basics/text/count-text.ts";
import { hexColour } from "#foundation/formats/hex-colour.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { LabelledField } from "#interface/kit/fields/field.tsx";
import { focusRefusedField } from "#interface/kit/fields/focus-refused-field.ts";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { usePublishCardStackBottom } from "#interface/tool-card/card-stack-bottom.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { isToolRunning } from "#store/commands/command-availability.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { interopStore, type MeshSolidAnalysis, type MeshSolidDialog } from "../interop-store.ts";
import { closeMeshToSolid, setMeshSolidRequest } from "../mesh-to-solid/analysis.ts";
import { confirmMeshToSolid } from "../mesh-to-solid/conversion.ts";
import { PREVIEW_COLOURS } from "../mesh-to-solid/preview.ts";
import {
  describeCylinders,
  describeMeshRepair,
  formatMillimetres,
  trianglesToFaces,
} from "../mesh-to-solid/result-words.ts";

/**
 * These values are also the keys of tolerances in OpenCard, which turns the chosen one into the
 * tolerance for the request, so the two must be changed together.
 */
const MERGES = [
  {
    value: "auto",
    label: "Merge within auto tolerance",
    description: "One ten-thousandth of the mesh size, 0.001–0.01 mm.",
  },
  { value: "custom", label: "Merge within…" },
  { value: "off", label: "Exactly coplanar only", description: "As before: noisy faces stay split into triangles." },
] as const;

/** In the place of a tool's card, to which it gives way. */
export function MeshToSolidCard(): ReactNode {
  const dialog = useSelected(interopStore, (state) => state.meshSolid);
  const toolActive = useSelected(documentStore, isToolRunning);
  // A running tool unmounts the card but leaves the dialog in the store, so the request is still
  // there when the card returns. The custom tolerance held in OpenCard starts again at its
  // default.
  return dialog && !toolActive && <OpenCard dialog={dialog} />;
}

function OpenCard({ dialog: { meshName, request, analysis } }: { readonly dialog: MeshSolidDialog }): ReactNode {
  const { planarTolerance } = request;
  // In millimetres. It remembers the typed tolerance across a change of mode: after 0.05, then
  // auto, then custom, the request gets 0.05 again.
  const [custom, setCustom] = useState(0.01);
  // Used to publish where the card ends, and to find a refused field before converting.
  const card = useRef<HTMLDivElement>(null);
  const selectId = useId();
  usePublishCardStackBottom(card, true);
  useEscapeHandler("tool", closeMeshToSolid);
  // Derives the list entry from the request, so there is no second state to keep in step: 0.05
  // gives "custom", "auto" stays "auto", and null gives "off".
  const merge = typeof planarTolerance === "number" ? "custom" : (planarTolerance ?? "off");
  const tolerances = { auto: "auto", custom, off: null } as const;
  const setTolerance = (typed: number): void => {
    // Keeps the tolerance between 0.0001 and 1 mm, so 0 becomes 0.0001 and 5 becomes 1. The lower
    // limit is the smallest step that the field's four decimals can show.
    const tolerance = Math.min(1, Math.max(0.0001, typed));
    setCustom(tolerance);
    // The limited value goes to the request as well, and the field shows the request, so the user
    // sees the number that is in use.
    setMeshSolidRequest({ planarTolerance: tolerance });
  };

  return (
    <ToolCard
      cardRef={card}
      cardId="meshToSolid"
      role="dialog"
      ariaLabel="Convert mesh to solid"
      title={`Convert to Solid: ${meshName}`}
      onClose={closeMeshToSolid}
      closeLabel="Cancel Convert to Solid"
      closeTip="Cancel (Esc)"
      options={[]}
    >
      <div className="kor-import-form">
        <Checkbox
          label="Repair the mesh"
          title="Fill holes, remove duplicate triangles, fins and loose fragments."
          checked={request.repair}
          onChange={({ target }) => setMeshSolidRequest({ repair: target.checked })}
        />
        <LabelledField label="Planar faces" inputId={selectId}>
          <Select
            id={selectId}
            aria-label="Planar faces"
            options={MERGES}
            value={merge}
            onChange={({ target }) => setMeshSolidRequest({ planarTolerance: tolerances[target.value] })}
          />
        </LabelledField>
        {typeof planarTolerance === "number" && (
          <UnitValueField
            label="Tolerance"
            ariaLabel="Planar merge tolerance"
            unit="mm"
            precision={4}
            value={planarTolerance}
            onCommit={setTolerance}
          />
        )}
        <Checkbox
          label="Exact round holes and bosses"
          title="Full faceted cylinders become true cylinders."
          checked={request.cylinders}
          onChange={({ target }) => setMeshSolidRequest({ cylinders: target.checked })}
        />
      </div>
      <div className="kor-mesh-analysis" aria-live="polite">
        <Analysis analysis={analysis} />
      </div>
      <div className="kor-mesh-actions">
        <Button variant="quiet" onClick={closeMeshToSolid}>
          Cancel
        </Button>
        <Button
          variant="primary"
          disabled={analysis.status !== "ready"}
          onClick={() => focusRefusedField(card.current) || void confirmMeshToSolid()}
        >
          Convert
        </Button>
      </div>
    </ToolCard>
  );
}

/**
 * Words the state of the analysis: the error, a spinner while it runs, or the findings. The card
 * places it in a polite live region, so screen readers announce the changes.
 */
function Analysis({ analysis }: { readonly analysis: MeshSolidAnalysis }): ReactNode {
  if (analysis.status === "error") return <Callout>{analysis.error}</Callout>;
  if (analysis.status === "running") {
    return (
      <p>
        <DelayedSpinner size="small" /> Analysing the mesh…
      </p>
    );
  }
  // Only a finished analysis gets this far, and prepared exists only then. The options are the
  // ones stored with this result, so the words below match what was analysed.
  const { check, report, options } = analysis.prepared;
  const { snap } = report;
  // Either text can be empty, and its line is then left out. With no exact cylinders a hint says
  // so, but only if they were asked for.
  const [exact, repair] = [describeCylinders(report.cylinders), describeMeshRepair(report.repair)];
  // The merge line needs a snap report, and its vertex count is added only when some vertices
  // moved. The two swatches take their colours from the preview's own table, so the legend follows
  // any change there.
  return (
    <>
      <strong>{trianglesToFaces(check) + (check.inverted ? " (inside out: reversed)" : "")}</strong>
      {exact && <p>Exact: {exact}</p>}
      {!exact && options.cylinders && <p className="ov-hint">No round holes or bosses</p>}
      {repair && <p>Repair: {repair}</p>}
      {snap && (
        <p className="ov-hint">
          Planes merged within {formatMillimetres(snap.tolerance, 3)}
          {snap.moved > 0 && `; ${formatCount(snap.moved)} vertices snapped (≤ ${formatMillimetres(snap.maxMove, 3)})`}
        </p>
      )}
      <p className="ov-hint">
        <i style={{ background: hexColour(PREVIEW_COLOURS.exact) }} /> Made exact
        <i style={{ background: hexColour(PREVIEW_COLOURS.filled) }} /> Filled holes
      </p>
    </>
  );
}
