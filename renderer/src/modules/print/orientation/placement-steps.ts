/*
 * Prepares what placing a body needs: it finds the body and face, gathers what the ranking of
 * orientations works on, and wraps the resulting turn and shift in a transform step. Lookups
 * return either the value or a sentence that says why there is none, so callers must test for a
 * string before they go on.
 */
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { TransformFeature } from "#foundation/model/feature-kinds/modeling/transform.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";

import { selfSupportingFlanks } from "../analysis/thread-teeth.ts";

import type { OrientationInput } from "./rank-orientations.ts";
import { placeFaceDown } from "./turn-down.ts";

/** What the steps are called, before their number. */
export const PLACE_ON_PLATE = "Place on Plate";
export const ORIENT_FOR_PRINT = "Orient for Print";

/** The body, or why it can't be placed. */
export function placementBody(evaluation: EvaluationResult, bodyId: string): ResultBody | string {
  // Asked before the lookup, so that a reference mesh gets its own reason instead of "No body".
  if (isMeshBodyId(bodyId)) return "Reference meshes cannot be placed; only modelled bodies can.";
  return findBody(evaluation, bodyId) ?? `No body "${bodyId}".`;
}

/** What lays the face on the plate, or why nothing does. */
export function placeOnPlateValues(
  evaluation: EvaluationResult,
  bodyId: string,
  faceKey: string,
): TurnAndShift | string {
  const body = placementBody(evaluation, bodyId);
  if (typeof body === "string") return body;
  const face = findFace(body, faceKey);
  if (!face) return `No face "${faceKey}" on ${body.name}.`;
  if (face.surface !== "plane" || !face.normal) return "Pick a flat (planar) face to lay on the plate.";
  return placeFaceDown(body, face.normal);
}

export function orientationInput(body: ResultBody, features: readonly FeatureRecord[]): OrientationInput {
  const {
    mesh: { positions, normals, indices },
    min,
    max,
    faces,
  } = body;
  const names = new Map(features.map(({ id, name }) => [id, name]));
  const planarFaces = faces.flatMap(({ surface, normal, area, key }) => {
    if (surface !== "plane" || !normal) return [];
    // Of a key such as "part:side#2", the step id "part" becomes the step's name and the role
    // loses its number: a step called Block gives “Block side”. A step without a known name shows
    // its id.
    const [featureId = "", role] = key.split(":");
    const name = [names.get(featureId) ?? featureId, ...(role ? [role.replace(/#\d+$/u, "")] : [])].join(" ");
    return { down: normal, area, label: `Face “${name}” down` };
  });
  return { mesh: { positions, normals, indices }, min, max, planarFaces, selfSupporting: selfSupportingFlanks(body) };
}

/**
 * With copy false the step moves the body itself, so bodyId still names it afterwards.
 */
export function transformStep(bodyId: string, values: TurnAndShift, id: string, name: string): TransformFeature {
  const { dx, dy, dz, rx, ry, rz, pivot } = values;
  return { id, name, suppressed: false, kind: "transform", bodyId, dx, dy, dz, rx, ry, rz, pivot, copy: false };
}
