/*
 * Finds the boxes that parts take up in an exploded view, at one moment or over its whole course.
 * For one moment, the box of each part is moved by the transform of a body of its own. For the
 * whole course, the view is evaluated at evenly spaced positions and the boxes of all of them are
 * joined.
 */
import { inversePlacement, placementProduct, rigidTransformOf } from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { placeBounds } from "#foundation/model/explode/unit-bounds.ts";

import { evaluateExplodeView, type ExplodeEvaluation } from "./evaluate-view.ts";

type Base = BodyTransforms | null | undefined;

/** Around each part where the view has put it, by its key. */
export function explodedUnitBounds(
  scene: ExplodeScene,
  { transforms }: Pick<ExplodeEvaluation, "transforms">,
  base?: Base,
): ReadonlyMap<string, Bounds> {
  return new Map(
    scene.units.map(({ key, ownBodyIds: [bodyId = ""], bounds }) => {
      // The first own body stands for the whole part; if it has no transform, the box stays where
      // it is.
      const matrix = transforms.get(bodyId);
      if (!matrix) return [key, bounds];
      const placement = rigidTransformOf(matrix);
      // The box is that of the part in its base place.
      const from = base?.get(bodyId);
      // The transform already includes the base, and so does the box, so the base is undone first.
      // Otherwise a posed part would have its pose applied twice.
      const moved = from ? placementProduct(placement, inversePlacement(rigidTransformOf(from))) : placement;
      return [key, placeBounds(bounds, moved)];
    }),
  );
}

interface SweepOptions {
  /** For each phase. */
  readonly samples?: number;
  readonly base?: Base;
}

/** Holds all parts during the whole view. */
export function explodeSweptBounds(
  scene: ExplodeScene,
  view: ExplodeView,
  { samples = 8, base }: SweepOptions = {},
): Bounds | null {
  const phases = phaseCount(view);
  // With 3 phases and 8 samples there are 24 intervals, hence 25 positions from 0 to 3 with both
  // ends included. A view without phases still gets a valid divisor.
  const count = Math.max(2, samples * Math.max(1, phases));
  return joinBounds(
    Array.from({ length: count + 1 }, (_, at) => {
      const evaluation = evaluateExplodeView(scene, view, (at / count) * phases, { base: base ?? null });
      return [...explodedUnitBounds(scene, evaluation, base).values()];
    }).flat(),
  );
}
