/*
 * Turns the current selection into the draft of a rotation and the finished draft into a step.
 * Selected items are sorted into targets and at most one axis, so an edge or a lone construction
 * axis is read as what to turn about. If the selection holds no axis, a default is placed through
 * the targets. Care is taken that nothing is listed twice, as a whole and as one of its parts,
 * because it would then be turned twice.
 */
import { nonEmpty, withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { imagePlaneOf } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import type { RotateAxisFeature, SketchRegions } from "#foundation/model/feature-kinds/modeling/rotate-axis.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import { isStraightOrRound } from "#foundation/model/references/face-and-edge-refs.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import {
  selectedDatumRefs,
  selectedEdgeRefs,
  selectedFaceRefs,
  selectedOfKind,
  selectedWholeBodyIds,
  selectedWorldAxis,
} from "#store/tools/selected-references.ts";
import type { TwoStepDraft } from "#store/tools/two-steps.ts";

import { axisThroughTargets, hasTargets, toggleSketchRegion, type RotateTargets } from "./targets.ts";

/**
 * Targets, axis and angle as in the step, plus the progress of the two-step tool.
 */
export interface RotateDraft extends TwoStepDraft, RotateTargets, Pick<RotateAxisFeature, "axis" | "angle" | "copy"> {
  readonly kind: "rotateAxis";
}

/** Faces and edges stay on their bodies, so they can't turn far. */
export const FACE_TURN_DEG = 15;

const NO_TARGETS =
  "Select what to rotate — bodies, faces, sketches or profiles, construction planes, images — and optionally an edge as the axis.";

export function createRotateDraft(source: DraftSource): DraftCreation<RotateDraft> {
  // The first edge is the axis. A second one makes the axis unclear, and the tool refuses below.
  const [edge, anotherEdge] = selectedEdgeRefs(source);
  const datums = selectedDatumRefs(source);
  const axes = datums.filter((datum) => "line" in datum);
  // A single construction axis serves as the axis if no edge does. With an edge, or with two
  // construction axes, all of them are things to rotate.
  const datumAxis = axes.length === 1 && !edge ? axes[0] : undefined;
  // The datum used as the axis must not turn about itself, so it is left out of the targets.
  const datumIds = datums.filter((datum) => datum !== datumAxis).map(({ featureId }) => featureId);
  const targets = withFields(selectedTargets(source, edge !== undefined), { datumIds: nonEmpty(datumIds) });
  if (!hasTargets(targets) || anotherEdge) return { ok: false, reason: NO_TARGETS };
  if (edge && !isStraightOrRound(edge.signature)) {
    return { ok: false, reason: "The axis must be a straight or circular edge." };
  }
  // In order of precedence: the edge, the lone construction axis, a selected world axis and last
  // the default. The edge has passed the check for a straight or round shape above, so it has a
  // line to turn about.
  const axis: AxisRef = edge
    ? { kind: "edge", edge }
    : (datumAxis ?? selectedWorldAxis(source) ?? defaultAxis(targets, source.evaluation));
  // Faces are among the targets only if their bodies don't turn as a whole, so bodies, sketches
  // and the like start with a quarter turn.
  const angle = targets.faces ? FACE_TURN_DEG : 90;
  return { ok: true, draft: { kind: "rotateAxis", ...targets, axis, angle, copy: false, step: 1 } };
}

function selectedTargets(source: DraftSource, hasEdge: boolean): RotateTargets {
  // With an edge and no whole body selected, the selected faces are read as their bodies, each
  // listed once even if several of its faces are selected.
  const [whole, faces] = [selectedWholeBodyIds(source), selectedFaceRefs(source)];
  // A face and a hinge: the face stands for its body.
  const bodyIds = whole.length === 0 && hasEdge ? [...new Set(faces.map(({ bodyId }) => bodyId))] : whole;
  const profiles = selectedOfKind(source, "sketchProfile");
  // A profile without a region key stands for its whole sketch, and so does any selected curve.
  const sketches = [
    ...profiles.filter(({ regionKey }) => regionKey === undefined),
    ...selectedOfKind(source, "sketchCurve"),
  ];
  const sketchIds = [...new Set(sketches.map(({ featureId }) => featureId))];
  // Regions of a sketch that turns as a whole are skipped. The others are gathered by sketch: two
  // regions of one sketch are handed on one after the other with the same feature id.
  const sketchRegions = profiles.reduce<readonly SketchRegions[]>(
    (held, { featureId, regionKey }) =>
      regionKey === undefined || sketchIds.includes(featureId) ? held : toggleSketchRegion(held, featureId, regionKey),
    [],
  );
  // Selected steps count here only if they are reference images; others are passed over.
  const stepIds = selectedOfKind(source, "feature").map(({ featureId }) => featureId);
  // The body ids are set even when empty, while the other lists go through `nonEmpty`. Faces whose
  // body is already turning are dropped.
  return withFields<RotateTargets>(
    { bodyIds },
    {
      sketchIds: nonEmpty(sketchIds),
      faces: nonEmpty(faces.filter(({ bodyId }) => !bodyIds.includes(bodyId))),
      imageIds: nonEmpty(stepIds.filter((id) => imagePlaneOf(source.features, id))),
      sketchRegions: nonEmpty(sketchRegions),
    },
  );
}

/** Upright, unless single profiles turn, which have to stay in their plane. */
function defaultAxis(targets: RotateTargets, evaluation: EvaluationResult): AxisRef {
  // The sketch of the first single profile decides the axis, as that profile can only turn about
  // the normal of its plane.
  const sketchId = targets.sketchRegions?.[0]?.featureId;
  // Without single profiles both parts are 0, which leads to Z below.
  const [x, y] = (sketchId === undefined ? undefined : findSketch(evaluation, sketchId)?.frame.normal) ?? [0, 0];
  // A normal of (0, 1, 0) gives Y, and one of (1, 0, 0) gives X. A slanted normal such as (0, 0.7,
  // 0.7) matches neither and falls back to Z.
  const unlessX = Math.abs(y) > 0.999 ? "Y" : "Z";
  return axisThroughTargets(Math.abs(x) > 0.999 ? "X" : unlessX, targets, evaluation);
}

export function rotateStep(draft: RotateDraft, identity: StepIdentity): RotateAxisFeature {
  // The progress of the tool is no part of the model, so it is removed before the rest is stored.
  const { step: _step, ...fields } = draft;
  return { ...identity, suppressed: false, ...fields };
}
