import type { ChamferFeature, FilletFeature } from "#foundation/feature-kinds/document/blends.ts";

import { isValidShape } from "../../library/shapes.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { filletOrChamferWithHistory } from "../../operations/fillet-chamfer.ts";
import type { OperationResult } from "../../topology/operation-history.ts";

import { chamferOptions, filletOptions, isPlainFillet, rawEdges, SMALLEST_BLEND } from "./blend-options.ts";
import { failUnsound, failWithEdges } from "./explain-failure.ts";
import { nameBlendedFaces } from "./name-blended-faces.ts";
import { refineFillet } from "./refine/refine-fillet.ts";
import { selectEdges } from "./select-edges.ts";

/** Rounds or bevels edges of one body. */
export async function evaluateFilletChamfer(
  feature: FilletFeature | ChamferFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { kind, id } = feature;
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
  if (!result) return failWithEdges(feature, context, selected, blend);
  if (!isSound(context, result, body)) return failUnsound(feature, context, selected);

  const word = kind === "fillet" ? "round" : "chamfer";
  const blended = nameBlendedFaces(context, state.featureOrder, result, selected, id, word);
  const isRefined = kind === "fillet" && (feature.continuity ?? feature.corner) !== undefined;
  const { shape, faces } = isRefined ? refineFillet(feature, context, selected, blended, result.history) : blended;
  result.history.free();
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
