/*
 * Finds the space that a set of bodies and sketches takes up, as one box and its centre. Bodies
 * are measured together, sketches through the outlines of their evaluated profiles, and the boxes
 * are joined into one. The centre is taken from that box, so it is null whenever the box is.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCentre, type Box3 } from "#foundation/geometry/box3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { outlineBounds } from "#foundation/model/evaluation/outline-bounds.ts";
import { bodiesBounds } from "#foundation/model/evaluation/visible-bounds.ts";

export interface Items {
  readonly bodyIds: readonly string[];
  readonly sketchIds?: readonly string[];
}

/**
 * A sketch that isn't found gives an empty list, and the outlines of several profiles run on in
 * one list without a mark between them.
 */
export const sketchOutlinePoints = (evaluation: EvaluationResult, sketchId: string): readonly Vec3[] =>
  findSketch(evaluation, sketchId)?.profiles.flatMap(({ outline }) => outline) ?? [];

/** The box around bodies and the profiles of sketches; null when none of them is evaluated. */
export function itemsBox(evaluation: EvaluationResult, { bodyIds, sketchIds = [] }: Items): Box3 | null {
  const profiles = sketchIds.flatMap((id) => findSketch(evaluation, id)?.profiles ?? []);
  const boxes = [bodiesBounds(evaluation, bodyIds), ...profiles.map(outlineBounds)];
  // Nulls go before the join, so sketches alone still get a box.
  const whole = joinBounds(boxes.filter((box) => box !== null));
  return whole && [whole.min, whole.max];
}

export function itemsCentre(evaluation: EvaluationResult, items: Items): Vec3 | null {
  const box = itemsBox(evaluation, items);
  return box && boxCentre(box);
}
