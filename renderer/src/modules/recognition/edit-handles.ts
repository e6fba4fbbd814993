/*
 * Plans Offset Face steps through which the sizes of holes, pockets and bosses can be edited while
 * the imported geometry stays. planEditHandles evaluates the history as it was when the body was
 * made and resolves face references there. It then asks handlesOf what each feature offers and
 * puts a step header on every answer. A feature that yields nothing is reported as skipped and
 * does not fail the plan.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { faceRefAt, findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { OffsetFaceFeature } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import {
  faceKeysOf,
  isArrangement,
  type RecognitionResult,
  type RecognizedFeature,
} from "./finders/recognized-feature.ts";
import { onlyOf } from "./geometry/groups.ts";
import { historyUpTo, stepHeaders, stepSize } from "./new-steps.ts";
import type { RecognitionOptions, RecognitionServices } from "./services.ts";

export interface HandlePlan {
  readonly steps: readonly FeatureRecord[];
  /**
   * Holds only features with at least one step, so a lookup can give undefined.
   */
  readonly stepsByFeature: Readonly<Record<string, readonly string[]>>;
  /** Ids of the features that got no handle. */
  readonly skipped: readonly string[];
}

/**
 * A step without its header: planEditHandles adds the id and the name, so handlesOf needs no
 * services.
 */
interface Handle {
  readonly label: string;
  readonly fields: Pick<OffsetFaceFeature, "faces" | "mode" | "distance" | "opposite">;
}

function handlesOf(
  { kind, label, data }: RecognizedFeature,
  singleFace: (faces: readonly number[]) => FaceRef | null,
): Handle[] {
  // Gives an empty list instead of null when no single face is found, so results can be spread
  // together.
  const diameterHandle = (name: string, faces: readonly number[], diameter: number): Handle[] => {
    const face = singleFace(faces);
    return face ? [{ label: name, fields: { faces: [face], mode: "diameter", distance: stepSize(diameter) } }] : [];
  };
  if (data.kind === "hole") {
    const { counterbore: wide } = data;
    const bore = diameterHandle(label, data.wallFaces, data.diameter);
    // If the bore itself has no handle, the counterbore gets none either, and the whole hole
    // counts as skipped.
    if (!wide || bore.length === 0) return bore;
    return [...bore, ...diameterHandle(`Counterbore Ø${formatMm(wide.diameter)}`, wide.faces, wide.diameter)];
  }
  // The total mode measures from an opposite face, so a prism without a base face has no depth to
  // edit.
  if (data.kind !== "prism" || data.baseFace === null) return [];
  const [cap, opposite, [side]] = [singleFace([data.capFace]), singleFace([data.baseFace]), data.loop];
  if (!cap || !opposite) return [];
  // A boss gets a diameter only if its first side is an arc: with r = 5 the handle is named Ø10. A
  // boss with other walls besides the arc is sorted out by singleFace, as its walls don't come
  // down to one face.
  return [
    {
      label: `${kind === "pocket" ? "Pocket depth" : "Boss height"} ${formatMm(data.depth)}`,
      fields: { faces: [cap], mode: "total", distance: stepSize(data.depth), opposite },
    },
    ...(kind === "boss" && side?.kind === "arc"
      ? diameterHandle(`Boss Ø${formatMm(2 * side.r)}`, data.walls, 2 * side.r)
      : []),
  ];
}

/** Offset Face steps at the sizes that the features have: they change nothing until they are edited. */
export async function planEditHandles(
  recognition: RecognitionResult,
  features: readonly FeatureRecord[],
  services: RecognitionServices,
  include: RecognitionOptions["include"],
): Promise<HandlePlan> {
  const { bodyId, createdBy } = recognition;
  // Later steps may have changed or consumed the body, so references are taken from the state
  // right after the step that made it.
  const imported = await services.evaluate(historyUpTo(features, createdBy));
  const header = stepHeaders(features, services);
  const singleFace = (faces: readonly number[]): FaceRef | null => {
    // A handle needs one face to act on; faces that don't come down to one key give none.
    const key = onlyOf(faceKeysOf(recognition, faces));
    return key === undefined ? null : faceRefAt(imported, bodyId, key, "exact");
  };
  const stepOf = ({ label, fields }: Handle): OffsetFaceFeature => ({
    ...header("offsetFace", `${label} (edit)`),
    ...fields,
  });
  // If include is null, the optional call gives undefined, which is not false, so every feature
  // stays. Patterns and other arrangements are left out altogether and don't show up as skipped.
  // Without the body in the evaluation, all three lists are empty.
  const planned = (findBody(imported, bodyId) ? recognition.features : [])
    .filter((feature) => !isArrangement(feature) && include?.has(feature.id) !== false)
    .map((feature) => ({
      id: feature.id,
      steps: handlesOf(feature, singleFace).map(stepOf),
    }));
  return {
    steps: planned.flatMap(({ steps }) => steps),
    stepsByFeature: Object.fromEntries(
      planned.filter(({ steps }) => steps.length > 0).map(({ id, steps }) => [id, steps.map((step) => step.id)]),
    ),
    skipped: planned.filter(({ steps }) => steps.length === 0).map(({ id }) => id),
  };
}
