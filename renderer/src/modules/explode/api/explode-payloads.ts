import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";

import type { ExplodeEvaluation } from "../evaluation/evaluate-view.ts";
import { explodedUnitBounds } from "../evaluation/exploded-bounds.ts";

export const round6 = (value: number): number => roundTo(value, 6);
export const roundPoint = ([x, y, z]: Vec3): Vec3 => [round6(x), round6(y), round6(z)];
const roundBounds = ({ min, max }: Bounds): Bounds => ({ min: roundPoint(min), max: roundPoint(max) });

/** Where the parts are. */
export function placedUnitsPayload(
  scene: ExplodeScene,
  evaluation: Pick<ExplodeEvaluation, "transforms">,
  base: BodyTransforms | null,
) {
  const boxes = explodedUnitBounds(scene, evaluation, base);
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
  trails: trails.map(({ unitKey, from, to }) => ({ unit: unitKey, from: roundPoint(from), to: roundPoint(to) })),
  active: active && { ...active, from: roundPoint(active.from), direction: roundPoint(active.direction) },
  problems,
});
