/*
 * Builds the rows that a plane or an axis shows on its card in the history: how it is defined, its
 * number if it has one, and its direction. Labels come from the tools, so card and tool use the
 * same words.
 */
import type { ConstructionAxisFeature } from "#foundation/model/feature-kinds/construction/construction-axis.ts";
import type {
  ConstructionPlaneFeature,
  PlaneDefinition,
} from "#foundation/model/feature-kinds/construction/construction-plane.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { axisTool } from "./axes/tool.ts";
import { DIRECTION_LABELS } from "./datum-tool.ts";
import { planeTool } from "./planes/tool.ts";

export const planeRows = (step: ConstructionPlaneFeature): readonly StepRow[] => [
  { note: planeTool.labelOf(step.definition.kind) },
  ...valueRows(step.definition),
  directionRow(step),
];

export const axisRows = (step: ConstructionAxisFeature): readonly StepRow[] => [
  { note: axisTool.labelOf(step.definition.kind) },
  directionRow(step),
];

function valueRows(definition: PlaneDefinition): readonly StepRow[] {
  // The patch holds the whole definition with one field replaced, so the references and the kind
  // stay as they are.
  const patchOf = (field: "distance" | "angle") => (value: number) => ({
    definition: { ...definition, [field]: value },
  });
  if (definition.kind === "offset") {
    return [{ label: "Offset", unit: "mm", value: definition.distance, patch: patchOf("distance") }];
  }
  // The remaining kinds, such as a midplane, get no row for a number.
  return definition.kind === "angle" || definition.kind === "tangent"
    ? [{ label: "Angle", unit: "°", value: definition.angle, patch: patchOf("angle") }]
    : [];
}

const directionRow = (step: ConstructionPlaneFeature | ConstructionAxisFeature): StepRow =>
  stepChoice(step, {
    label: "Direction",
    purpose: "direction",
    value: step.flip ? "flipped" : "normal",
    labels: DIRECTION_LABELS,
    // Unlike the tool, this writes `flip: false` for the normal direction, which turns an earlier
    // `true` off.
    choose: (direction) => ({ flip: direction === "flipped" }),
  });
