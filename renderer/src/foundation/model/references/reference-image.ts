import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import type { PlaneRef } from "./plane-refs.ts";

interface PlacedImage extends FeatureRecord {
  readonly plane: PlaneRef;
}

const isPlacedImage = (step: FeatureRecord): step is PlacedImage =>
  step.kind === "referenceImage" && isRecord(step.plane);

/** The plane that a reference image was put on; nothing for any other step. */
export function imagePlaneOf(features: readonly FeatureRecord[], featureId: string): PlaneRef | undefined {
  const step = features.find(({ id }) => id === featureId);
  return step && isPlacedImage(step) ? step.plane : undefined;
}
