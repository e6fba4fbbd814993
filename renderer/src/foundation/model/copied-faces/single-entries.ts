import { isRecord } from "#foundation/basics/values/value-tests.ts";

import { featureKindLabel } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { isSketchFeature } from "../sketch/is-sketch-feature.ts";

import { entryOf, isReference, type Entry } from "./entries.ts";
import type { StepParts } from "./part-names.ts";

/** The face or edge that a step is on, and those that a sketch projects: each copy of these takes one of its own. */
export function singleEntries(step: FeatureRecord, steps: StepParts): readonly Entry[] {
  const entriesFor = (face: unknown, label: string): readonly Entry[] =>
    [entryOf({ face, label }, steps)].filter((entry) => entry !== undefined);
  const { face, edge, seat, plane } = step;
  const own = [face, edge, ...[seat, plane].map((place) => (isRecord(place) ? place["face"] : undefined))];
  const projections = isSketchFeature(step) ? (step.projections ?? []) : [];
  return [
    ...entriesFor(own.find(isReference), featureKindLabel(step.kind)),
    ...projections.flatMap(({ source }) => entriesFor(source.ref, "Projection")),
  ];
}

export const labelOf = ({ item }: Entry): string => (isRecord(item) ? String(item["label"]) : "");
