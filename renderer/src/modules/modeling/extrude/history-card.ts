/*
 * Builds the rows of an extrude step's card from the stored step. A row either names the field it
 * edits or brings a function that turns the answer into a patch for the step. Which rows and
 * choices appear depends on the step's sides, extent and kind of profile. Choosing an operation
 * for a sketch profile can also run the step through the tool's own functions, on the model before
 * it, to find its target bodies.
 */
import { MAX_TAPER_DEG } from "#foundation/model/document/project-document.ts";
import { OPERATION_LABELS, type BodyOperation } from "#foundation/model/feature-kinds/body-operation.ts";
import type { ExtrudeExtent, ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { ChoiceRow, NumberRow, StepRow } from "#interface/history-cards/step-row.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import type { FeaturePatch } from "#store/document/document-state.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { modelBefore } from "../operation/model-before.ts";

import {
  extrudePreviewFeature,
  startExtrude,
  withBodiesInPath,
  withDistance,
  withExtrudeOptions,
  withOperation,
} from "./state.ts";

export function extrudeRows(step: ExtrudeFeature, state: DraftSource): readonly StepRow[] {
  const { distance, distance2 = 0, startOffset = 0, taper = 0, extent } = step;
  const sides = sidesRow(step);
  const secondSide: NumberRow = {
    label: "Distance 2",
    unit: "mm",
    value: distance2,
    // Negative answers become 0, and 0 makes the step one-sided, so this row then goes away.
    patch: (value) => ({ distance2: Math.max(0, value) }),
  };
  return [
    { label: "Distance", unit: "mm", value: distance, field: "distance", signed: true },
    sides,
    ...(sides.value === "two" ? [secondSide] : []),
    extentRow(extent),
    { label: "Start offset", unit: "mm", value: startOffset, patch: (value) => ({ startOffset: value || undefined }) },
    {
      label: "Taper",
      unit: "°",
      value: taper,
      // An answer of 0 is stored as no taper at all.
      patch: (value) => ({ taper: value || undefined }),
      // A project with a steeper one could not be saved.
      refuse: (value) =>
        Math.abs(value) > MAX_TAPER_DEG ? `Enter an angle from -${MAX_TAPER_DEG}° to ${MAX_TAPER_DEG}°.` : undefined,
    },
    ...(extent?.kind === "toObject" ? [{ note: `To ${targetWords(extent)}` }] : []),
    operationRow(step, state),
  ];
}

/**
 * Symmetric wins over a second distance, whatever its value.
 */
function sidesOf({ symmetric, distance2 = 0 }: ExtrudeFeature): "one" | "symmetric" | "two" {
  if (symmetric) return "symmetric";
  return distance2 > 0 ? "two" : "one";
}

function sidesRow(step: ExtrudeFeature): ChoiceRow {
  // Choosing two sides keeps a second distance that is already there and otherwise takes the size
  // of the first, so a distance of -7 gives 7. The other choices clear it.
  const { distance, distance2 } = step;
  return {
    label: "Sides",
    ariaLabel: "Extrude sides",
    value: sidesOf(step),
    options: [
      { value: "one", label: "One side" },
      { value: "symmetric", label: "Symmetric" },
      { value: "two", label: "Two sides" },
    ],
    // A second distance of 0 reads as one side, so it must not be kept.
    choose: (sides) => ({
      symmetric: sides === "symmetric",
      distance2: sides === "two" ? distance2 || Math.abs(distance) : undefined,
    }),
  };
}

const extentRow = (extent: ExtrudeExtent | undefined): ChoiceRow => ({
  label: "Extent",
  ariaLabel: "Extrude extent",
  value: extent?.kind ?? "distance",
  options: [
    { value: "distance", label: "Distance" },
    { value: "throughAll", label: "Through All" },
    ...(extent?.kind === "toObject" ? [{ value: "toObject", label: "To Object" }] : []),
  ],
  // To Object is offered only to a step that already goes up to something, so choosing it changes
  // nothing. A plain distance is stored as no extent.
  choose: (kind) => (kind === "toObject" ? {} : { extent: kind === "throughAll" ? { kind } : undefined }),
});

function targetWords({ target }: Extract<ExtrudeExtent, { readonly kind: "toObject" }>): string {
  if (target.kind === "body") return "a body";
  return target.face.signature.surface === "plane" ? "a planar face (its plane)" : "a face";
}

function operationRow(step: ExtrudeFeature, state: DraftSource): ChoiceRow {
  const { profile, distance, operation } = step;
  const row = { label: "Operation", ariaLabel: "Extrude operation" };
  const intersect = { value: "intersect", label: "Intersect" };
  if (profile.kind === "face") {
    // On a face the operation follows the sign of the distance: Automatic stands for cut at -3 and
    // for join at 3 or 0.
    const automatic = distance < 0 ? "cut" : "join";
    const value = operation === "intersect" ? operation : automatic;
    const options = [{ value: automatic, label: "Automatic" }, intersect];
    return { ...row, value, options, choose: (chosen) => ({ operation: chosen }) };
  }
  const options = optionsOf(OPERATION_LABELS);
  return { ...row, value: operation, options, choose: (chosen: BodyOperation) => withTargets(step, chosen, state) };
}

/** Without a target yet, the step works on the bodies that its tool would choose, not on whichever was changed last. */
function withTargets(step: ExtrudeFeature, operation: BodyOperation, state: DraftSource): FeaturePatch {
  const { profile, distance, distance2, startOffset, extent } = step;
  // A new body needs no target, and a target that the step already has is kept.
  if (operation === "new" || step.targetBodyId !== undefined) return { operation };
  const model = modelBefore(step, state);
  // Extent, sides and offset go in before the distance, because withDistance looks for bodies
  // along the path that they describe.
  const tool = withExtrudeOptions(startExtrude(profile, state.features, model), {
    extent: extent?.kind,
    extentTarget: extent?.kind === "toObject" ? extent.target : undefined,
    sides: sidesOf(step),
    distance2,
    startOffset,
  });
  // The order matters. withDistance picks an operation itself while none is locked, so
  // withOperation must follow to set and lock the chosen one. withBodiesInPath comes last because
  // it leaves an unlocked tool as it is.
  const chosen = withBodiesInPath(withOperation(withDistance(tool, distance, model), operation), model);
  // A plain extent with a distance of 0 has no preview, and then both targets stay undefined.
  const { targetBodyId, targetBodyIds } = extrudePreviewFeature(chosen) ?? {};
  return { operation, targetBodyId, targetBodyIds };
}
