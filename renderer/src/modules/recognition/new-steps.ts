import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

import type { RecognitionServices } from "./services.ts";

/** The History up to and including a step; empty without that step. */
export const historyUpTo = (features: readonly FeatureRecord[], stepId: string): readonly FeatureRecord[] =>
  features.slice(0, features.findIndex(({ id }) => id === stepId) + 1);

export const insertedAfter = (features: readonly FeatureRecord[], stepId: string, steps: readonly FeatureRecord[]) =>
  features.toSpliced(historyUpTo(features, stepId).length, 0, ...steps);

/** A measured size as a step holds it, without the noise of the file. */
export const stepSize = (value: number): number => roundTo(value, 9);

/** Gives the common fields of new steps, whose ids no step of the History has. */
export function stepHeaders(features: readonly FeatureRecord[], { newId }: RecognitionServices) {
  const taken = new Set(features.map(({ id }) => id));
  return <Kind extends string>(kind: Kind, name: string) => {
    const id = newId(kind, taken);
    taken.add(id);
    return { id, name, suppressed: false, kind };
  };
}
