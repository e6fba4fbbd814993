/*
 * Places an existing sketch on another frame and registers the outcome as a sketch of its own.
 * Callers first get the new frame from transformFrame, then hand it to deriveSketch, which
 * rebuilds the profiles there and stores them under an id derived from the step and an index.
 */
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { derivedSketchId, type DerivedSketch } from "#foundation/model/sketch/ids.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { requireReachable } from "#kernel/library/transformation.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { buildSketchProfiles } from "#kernel/sketches/build-sketch-profiles.ts";

/** A mirror image keeps its coordinates, and so changes the hand of its frame. */
export function transformFrame(placement: RigidTransform, { origin, u, v, normal }: PlaneFrame): PlaneFrame {
  requireReachable(placement.t);
  return {
    origin: transformPointBy(placement, origin),
    u: transformDirectionBy(placement, u),
    v: transformDirectionBy(placement, v),
    normal: transformDirectionBy(placement, normal),
  };
}

/**
 * Used for the wording of failures. Pattern copies pass a number such as "2", which isn't listed
 * here and so falls back to "Pattern".
 */
const OPERATION_OF_SUFFIX: Readonly<Partial<Record<string, string>>> = { mirror: "Mirror", copy: "Rotated copy" };

/** Adds a copy of a sketch on another frame, whose profiles later steps use like those of any sketch. */
export function deriveSketch(
  context: KernelContext,
  state: EvaluationState,
  derived: DerivedSketch,
  { projections: _untied, ...source }: SketchFeature,
  frame: PlaneFrame,
  suffix: string,
): void {
  // The projections were taken out of the source above, so the copy doesn't carry them along.
  const id = derivedSketchId(derived);
  const plane = { kind: "construction", featureId: derived.featureId, frame } as const;
  const feature: SketchFeature = { ...source, id, name: `${source.name} (${suffix})`, plane };
  const operation = `${OPERATION_OF_SUFFIX[suffix] ?? "Pattern"} of "${source.name}"`;
  // Built before the state is touched, so a failure leaves no half-registered sketch behind.
  const { evaluated, regions, warnings } = failingAs(context, operation, () =>
    buildSketchProfiles(context, feature, frame),
  );
  for (const warning of warnings) state.warn(warning);
  // The three maps share one id and have to be filled together.
  state.sketches.set(id, evaluated);
  state.sketchFeatures.set(id, feature);
  state.sketchRegions.set(id, regions);
}
