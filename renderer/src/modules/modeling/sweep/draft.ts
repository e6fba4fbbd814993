/*
 * Starts a sweep from the selection and turns the finished draft into a step. The draft needs one
 * profile and takes its path from selected edges, else from sketch curves, else from a straight
 * line it makes up. The options stay unset at the start and are carried over to the step when it
 * is made.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { evaluatedRegions, profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { operationFields, type OperationDraft } from "#store/tools/draft-operation.ts";
import type { DraftCreation, DraftSource, StepIdentity } from "#store/tools/draft-tool.ts";
import { profilesFromSelection, selectedEdgeRefs, selectedSketchCurves } from "#store/tools/selected-references.ts";

import { pointAlong } from "../axes-and-planes/about-axis.ts";
import { autoOperation } from "../operation/auto-operation.ts";
import { modelInSight } from "../operation/model-in-sight.ts";

import { areaCentre } from "./area-centre.ts";

/**
 * The options have the step's own types, so they pass into it unconverted.
 */
export interface SweepDraft
  extends
    OperationDraft,
    Pick<SweepFeature, "profile" | "path" | "orientation" | "twist" | "scale" | "corner" | "profilePosition"> {
  readonly kind: "sweep";
}

/**
 * How far a made-up path runs.
 */
const STRAIGHT_PATH_MM = 20;

export function createSweepDraft(source: DraftSource): DraftCreation<SweepDraft> {
  // A second profile is refused, not ignored.
  const [profile, another] = profilesFromSelection(source);
  if (!profile || another)
    return { ok: false, reason: "Select one sketch profile or planar face, then the path edges." };
  // Null here means that neither edges nor curves were selected and the profile has no outline.
  const path = firstPath(source, profile);
  if (!path) return { ok: false, reason: "The profile is not evaluated yet." };
  return {
    ok: true,
    draft: { kind: "sweep", profile, path, ...autoOperation(modelInSight(source), [profile]) },
  };
}

function firstPath(source: DraftSource, profile: ExtrudeProfile): PathRef | null {
  const edges = selectedEdgeRefs(source);
  if (edges.length > 0) return { kind: "edges", edges };
  const curves = selectedSketchCurves(source);
  if (curves) return { kind: "sketchCurves", ...curves };
  const outline = profileOutline(source.evaluation, profile);
  if (!outline) return null;
  const { center, normal } = outline;
  // Falls back to the outline's centre for a face, for several regions or for an area of 0.
  const start = centreOfRegion(source.evaluation, profile, normal) ?? center;
  // From [0, 0, 0] with the normal [0, 0, 1], the path ends at [0, 0, 20].
  return { kind: "line", start, end: pointAlong(start, normal, STRAIGHT_PATH_MM) };
}

/** Of a sketch's single region, where the stored centre is only some point in it; that of a face is exact. */
function centreOfRegion(evaluation: EvaluationResult, profile: ExtrudeProfile, normal: Vec3): Vec3 | null {
  const regions = profile.kind === "sketch" ? evaluatedRegions(evaluation, profile)?.regions : undefined;
  const [region, another] = regions ?? [];
  // With two or more regions there is no single middle, so the caller's fallback applies.
  return region && !another ? areaCentre(region.outline, normal) : null;
}

export function sweepStep(draft: SweepDraft, identity: StepIdentity): SweepFeature {
  const { kind, profile, path, orientation, twist, scale, corner, profilePosition } = draft;
  // Required fields go in directly; the optional ones follow separately, as they may be undefined.
  const step: SweepFeature = { ...identity, suppressed: false, kind, profile, path, ...operationFields(draft) };
  return withFields(step, { orientation, twist, scale, corner, profilePosition });
}
