import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { withGeometry, type SketchEntity, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";

export interface PlacedSketch {
  readonly name: string;
  readonly frame: PlaneFrame;
  /** Where projected geometry has moved with its source since they were saved, they have followed. */
  readonly entities: readonly SketchEntity[];
}

type Sketches = Pick<EvaluationState, "sketches" | "sketchFeatures">;

/** The sketch as it is now; the step fails when there is none. */
export function requireSketch(state: Sketches, sketchId: string): PlacedSketch {
  const { feature, evaluated } = requireSketchStep(state, sketchId);
  return { name: feature.name, frame: evaluated.frame, entities: feature.entities };
}

/** Likewise, for steps that move or copy the whole of it. */
export function requireSketchStep(
  { sketches, sketchFeatures }: Sketches,
  sketchId: string,
): { readonly feature: SketchFeature; readonly evaluated: EvaluatedSketch } {
  const feature = sketchFeatures.get(sketchId);
  const evaluated = sketches.get(sketchId);
  if (!feature || !evaluated) throw new FeatureError(`Missing reference: sketch "${sketchId}"`);
  if (!evaluated.projectedEntities) return { feature, evaluated };
  return { feature: withGeometry(feature, followSources(feature, evaluated).sketch), evaluated };
}
