import { MAX_TAPER_DEG } from "#foundation/model/document/project-document.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

type ExtrudeOperation = "new" | "join" | "cut" | "intersect";

export interface ExtrudeOptions {
  readonly extent?: "distance" | "toObject" | "throughAll" | undefined;
  readonly extentTarget?:
    | { readonly kind: "face"; readonly face: FaceRef }
    | { readonly kind: "body"; readonly bodyId: string }
    | undefined;
  readonly sides?: "one" | "symmetric" | "two" | undefined;
  /** How far the second side goes. */
  readonly distance2?: number | undefined;
  readonly startOffset?: number | undefined;
  /** In degrees. */
  readonly taper?: number | undefined;
}

/** Pushes profiles along the normal of their plane. */
export interface ExtrudeTool extends RegisteredTool, ExtrudeOptions {
  readonly kind: "extrude";
  readonly profile: ExtrudeProfile;
  /** Negative against the normal. */
  readonly distance: number;
  readonly operation?: ExtrudeOperation;
  /** The user chose the operation, so it no longer follows the distance. */
  readonly operationLocked?: boolean;
  readonly targetBodyId?: string | undefined;
}

export const isExtrudeTool = (tool: ActiveTool | null): tool is ExtrudeTool => tool?.kind === "extrude";

export const withDistance = (tool: ExtrudeTool, distance: number): ExtrudeTool =>
  Number.isFinite(distance) ? { ...tool, distance, phase: "preview" } : tool;

const FIRST_SECOND_SIDE_MM = 5;
const MIN_SECOND_SIDE_MM = 0.1;

/** An option without a value is taken away. */
export function withExtrudeOptions(tool: ExtrudeTool, options: ExtrudeOptions): ExtrudeTool {
  const merged: ExtrudeTool = { ...tool, ...options, phase: "preview" };
  const { extent = "distance", extentTarget, sides, distance, distance2 } = merged;
  const secondSide = Math.max(MIN_SECOND_SIDE_MM, Math.abs(distance) || FIRST_SECOND_SIDE_MM);
  return {
    ...merged,
    ...(extentTarget && extent !== "toObject" && { extentTarget: undefined }),
    ...(sides === "two" && distance2 === undefined && { distance2: secondSide }),
    // The other extents take only their direction from the distance.
    ...(extent !== "distance" && distance === 0 && { distance: 1 }),
  };
}

/** A face joins or cuts by the way it is pushed, unless it intersects. */
export function withOperation(tool: ExtrudeTool, operation: ExtrudeOperation): ExtrudeTool {
  if (tool.profile.kind === "face" && operation !== "intersect") {
    return { ...tool, operation: tool.distance < 0 ? "cut" : "join", operationLocked: false };
  }
  return { ...tool, operation, operationLocked: true, ...(operation === "new" && { targetBodyId: undefined }) };
}

/** Too little to be seen or made. */
const NO_TAPER_DEG = 0.0005;

export function withTaper(tool: ExtrudeTool, degrees: number): ExtrudeTool {
  const taper = Math.min(MAX_TAPER_DEG, Math.max(-MAX_TAPER_DEG, degrees));
  return withExtrudeOptions(tool, { taper: Math.abs(taper) < NO_TAPER_DEG ? undefined : taper });
}
