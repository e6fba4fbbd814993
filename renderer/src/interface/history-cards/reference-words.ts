/*
 * Puts a step's axis and plane references into words for its history card. Both functions switch
 * over `kind` without a default, so a new kind that has no case here is a type error.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";

import type { StepRow } from "./step-row.ts";

export function axisWords(axis: AxisRef): string {
  switch (axis.kind) {
    case "world":
      return `${axis.axis} axis`;
    case "edge":
      return axis.edge.signature.curve === "circle" ? "circular edge axis" : "edge";
    case "construction":
      return "construction axis";
    case "sketchLine":
      return "sketch line";
  }
}

/** What a step's `plane` is; a world plane can be moved here. */
export function planeReferenceNote(plane: PlaneRef, features: readonly FeatureRecord[]): StepRow {
  switch (plane.kind) {
    case "plane":
      return {
        label: `Plane ${plane.plane} offset`,
        unit: "mm",
        value: plane.offset,
        // The spread keeps the plane's other fields; only this kind can be changed, the others
        // give a mere note.
        patch: (offset) => ({ plane: { ...plane, offset } }),
      };
    case "construction":
      // Falls back to general words when the step isn't among `features`.
      return { note: `Plane: ${features.find(({ id }) => id === plane.featureId)?.name ?? "construction plane"}` };
    case "face":
      return { note: "Plane: a planar face" };
  }
}
