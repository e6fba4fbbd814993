import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";

import { FeatureError } from "../../library/kernel-errors.ts";
import { isValidShape } from "../../library/shapes.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import { filletOrChamferWithHistory } from "../../operations/fillet-chamfer.ts";
import type { OperationResult } from "../../topology/operation-history.ts";

import { chamferOptions, filletOptions, isPlainFillet, rawEdges, SMALLEST_BLEND } from "./blend-options.ts";
import { failUnsound, failWithEdges } from "./explain-failure.ts";
import { nameBlendedFaces, nameOverflowedFaces } from "./name-blended-faces.ts";
import { filletWithOverflow, OVERFLOW_MODES, type OverflowedFillet } from "./overflow/fillet-with-overflow.ts";
import { needsOverflow } from "./overflow/needs-overflow.ts";
import { refineFillet } from "./refine/refine-fillet.ts";
import { selectEdges, type SelectedEdges } from "./select-edges.ts";

/** Rounds or bevels edges of one body. */
export function evaluateFilletChamfer(
  feature: FilletFeature | ChamferFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  const { kind } = feature;
  const size = kind === "fillet" ? feature.radius : feature.distance;
  if (size < SMALLEST_BLEND) context.fail(`${kind === "fillet" ? "Radius" : "Distance"} must be positive`);
  const selected = selectEdges(feature, state, context);
  const { body, topology, edges } = selected;
  const optionsFor =
    kind === "fillet" ? filletOptions(feature, context, selected) : chamferOptions(feature, context, selected);
  if (kind === "fillet" && feature.overflow && !isPlainFillet(feature)) {
    context.fail("Overflow modes take a constant-radius fillet (no end radius, chord width, G2 or setback corners)");
  }

  const blend = (some: readonly number[]): OperationResult =>
    filletOrChamferWithHistory(context.oc, kind, body.shape, rawEdges(topology, some), size, optionsFor(some));
  const result = attempt(context, () => blend(edges));
  const { shape, faces } =
    result && isSound(context, result, body)
      ? finishBlend(feature, state, context, selected, result)
      : (overflow(feature, state, context, selected) ??
        (result ? failUnsound(feature, context, selected) : failWithEdges(feature, context, selected, blend)));
  body.shape = shape;
  body.faces = faces;
  state.touch(body.id);
}

/** Nothing when the library gives up. */
function attempt({ isFailure }: KernelContext, blend: () => OperationResult): OperationResult | undefined {
  try {
    return blend();
  } catch (error) {
    if (isFailure(error)) throw error;
    return undefined;
  }
}

/** What was no sound solid before the step, such as an imported sheet, need not have become one. */
const isSound = ({ oc, isSolidValid }: KernelContext, { shape }: OperationResult, before: BodyRecord): boolean =>
  isSolidValid(shape) || (!isSolidValid(before.shape) && isValidShape(oc, shape));

function finishBlend(
  feature: FilletFeature | ChamferFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
  result: OperationResult,
): NamedShape {
  const word = feature.kind === "fillet" ? "round" : "chamfer";
  const blended = nameBlendedFaces(context, featureOrder, result, selected, feature.id, word);
  const isRefined = feature.kind === "fillet" && (feature.continuity ?? feature.corner) !== undefined;
  const finished = isRefined ? refineFillet(feature, context, selected, blended, result.history) : blended;
  result.history.free();
  return finished;
}

/** Finds room for a fillet that is wider than a face beside it; null when that is not what is wrong with it. */
function overflow(
  feature: FilletFeature | ChamferFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  if (feature.kind !== "fillet" || !isPlainFillet(feature)) return null;
  const { body, topology, edges } = selected;
  const { id, radius, overflow: mode } = feature;
  if (!mode && !needsOverflow({ oc: context.oc, faces: body.faces, topology, radius }, edges)) return null;
  let overflowed: OverflowedFillet;
  try {
    overflowed = filletWithOverflow(context, selected, radius, mode ? [mode] : OVERFLOW_MODES);
  } catch (error) {
    // Nobody asked for it, so the plain failure says more.
    if (!mode && error instanceof FeatureError) return null;
    throw error;
  }
  return nameOverflowedFaces(context, featureOrder, overflowed, selected, id);
}
