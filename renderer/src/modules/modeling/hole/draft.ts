import { round3 } from "#foundation/basics/math/round3.ts";
import { withFields, type FieldChanges } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { COUNTERSINK_ANGLE, type HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { sketchHoleCentres } from "#foundation/model/feature-kinds/modeling/holes/hole-centres.ts";
import { isPlanarFaceRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { drawingFrame } from "#foundation/model/references/face-frame.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { planePointNormal, type PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { selectedFaceRefs, selectedSketchIds } from "#store/tools/selected-references.ts";

import { pointPlacement } from "./placements.ts";
import {
  DEFAULT_HOLE_SIZE,
  holePresetLabel,
  presetDiameter,
  standardHead,
  type HoleHead,
  type HolePreset,
} from "./sizes.ts";

/** It always has a face and a hole, so there is a preview from the start. */
export interface HoleDraft
  extends
    FeatureDraft,
    HolePreset,
    HoleHead,
    Pick<HoleFeature, "face" | "placements" | "holeType" | "extent" | "diameter"> {
  readonly kind: "hole";
  /** The step names its size as a thread. */
  readonly cosmeticThread: boolean;
}

interface HolePlane extends PointAndNormal {
  /** In which the holes have their coordinates. */
  readonly frame: PlaneFrame;
}

/** As it is now, or as it was when the face was referred to. */
export function holePlane(evaluation: EvaluationResult, face: FaceRef): HolePlane | undefined {
  const plane = faceAnchor(evaluation, face) ?? planePointNormal({ kind: "face", face });
  return plane && { ...plane, frame: drawingFrame(face.signature, plane.normal, plane.point) };
}

export function createHoleDraft(source: DraftSource): DraftCreation<HoleDraft> {
  // The drawing may have gone along with its body; the holes have coordinates of their own.
  const asClicked = (face: FaceRef): FaceRef => faceRefAt(source.evaluation, face.bodyId, face.key, "exact") ?? face;
  const sketches = selectedSketchIds(source).flatMap((id) => sketchFeatureById(source.features, id) ?? []);
  const sketchFaces = sketches.flatMap(({ plane }) => (plane.kind === "face" ? asClicked(plane.face) : []));
  const face = [...selectedFaceRefs(source), ...sketchFaces].find(isPlanarFaceRef);
  const plane = face && holePlane(source.evaluation, face);
  if (!plane) {
    return {
      ok: false,
      reason: "Select a planar face (then click to place holes), or a sketch with points on a face.",
    };
  }
  const centres = sketches.flatMap(sketchHoleCentres);
  const draft: HoleDraft = {
    kind: "hole",
    face,
    placements: centres.length > 0 ? centres : [pointPlacement(plane.frame, plane.point)],
    holeType: "simple",
    extent: { kind: "through" },
    diameter: 0,
    size: DEFAULT_HOLE_SIZE,
    sizing: "clearanceNormal",
    cosmeticThread: false,
  };
  return { ok: true, draft: withFields(draft, resized(draft, {})) };
}

/** The choice with the sizes that follow from it; custom sizes stay as they were typed. */
export function resized(
  draft: HoleDraft,
  choice: Partial<Pick<HoleDraft, "holeType" | "size" | "sizing">>,
): FieldChanges<HoleDraft> {
  const chosen = { ...draft, ...choice };
  const diameter = presetDiameter(chosen);
  if (diameter === null) return choice;
  return {
    ...choice,
    diameter,
    counterboreDiameter: undefined,
    counterboreDepth: undefined,
    countersinkDiameter: undefined,
    countersinkAngle: undefined,
    ...standardHead(chosen.holeType, chosen.size, diameter),
  };
}

/** The head that the step gets: a hole of a custom size has none of its own until one is typed. */
export function holeHead(draft: HoleDraft): HoleHead {
  const wider = round3(1.8 * draft.diameter);
  const { counterboreDiameter = wider, counterboreDepth = draft.diameter } = draft;
  const { countersinkDiameter = wider, countersinkAngle = COUNTERSINK_ANGLE.default } = draft;
  switch (draft.holeType) {
    case "simple":
      return {};
    case "counterbore":
      return { counterboreDiameter, counterboreDepth };
    case "countersink":
      return { countersinkDiameter, countersinkAngle };
  }
}

export function holeOuterDiameter(draft: HoleDraft): number {
  const head = holeHead(draft);
  return head.counterboreDiameter ?? head.countersinkDiameter ?? draft.diameter;
}

export function holeFeature(draft: HoleDraft, { id, name }: StepIdentity): HoleFeature {
  const { kind, face, placements, holeType, diameter, extent } = draft;
  return {
    id,
    name,
    suppressed: false,
    kind,
    face,
    placements,
    holeType,
    diameter,
    extent,
    ...holeHead(draft),
    ...(draft.cosmeticThread && { thread: draft.size }),
    ...(draft.sizing !== "custom" && { preset: holePresetLabel(draft) }),
  };
}
