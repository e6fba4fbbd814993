/*
 * Draws the fields that decide what is compared, how strictly, and how the deviations are
 * coloured. Shown values come from the `state` prop and changes go to the store, so a choice
 * becomes visible only once the parent passes the new state down. The compared pair and the
 * tolerance go through actions, while the settings that merely affect the colours are written to
 * the store directly.
 */
import type { ReactNode } from "react";

import { LabelledSelect } from "#interface/kit/choices/labelled-select.tsx";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { chooseCompared, comparableBodies, setCompareTolerance } from "../compare-actions.ts";
import { compareMeshStore, type CompareMeshState } from "../compare-store.ts";
import { LEAST_TOLERANCE } from "../engine/compare-limits.ts";

/**
 * Choosing "custom" also brings up the range field; the other two need no further input.
 */
const SCALES: readonly SelectOption<CompareMeshState["scale"]>[] = [
  { value: "tolerance", label: "Twice the tolerance" },
  { value: "auto", label: "Up to the largest deviation" },
  { value: "custom", label: "Custom range…" },
];

/**
 * The heat overlay compares against these values; "off" matches neither the body nor the mesh
 * there, so nothing is painted.
 */
const PLACES: readonly SelectOption<CompareMeshState["heat"]>[] = [
  { value: "body", label: "Body" },
  { value: "mesh", label: "Mesh", description: "Visible meshes only." },
  { value: "both", label: "Body and mesh" },
  { value: "off", label: "Nothing (numbers only)" },
];

/** With a placeholder, which also stands for what has been deleted. */
const choices = (placeholder: string, options: readonly SelectOption[], id: string | null) => ({
  options: [{ value: "", label: placeholder, disabled: true }, ...options],
  value: options.find(({ value }) => value === id)?.value ?? "",
});

/**
 * Both length fields limit the value again on commit, besides passing `min`, so this form never
 * stores less than LEAST_TOLERANCE; a committed 0 becomes that limit. The custom range stays in
 * the store while another scale is chosen and is there again on return.
 */
export function CompareSettings({ state }: { readonly state: CompareMeshState }): ReactNode {
  const evaluation = useSelected(documentStore, (document) => document.evaluation);
  const referenceMeshes = useSelected(documentStore, (document) => document.referenceMeshes);
  const nameOf = bodyNameResolver(evaluation);
  // Built from the current evaluation at each render. A body that has gone is no longer among the
  // options, so its id falls back to the placeholder even if the state still holds it.
  const bodies = comparableBodies(evaluation).map(({ id }) => ({ value: id, label: nameOf(id) }));
  // Every reference mesh of the document is offered, whereas the bodies are first narrowed by
  // comparableBodies.
  const meshes = referenceMeshes.map(({ id, name }) => ({ value: id, label: name }));
  return (
    <>
      <LabelledSelect
        label="Body"
        ariaLabel="Body to compare"
        {...choices("Choose a body", bodies, state.bodyId)}
        onChoose={(bodyId) => chooseCompared({ bodyId })}
      />
      <LabelledSelect
        label="Mesh"
        ariaLabel="Reference mesh"
        {...choices("Choose a mesh", meshes, state.meshId)}
        onChoose={(meshId) => chooseCompared({ meshId })}
      />
      <UnitValueField
        label="Tolerance"
        ariaLabel="Deviation tolerance"
        unit="mm"
        value={state.tolerance}
        step={0.05}
        min={LEAST_TOLERANCE}
        onCommit={(value) => setCompareTolerance(Math.max(LEAST_TOLERANCE, value))}
      />
      <LabelledSelect
        label="Colours"
        ariaLabel="Colour scale"
        options={SCALES}
        value={state.scale}
        onChoose={(scale) => compareMeshStore.setState({ scale })}
      />
      {state.scale === "custom" && (
        <UnitValueField
          label="Range ±"
          ariaLabel="Colour range"
          unit="mm"
          value={state.customRange}
          step={0.1}
          min={LEAST_TOLERANCE}
          onCommit={(value) => compareMeshStore.setState({ customRange: Math.max(LEAST_TOLERANCE, value) })}
        />
      )}
      <LabelledSelect
        label="Show on"
        ariaLabel="Where the heat map is drawn"
        options={PLACES}
        value={state.heat}
        onChoose={(heat) => compareMeshStore.setState({ heat })}
      />
    </>
  );
}
