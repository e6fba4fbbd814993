/*
 * Builds the measurements of the current selection and of the pins from the document, the item
 * names and the measure store, with distances from the kernel. shownMeasurements gathers the
 * values that the result depends on and hands them to a memo of the last call, so measureAll runs
 * only when one of them is another than before. measureAll ignores those arguments and reads the
 * stores itself. subscribeMeasurements tells of changes in the same four stores, also of changes
 * that leave the record as it was.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { bodyMaterialIds } from "#foundation/model/appearance/body-appearance.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { bodyDisplayName } from "#foundation/model/items/items-meta.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { itemsStore } from "#store/items-store.ts";
import { endingAll } from "#store/observable.ts";

import { measureStore, type MeasurePin } from "./measure-store.ts";
import { buildMeasurement } from "./measurement/build-measurement.ts";
import { currentMeasureRefs, type MeasureRef } from "./measurement/measure-ref.ts";
import type { MeasureContext, Measurement } from "./measurement/measurement.ts";
import { kernelDistance, pairDistancesStore } from "./pair-distances.ts";

export interface ShownMeasurements {
  readonly current: { readonly refs: readonly MeasureRef[]; readonly measurement: Measurement } | null;
  readonly pinned: readonly { readonly pin: MeasurePin; readonly measurement: Measurement }[];
}

/**
 * A field of the document that measureAll or its helpers come to read belongs in this list, or the
 * old record stays when that field changes.
 */
const READ_OF_DOCUMENT = [
  "evaluation",
  "evaluationPending",
  "evaluationError",
  "documentPreview",
  "kernelStatus",
  "features",
  "rollbackBefore",
  "selection",
  "referenceMeshes",
] as const;

/** With more, estimating a distance for every picture would slow a slider down. */
const MOST_LIVE_TRIANGLES = 20_000;

/** The kernel isn't asked about what a slider shows on its way. */
const previewDistance = ({ stats }: EvaluationResult) => (stats.triangles > MOST_LIVE_TRIANGLES ? "pending" : null);

function measureAll(): ShownMeasurements {
  const state = documentStore.getState();
  const { documentPreview: preview, evaluation, features, rollbackBefore, referenceMeshes, selection } = state;
  const { pins, points } = measureStore.getState();
  const context: MeasureContext = {
    bodies: (preview ?? evaluation).bodies,
    referenceMeshes,
    bodyName: (body) => bodyDisplayName(body, itemsStore.getState()),
    materials: bodyMaterialIds(activeFeatures(features, rollbackBefore)),
    // While a preview shows, the kernel is left alone: 20,001 triangles give "pending", 20,000
    // give null.
    distance: (a, b) => (preview ? previewDistance(preview) : kernelDistance(a, b)),
  };
  const refs = currentMeasureRefs(selection, points);
  const current = buildMeasurement(refs, context);
  return {
    current: current && { refs, measurement: current },
    pinned: pins.flatMap((pin) => {
      // A pin without a measurement is left out, so this list can be shorter than the pins and its
      // places needn't match theirs.
      const measurement = buildMeasurement(pin.refs, context);
      return measurement ? [{ pin, measurement }] : [];
    }),
  };
}

const measuredFor = rememberLast<readonly unknown[], ShownMeasurements>(measureAll);

/** What the panel and the view show: the very same record until something changes that it depends on. */
export function shownMeasurements(): ShownMeasurements {
  const state = documentStore.getState();
  const { pins, points } = measureStore.getState();
  // Of the items only the names count, so a change to folders alone keeps the record.
  const others = [pins, points, itemsStore.getState().names, pairDistancesStore.getState()];
  return measuredFor(...READ_OF_DOCUMENT.map((key) => state[key]), ...others);
}

export function subscribeMeasurements(onChange: () => void): () => void {
  return endingAll(
    [documentStore, measureStore, itemsStore, pairDistancesStore].map((store) => store.subscribe(onChange)),
  );
}
