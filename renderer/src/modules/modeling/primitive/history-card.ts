/*
 * Builds the rows that describe a primitive step in the history and let it be edited: a number for
 * each size its shape uses, the side, a note on where it stands, and the operation. An edit comes
 * back as a patch of step fields.
 */
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";
import {
  PRIMITIVE_SHAPE_LABELS,
  PRIMITIVE_SIZE_FIELDS,
  type PrimitiveFeature,
} from "#foundation/model/feature-kinds/modeling/primitive.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { operationRow, stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";
import { bodyBeneath } from "#store/tools/draft-on-plane.ts";

import { primitiveSideLabels } from "./options.ts";
import { primitiveSizeLabel } from "./sizes.ts";

function planeWords(plane: PlaneRef): string {
  if (plane.kind === "plane") return `the ${plane.plane} plane`;
  return plane.kind === "face" ? "a face" : "a construction plane";
}

export const primitiveRows = (step: PrimitiveFeature): readonly StepRow[] => [
  ...PRIMITIVE_SIZE_FIELDS[step.shape].map((size): NumberRow => ({
    label: primitiveSizeLabel(step.shape, size),
    unit: "mm",
    value: step[size] ?? 0,
    // The expression is cleared with the same patch, or the step would keep a formula that no
    // longer belongs to the number.
    patch: (value) => ({ [size]: value, [`${size}Expression`]: undefined }),
    // A project with such a size could not be saved.
    refuse: (value) => (value < 0 ? "Enter a size of 0 or more." : undefined),
  })),
  stepChoice(step, {
    label: "Side",
    purpose: "side",
    value: step.flip ? "in" : "out",
    labels: primitiveSideLabels(step.plane),
    // The outer side is stored as undefined rather than false, so `flip` is either true or unset.
    choose: (side) => ({ flip: side === "in" || undefined }),
  }),
  { note: `${PRIMITIVE_SHAPE_LABELS[step.shape]} on ${planeWords(step.plane)}` },
  operationRow(step, BODY_OPERATIONS, () => bodyBeneath(step)),
];
