import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import { FeatureError } from "../library/kernel-errors.ts";
import type { EvaluationState } from "../model/evaluation-state.ts";

export interface PlacedSketch {
  readonly name: string;
  readonly frame: PlaneFrame;
  /** Projected ones stand where their sources are now, not where they were saved. */
  readonly entities: readonly SketchEntity[];
}

/** The sketch as it is now; the step fails when there is none. */
export function requireSketch(
  { sketches, sketchFeatures }: Pick<EvaluationState, "sketches" | "sketchFeatures">,
  sketchId: string,
): PlacedSketch {
  const feature = sketchFeatures.get(sketchId);
  const sketch = sketches.get(sketchId);
  if (!feature || !sketch) throw new FeatureError(`Missing reference: sketch "${sketchId}"`);
  const byId = new Map([...feature.entities, ...(sketch.projectedEntities ?? [])].map((entity) => [entity.id, entity]));
  return { name: feature.name, frame: sketch.frame, entities: [...byId.values()] };
}
