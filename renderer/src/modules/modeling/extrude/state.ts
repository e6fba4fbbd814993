import { MAX_TAPER_DEG, MIN_FEATURE_SIZE, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { BodyOperation } from "#foundation/model/feature-kinds/body-operation.ts";
import type { ExtrudeExtent, ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { sketchFeatureById } from "#foundation/model/sketch/sketch-feature-by-id.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

import { faceUnderSketchProfile, type Contact } from "../operation/face-under-profile.ts";
import { throughDepth } from "../operation/through-depth.ts";

import {
  bodiesInPath,
  bodyBeside,
  heightsOfTarget,
  type ExtentTarget,
  type ExtrudeOptions,
  type Extrusion,
} from "./reach.ts";

/** Pushes profiles along the normal of their plane. */
export interface ExtrudeTool extends RegisteredTool, Extrusion {
  readonly kind: "extrude";
  readonly operation: BodyOperation;
  /** The user chose the operation, so it no longer follows the distance. */
  readonly operationLocked: boolean;
  readonly targetBodyId?: string | undefined;
  /** Further bodies to cut. */
  readonly targetBodyIds?: readonly string[] | undefined;
  readonly contact: Contact | null;
}

export const isExtrudeTool = (tool: ActiveTool | null): tool is ExtrudeTool => tool?.kind === "extrude";

/** A profile that is drawn on a face starts as a cut right through the wall beneath it. */
export function startExtrude(
  profile: ExtrudeProfile,
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
): ExtrudeTool {
  const contact = contactOf(profile, features, evaluation);
  const depth = contact && profile.kind === "sketch" ? throughDepth(features, evaluation, profile, contact) : null;
  const distance = depth ?? 0;
  return {
    kind: "extrude",
    phase: depth === null ? "collectingReferences" : "preview",
    profile,
    distance,
    operation: contact ? operationOn(contact, distance) : "new",
    operationLocked: false,
    targetBodyId: contact?.bodyId,
    contact,
  };
}

function contactOf(
  profile: ExtrudeProfile,
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
): Contact | null {
  if (profile.kind === "face") return { bodyId: profile.face.bodyId, faceKey: profile.face.key, sign: 1 };
  const plane = sketchFeatureById(features, profile.featureId)?.plane;
  const face = plane?.kind === "face" ? plane.face : null;
  if (findSketch(evaluation, profile.featureId)) return faceUnderSketchProfile(evaluation, profile, face?.bodyId);
  // A sketch that was finished a moment ago.
  return face && { bodyId: face.bodyId, faceKey: face.key, sign: 1 };
}

/** Out of the face it adds, into it it cuts. */
const operationOn = ({ sign }: Contact, distance: number): BodyOperation =>
  (distance || 1) * sign > 0 ? "join" : "cut";

/** Until the user chooses an operation, it follows where the extrusion goes. */
export function withDistance(tool: ExtrudeTool, distance: number, evaluation: EvaluationResult): ExtrudeTool {
  if (!Number.isFinite(distance)) return tool;
  const moved: ExtrudeTool = { ...tool, distance, phase: "preview" };
  if (tool.operationLocked) return moved;
  if (tool.contact) return { ...moved, operation: operationOn(tool.contact, distance) };
  const [targetBodyId, ...targetBodyIds] = distance === 0 ? [] : bodiesInPath(moved, evaluation);
  return { ...moved, operation: targetBodyId === undefined ? "new" : "cut", targetBodyId, targetBodyIds };
}

/** Does the same to another profile; until the user has said something, that starts afresh. */
export function withProfile(
  tool: ExtrudeTool,
  profile: ExtrudeProfile,
  features: readonly FeatureRecord[],
  evaluation: EvaluationResult,
): ExtrudeTool {
  const fresh = startExtrude(profile, features, evaluation);
  if (tool.phase === "collectingReferences" && !tool.operationLocked) return fresh;
  const { contact, targetBodyId } = fresh;
  const moved = { ...tool, profile, contact, targetBodyId, targetBodyIds: undefined };
  return tool.operationLocked ? withOperation(moved, tool.operation) : withDistance(moved, tool.distance, evaluation);
}

/** So that a body that the extrusion only touches can be joined. */
const TOUCH_MM = 0.001;

/** What the user chose is done to the bodies that are in its way, however far it reaches now. */
export function withBodiesInPath(tool: ExtrudeTool, evaluation: EvaluationResult): ExtrudeTool {
  const { operation, operationLocked, contact, extentTarget: end } = tool;
  if (!operationLocked || operation === "new" || contact) return tool;
  if (operation === "join" && end) return { ...tool, targetBodyId: end.kind === "face" ? end.face.bodyId : end.bodyId };
  const [inPath, ...others] = bodiesInPath(tool, evaluation, operation === "join" ? TOUCH_MM : 0);
  const targetBodyId = inPath ?? (operation === "join" ? bodyBeside(tool, evaluation) : undefined);
  return targetBodyId === undefined
    ? tool
    : { ...tool, targetBodyId, targetBodyIds: operation === "cut" ? others : undefined };
}

/** Through everything only the way matters: a cut that would meet nothing turns round for what lies behind. */
export function towardsBodies(tool: ExtrudeTool, evaluation: EvaluationResult): ExtrudeTool {
  const { operation, extent, contact } = tool;
  if (operation !== "cut" || extent !== "throughAll") return tool;
  const meets = (way: ExtrudeTool): boolean => {
    const inPath = bodiesInPath(way, evaluation);
    return contact ? inPath.includes(contact.bodyId) : inPath.length > 0;
  };
  const turned = { ...tool, distance: -tool.distance };
  return !meets(tool) && meets(turned) ? turned : tool;
}

const FIRST_SECOND_SIDE_MM = 5;

/** An option without a value is taken away. */
export function withExtrudeOptions(tool: ExtrudeTool, options: ExtrudeOptions): ExtrudeTool {
  const merged: ExtrudeTool = { ...tool, ...options, phase: "preview" };
  const { extent = "distance", extentTarget, sides, distance, distance2, operation, contact } = merged;
  const secondSide = Math.max(MIN_FEATURE_SIZE, Math.abs(distance) || FIRST_SECOND_SIDE_MM);
  return {
    ...merged,
    ...(extentTarget && extent !== "toObject" && { extentTarget: undefined }),
    ...(sides === "two" && distance2 === undefined && { distance2: secondSide }),
    // The other extents take only their direction from the distance.
    ...(extent !== "distance" && distance === 0 && { distance: operation === "cut" && contact ? -contact.sign : 1 }),
  };
}

/** Goes up to what was clicked, and turns round for what lies on the other side of the profile. */
export function withExtentTarget(tool: ExtrudeTool, target: ExtentTarget, evaluation: EvaluationResult): ExtrudeTool {
  const aimed = withExtrudeOptions(tool, { extentTarget: target });
  const { distance, startOffset = 0 } = aimed;
  const heights = heightsOfTarget(aimed, target, evaluation);
  const isBehind = heights.length > 0 && heights.every((height) => (height - startOffset) * distance < 0);
  return isBehind ? withDistance(aimed, -distance, evaluation) : aimed;
}

/** A face joins or cuts by the way it is pushed, unless it intersects. */
export function withOperation(tool: ExtrudeTool, operation: BodyOperation): ExtrudeTool {
  if (tool.profile.kind === "face" && operation !== "intersect") {
    return { ...tool, operation: tool.distance < 0 ? "cut" : "join", operationLocked: false };
  }
  const chosen = { ...tool, operation, operationLocked: true, targetBodyIds: undefined };
  if (operation === "new") return { ...chosen, targetBodyId: undefined };
  return tool.contact ? { ...chosen, targetBodyId: tool.contact.bodyId } : chosen;
}

/** Too little to be seen or made. */
const NO_TAPER_DEG = 0.0005;

export function withTaper(tool: ExtrudeTool, degrees: number): ExtrudeTool {
  const taper = Math.min(MAX_TAPER_DEG, Math.max(-MAX_TAPER_DEG, degrees));
  return withExtrudeOptions(tool, { taper: Math.abs(taper) < NO_TAPER_DEG ? undefined : taper });
}

/** Null while it isn't known how far it goes. */
export function extrudePreviewFeature(tool: ExtrudeTool): ExtrudeFeature | null {
  const { profile, distance, operation, sides, targetBodyId, targetBodyIds = [] } = tool;
  const { distance2 = 0, startOffset = 0, taper = 0 } = tool;
  const extent = extentOf(tool);
  return (
    extent && {
      id: "__preview_extrude__",
      name: "Extrude (preview)",
      suppressed: false,
      kind: "extrude",
      profile,
      distance,
      operation,
      symmetric: sides === "symmetric",
      ...(targetBodyId !== undefined && { targetBodyId }),
      ...(operation === "cut" && targetBodyIds.length > 0 && { targetBodyIds }),
      ...(extent.kind !== "distance" && { extent }),
      ...(sides === "two" && distance2 > 0 && { distance2 }),
      ...(startOffset !== 0 && { startOffset }),
      ...(taper !== 0 && { taper }),
    }
  );
}

function extentOf({ extent: kind = "distance", extentTarget: target, distance }: ExtrudeTool): ExtrudeExtent | null {
  if (kind === "toObject") return target ? { kind, target } : null;
  return kind === "distance" && distance === 0 ? null : { kind };
}
