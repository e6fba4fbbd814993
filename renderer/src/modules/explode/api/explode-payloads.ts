/*
 * Turns exploded-view results into plain answers with rounded points. One function gives each
 * unit's box and the box around them all, the other the trails, the active step and the problems.
 * `explode.evaluate` spreads both into one answer, so their keys must stay distinct.
 */
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { roundPoint6 } from "#interface/agent-api/references/rounding.ts";

import type { ExplodeEvaluation } from "../evaluation/evaluate-view.ts";
import { explodedUnitBounds } from "../evaluation/exploded-bounds.ts";

const roundBounds = ({ min, max }: Bounds): Bounds => ({ min: roundPoint6(min), max: roundPoint6(max) });

/** Where the parts are. */
export function placedUnitsPayload(
  scene: ExplodeScene,
  evaluation: Pick<ExplodeEvaluation, "transforms">,
  base: BodyTransforms | null,
) {
  const boxes = explodedUnitBounds(scene, evaluation, base);
  // Joined from the unrounded boxes and rounded once at the end. A unit without a box in the map
  // is listed with its own `unit.bounds` but adds nothing here.
  const bounds = joinBounds([...boxes.values()]);
  return {
    units: scene.units.map((unit) => ({
      key: unit.key,
      name: unit.name,
      ...roundBounds(boxes.get(unit.key) ?? unit.bounds),
    })),
    bounds: bounds && roundBounds(bounds),
  };
}

export const evaluationPayload = ({ trails, active, problems }: ExplodeEvaluation) => ({
  trails: trails.map(({ unitKey, from, to }) => ({ unit: unitKey, from: roundPoint6(from), to: roundPoint6(to) })),
  active: active && { ...active, from: roundPoint6(active.from), direction: roundPoint6(active.direction) },
  problems,
});
