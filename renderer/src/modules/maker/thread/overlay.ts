import { transformPoint4 } from "#foundation/basics/math/matrix4.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/evaluation/active-features.ts";
import { currentBodyTransforms } from "#view/extensions/body-transforms.ts";
import type { OverlayBatches, OverlayScene, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch } from "#view/render/frame.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { isMakerStep } from "../maker-step.ts";

import { threadHelix } from "./thread-lines.ts";

const COLOUR = [0.55, 0.6, 0.68, 1];

/** The lines of the threads that are only drawn, on the bodies that are shown and where these are. */
export function cosmeticThreadBatches(
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
  isShown: (bodyId: string) => boolean = () => true,
  transforms: BodyTransforms | null = null,
): readonly FlatBatch[] {
  const helices = features
    .filter((step) => isMakerStep(step, "thread"))
    .filter(({ id, modelled, suppressed }) => !modelled && !suppressed && evaluation.errors[id] === undefined)
    .filter(({ face }) => isShown(face.bodyId))
    .map((step) => ({ points: threadHelix(step, evaluation, true), matrix: transforms?.get(step.face.bodyId) }));
  const count = helices.reduce((sum, { points }) => sum + 2 * Math.max(0, points.length - 1), 0);
  if (count === 0) return [];
  const positions = new Float32Array(3 * count);
  let at = 0;
  for (const { points, matrix } of helices) {
    for (const [index, point] of points.entries()) {
      const moved = matrix && transformPoint4(matrix, point);
      // An inner point ends one line and begins the next.
      for (let copies = index === 0 || index === points.length - 1 ? 1 : 2; copies > 0; copies -= 1) {
        positions[at++] = moved ? moved.x : point[0];
        positions[at++] = moved ? moved.y : point[1];
        positions[at++] = moved ? moved.z : point[2];
      }
    }
  }
  const colors = new Float32Array(4 * count);
  colors.set(COLOUR);
  for (let filled = 4; filled < colors.length; filled *= 2) colors.copyWithin(filled, 0, filled);
  return [{ positions, colors, mode: "lines", depthTest: true }];
}

const batchesOf = rememberLast(
  (
    features: readonly FeatureRecord[],
    rollbackBefore: string | null,
    evaluation: EvaluationResult,
    hidden: OverlayScene["hiddenBodyIds"],
    isolated: OverlayScene["isolatedBodyIds"],
    transforms: BodyTransforms | null,
  ): OverlayBatches => {
    const isShown = (id: string) => !hidden.includes(id) && (isolated?.includes(id) ?? true);
    const steps = activeFeatures(features, rollbackBefore);
    return { surface: cosmeticThreadBatches(steps, evaluation, isShown, transforms), last: [] };
  },
);

export const cosmeticThreadsOverlay: ViewportOverlay = {
  id: "maker.cosmeticThreads",
  order: 150,
  batches({ hiddenBodyIds, isolatedBodyIds }) {
    const { features, rollbackBefore, evaluation, documentPreview, activeTool } = documentStore.getState();
    // While a tool works, the view shows the bodies at rest.
    const transforms = activeTool && activeTool.kind !== "pick" ? null : currentBodyTransforms();
    return batchesOf(
      features,
      rollbackBefore,
      documentPreview ?? evaluation,
      hiddenBodyIds,
      isolatedBodyIds,
      transforms,
    );
  },
  subscribe: (onChange) =>
    documentStore.subscribe(({ features, evaluation }, former) => {
      if (features !== former.features || evaluation !== former.evaluation) onChange();
    }),
};
