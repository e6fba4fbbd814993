/*
 * Turns an extrude feature into a change of the bodies in the evaluation state. The numbers are
 * checked first, then the profile is resolved to faces, the extent yields a span along their
 * normal and perhaps a trim, and the swept piece goes to the operation mode as the last step. An
 * extruded face takes a side path: it hands its name on to the end face, and its operation follows
 * from the sign of the distance.
 */
import { MAX_TAPER_DEG, MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { applyOperationMode, type OperationFeature } from "../apply-operation.ts";

import { extrudeExtent } from "./extent.ts";
import { extrudeBases } from "./extrude-bases.ts";
import { trimToObject } from "./trim.ts";
import { uniteProfiles } from "./unite-profiles.ts";

/** Pushes regions of a sketch, or a planar face of a body, along the normal of their plane. */
export function evaluateExtrude(feature: ExtrudeFeature, state: EvaluationState, context: KernelContext): void {
  const { id, profile, distance, taper = 0, extent, resultBodyName } = feature;
  // Written as a negated comparison so that NaN is refused too. Through All and To Object skip the
  // check because they use only the sign of the distance, with 0 counting as forwards.
  if ((extent?.kind ?? "distance") === "distance" && !(Math.abs(distance) >= MIN_FEATURE_SIZE)) {
    throw new FeatureError(`Extrude distance must be at least ${MIN_FEATURE_SIZE} mm in magnitude`);
  }
  if (!(Math.abs(taper) <= MAX_TAPER_DEG)) {
    throw new FeatureError(`Taper must be between -${MAX_TAPER_DEG}° and ${MAX_TAPER_DEG}°`);
  }
  const endName = profile.kind === "face" ? movedFaceName(context, state, profile.face) : undefined;
  const profiles = resolveProfiles(context, state, profile);
  const [first] = profiles;
  if (!first) throw new FeatureError("Nothing to extrude");

  // The first profile's plane stands for all of them, so the span is only right if the profiles
  // share one plane.
  const plane = { normal: first.normal, point: first.center };
  const { span, trim } = extrudeExtent(context, state, feature, {
    ...plane,
    outline: profiles.flatMap(({ outline }) => outline),
    faces: profiles.map(({ face }) => face),
  });
  const bases = uniteProfiles(context, profiles);
  const whole = extrudeBases(context, state, feature, bases, plane, span, endName);
  // A trim comes only with a To Object extent, whose span then overshoots the target by a margin
  // and has to be cut back.
  const piece = trim ? trimToObject(context, state, id, whole, trim) : whole;
  applyOperationMode(context, state, operationOf(feature), piece, {
    bodyName: resultBodyName ?? `Body ${state.createdCount + 1}`,
    missed: (target) => `Intersect: the extrusion does not overlap "${target}"; nothing would remain`,
    piece: "extrusion",
  });
}

/** A face that an extrusion moves on keeps its name. Whatever there is to warn of comes with its profile. */
function movedFaceName({ resolveFace }: KernelContext, state: EvaluationState, ref: FaceRef): FaceName {
  const { key, aliases, normal } = resolveFace(requireBody(state, ref.bodyId), ref, () => {}).geom;
  if (!normal) throw new FeatureError("Only planar faces can be extruded");
  return { key: stripDuplicateSuffix(key), aliases };
}

/** An extruded face changes its own body: outwards it adds to it, inwards it cuts. */
function operationOf(feature: ExtrudeFeature): OperationFeature {
  const { id, profile, distance, operation } = feature;
  if (profile.kind === "sketch") return feature;
  // A distance of -4 cuts and 4 joins, whatever the feature asks for, unless it asks to intersect.
  const outwards = distance < 0 ? "cut" : "join";
  return { id, operation: operation === "intersect" ? operation : outwards, targetBodyId: profile.face.bodyId };
}
