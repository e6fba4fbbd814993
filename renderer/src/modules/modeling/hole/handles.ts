/*
 * Builds the chips, the depth arrow and the guide lines with which a hole draft is shown and
 * edited on its face. Positions come from the evaluated model on each call. Each handle carries an
 * `apply` that returns a changed draft, from which the handles are then built anew.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecAdd, vecNegate, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceAnchor } from "#foundation/model/evaluation/face-anchor.ts";
import { COUNTERSINK_ANGLE } from "#foundation/model/feature-kinds/modeling/hole.ts";
import { frameFromNormal, planePoint } from "#foundation/model/references/plane-frame.ts";
import { crosshairLines } from "#store/tools/crosshair-lines.ts";
import type { DraftGuides, DraftHandle } from "#store/tools/draft-tool.ts";
import { HANDLE_REACH, positiveSize } from "#store/tools/handle-sizes.ts";

import { NO_GUIDES } from "../axes-and-planes/about-axis.ts";

import { holeHead, holeOuterDiameter, holePlane, type HoleDraft } from "./draft.ts";
import { holePlacementPoint } from "./placements.ts";

type HoleHandle = DraftHandle<HoleDraft>;

/**
 * The keys are the draft's own fields, to which `sizeChip` writes; the ids only name the handles.
 */
const SIZE_CHIPS = {
  diameter: { id: "diameter", label: "Hole diameter", prefix: "Ø" },
  counterboreDiameter: { id: "cboreDiameter", label: "Counterbore diameter", prefix: "CB Ø" },
  counterboreDepth: { id: "cboreDepth", label: "Counterbore depth", prefix: "CB depth" },
  countersinkDiameter: { id: "csinkDiameter", label: "Countersink diameter", prefix: "CS Ø" },
} as const;

/** They stand at the first hole; the diameter comes first, so it takes what is typed. */
export function holeHandles(
  draft: HoleDraft,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): readonly HoleHandle[] {
  // `holePlane` alone would fall back on the face as it was once referred to. Asking `faceAnchor`
  // first keeps handles away from a face that the evaluation no longer has.
  const plane = faceAnchor(evaluation, draft.face) && holePlane(evaluation, draft.face);
  const [first] = draft.placements;
  const centre = plane && first && holePlacementPoint(evaluation, features, plane.frame, first);
  if (!centre) return [];
  // Lifts the chips 0.5 off the face; the depth arrow starts from the centre itself.
  const above = { ...frameFromNormal(plane.normal, centre), origin: vecAdd(centre, vecScale(plane.normal, 0.5)) };
  // Rows stand 9 beyond the widest rim, on the side away from the diameter chip, and 6 apart. For
  // a head of Ø 18 that is 9 + 9 = 18 from the centre.
  const row = (index: number): Vec3 => planePoint(above, -(holeOuterDiameter(draft) / 2 + 9), -6 * index);
  // Includes the sizes that follow from the diameter, so a custom counterbore on Ø 5 shows Ø 9 and
  // a depth of 5 before either is typed.
  const head = holeHead(draft);
  // Counterbore and countersink can share the rows, because a hole has at most one of these heads.
  return [
    ...sizeChip("diameter", draft.diameter, planePoint(above, draft.diameter / 2 + HANDLE_REACH, 0)),
    ...(draft.extent.kind === "blind" ? [depthArrow(draft.extent.depth, centre, plane.normal)] : []),
    ...sizeChip("counterboreDiameter", head.counterboreDiameter, row(0)),
    ...sizeChip("counterboreDepth", head.counterboreDepth, row(1)),
    ...sizeChip("countersinkDiameter", head.countersinkDiameter, row(0)),
    ...(head.countersinkAngle === undefined ? [] : [angleChip(head.countersinkAngle, row(1))]),
  ];
}

/** None for a size that this type of hole lacks. */
function sizeChip(field: keyof typeof SIZE_CHIPS, value: number | undefined, at: Vec3): readonly HoleHandle[] {
  if (value === undefined) return [];
  // A size set by hand makes the sizing custom, after which `holeFeature` no longer stores a
  // preset label.
  const apply: HoleHandle["apply"] = (draft, size) =>
    withFields(draft, { [field]: positiveSize(size), sizing: "custom" });
  return [{ kind: "chip", ...SIZE_CHIPS[field], unit: "mm", value, at, apply }];
}

/**
 * Points into the body, against the face's normal. A shallow hole still gets an arrow of
 * `HANDLE_REACH`, so its drawn length may exceed its value.
 */
const depthArrow = (value: number, centre: Vec3, normal: Vec3): HoleHandle => ({
  kind: "linear",
  id: "depth",
  label: "Hole depth",
  unit: "mm",
  value,
  base: centre,
  dir: vecNegate(normal),
  length: Math.max(value, HANDLE_REACH),
  snap: { zero: centre, start: false, min: 0.01 },
  // Leaves `sizing` alone, as the depth is no part of a preset.
  apply: (draft, depth) => withFields(draft, { extent: { kind: "blind", depth: positiveSize(depth) } }),
});

const angleChip = (value: number, at: Vec3): HoleHandle => ({
  kind: "chip",
  id: "csinkAngle",
  label: "Countersink angle",
  prefix: "CS",
  unit: "deg",
  value,
  at,
  // An angle beyond the limits becomes the nearest one allowed.
  apply: (draft, angle) =>
    withFields(draft, { countersinkAngle: clamp(angle, COUNTERSINK_ANGLE.minimum, COUNTERSINK_ANGLE.maximum) }),
});

export function holeGuides(
  { face, placements, diameter }: HoleDraft,
  evaluation: EvaluationResult,
  features: readonly FeatureRecord[],
): DraftGuides {
  const plane = faceAnchor(evaluation, face) && holePlane(evaluation, face);
  if (!plane) return NO_GUIDES;
  // These axes only direct the crosshairs; the placements are read in `plane.frame`, in which
  // their coordinates were given.
  const { u, v } = frameFromNormal(plane.normal, plane.point);
  // The arms reach 1.5 past the rim, so 4 from the centre for Ø 5. A placement whose point can't
  // be found gets none, and the others are still drawn.
  const lines = placements.flatMap((placement) => {
    const centre = holePlacementPoint(evaluation, features, plane.frame, placement);
    return centre ? crosshairLines(centre, diameter / 2 + 1.5, [u, v]) : [];
  });
  return { lines, planes: [] };
}
