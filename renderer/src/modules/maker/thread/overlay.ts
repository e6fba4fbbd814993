/*
 * Draws threads that aren't modelled as helical lines in the viewport. Active thread steps become
 * helices on their cylinders, are moved to where the bodies are shown, and are written into one
 * shared batch of line segments. The last batch and the last colour array are remembered, so that
 * a redraw with the same input needn't build them again. Features and errors come from the
 * document store, bodies and their visibility from the scene.
 */
import { transformPoint4, type Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import type { OverlayBatches, OverlayScene, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch } from "#view/render/frame.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { isMakerStep } from "../maker-step.ts";

import { threadHelix, writeHelixLines, type Helix } from "./thread-lines.ts";

const COLOUR = [0.55, 0.6, 0.68, 1];

/** Most edits leave the number of points as it is. */
const colorsOf = rememberLast((count: number) => {
  // Four numbers for each point. The count must not be zero, as the first colour wouldn't fit; the
  // caller returns before that.
  const colors = new Float32Array(4 * count);
  colors.set(COLOUR);
  // Doubles the filled part on each pass: 4 numbers, then 8, then 16. The last copy is cut off at
  // the end of the array.
  for (let filled = 4; filled < colors.length; filled *= 2) colors.copyWithin(filled, 0, filled);
  return colors;
});

function movedHelix(helix: Helix, matrix: Matrix4): Helix {
  const moved = (point: Vec3): Vec3 => {
    const { x, y, z } = transformPoint4(matrix, point);
    return [x, y, z];
  };
  // A direction must not take up the matrix's translation, so the moved origin is subtracted. Only
  // `foot` is a place.
  const turned = (vector: Vec3): Vec3 => vecSub(moved(vector), moved([0, 0, 0]));
  return { ...helix, foot: moved(helix.foot), u: turned(helix.u), v: turned(helix.v), rise: turned(helix.rise) };
}

/** The lines of the threads that are only drawn, on the bodies that are shown and where these are. */
export function cosmeticThreadBatches(
  features: readonly FeatureRecord[],
  evaluation: Pick<EvaluationResult, "bodies" | "errors">,
  isShown: (bodyId: string) => boolean = () => true,
  transforms: BodyTransforms | null = null,
): readonly FlatBatch[] {
  const helices = features
    .filter((step) => isMakerStep(step, "thread"))
    .filter(({ id, modelled, suppressed }) => !modelled && !suppressed && evaluation.errors[id] === undefined)
    .filter(({ face }) => isShown(face.bodyId))
    .flatMap((step) => {
      // The helix is null when the face is gone or the size is unknown, and the empty array then
      // drops the step. Without a matrix the helix stays where it was measured.
      const [helix, matrix] = [threadHelix(step, evaluation, true), transforms?.get(step.face.bodyId)];
      return (helix && matrix ? movedHelix(helix, matrix) : helix) ?? [];
    });
  const count = helices.reduce((sum, helix) => sum + 2 * helix.count, 0);
  if (count === 0) return [];
  const positions = new Float32Array(3 * count);
  let at = 0;
  // The start is read before `at` moves on, so each helix fills its own stretch: 288 segments take
  // 1728 numbers.
  for (const helix of helices) writeHelixLines(helix, positions.subarray(at, (at += 6 * helix.count)));
  return [{ positions, colors: colorsOf(count), mode: "lines", depthTest: true }];
}

const batchesOf = rememberLast(
  (
    features: readonly FeatureRecord[],
    rollbackBefore: string | null,
    errors: EvaluationResult["errors"],
    bodies: EvaluationResult["bodies"],
    hidden: OverlayScene["hiddenBodyIds"],
    isolated: OverlayScene["isolatedBodyIds"],
    transforms: BodyTransforms | null,
  ): OverlayBatches => {
    // Hiding wins over isolating. Without an isolated list, whatever isn't hidden is shown.
    const isShown = (id: string) => !hidden.includes(id) && (isolated?.includes(id) ?? true);
    const steps = activeFeatures(features, rollbackBefore);
    return { surface: cosmeticThreadBatches(steps, { errors, bodies }, isShown, transforms), last: [] };
  },
);

export const cosmeticThreadsOverlay: ViewportOverlay = {
  id: "maker.cosmeticThreads",
  order: 150,
  batches({ bodies, transforms, bodiesAtRest = bodies, hiddenBodyIds, isolatedBodyIds }) {
    const { features, rollbackBefore, evaluation, documentPreview } = documentStore.getState();
    const { errors } = documentPreview ?? evaluation;
    return batchesOf(features, rollbackBefore, errors, bodiesAtRest, hiddenBodyIds, isolatedBodyIds, transforms);
  },
  subscribe: (onChange) =>
    documentStore.subscribe(({ features, evaluation }, former) => {
      // Compared by identity: a store change that leaves both objects in place causes no redraw
      // from here.
      if (features !== former.features || evaluation !== former.evaluation) onChange();
    }),
};
