/*
 * Turns generated steps into input for a stored view by replacing unit keys with component
 * references.
 */
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";

import type { StepInput } from "../edits/view-edits.ts";
import { unitsOfScene } from "../evaluation/evaluate-view.ts";

import type { GeneratedStep } from "./generate-steps.ts";

/** Only components can be stored: loose bodies are left out, each time with a note that ends with `advice`. */
export function storedSteps(
  steps: readonly GeneratedStep[],
  scene: ExplodeScene,
  advice: string,
): { readonly steps: readonly StepInput[]; readonly notes: readonly string[] } {
  const stored = steps.map(({ name, unitKeys, direction, distance }) => {
    const components = unitKeys.flatMap((key) => unitsOfScene(scene).get(key)?.ref ?? []);
    return { step: { name, components, direction, distance }, isWhole: components.length === unitKeys.length };
  });
  // A step with two components and one loose body keeps the two and gets a note. One made up of
  // loose bodies is dropped, but its note remains.
  return {
    steps: stored.map(({ step }) => step).filter(({ components }) => components.length > 0),
    notes: stored.filter(({ isWhole }) => !isWhole).map(({ step }) => `${step.name}: ${advice}`),
  };
}
