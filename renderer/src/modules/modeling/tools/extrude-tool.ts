import { MAX_TAPER_DEG } from "#foundation/model/document/project-document.ts";
import type { ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { ActiveTool, RegisteredTool } from "#store/tools/active-tool.ts";

interface ExtrudeOptions {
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
  readonly targetBodyId?: string;
}

export const isExtrudeTool = (tool: ActiveTool | null): tool is ExtrudeTool => tool?.kind === "extrude";

export const withDistance = (tool: ExtrudeTool, distance: number): ExtrudeTool =>
  Number.isFinite(distance) ? { ...tool, distance, phase: "preview" } : tool;

/** An option without a value is taken away. */
export const withExtrudeOptions = (tool: ExtrudeTool, options: ExtrudeOptions): ExtrudeTool => ({
  ...tool,
  ...options,
  phase: "preview",
});

/** Too little to be seen or made. */
const NO_TAPER_DEG = 0.0005;

export function withTaper(tool: ExtrudeTool, degrees: number): ExtrudeTool {
  const taper = Math.min(MAX_TAPER_DEG, Math.max(-MAX_TAPER_DEG, degrees));
  return withExtrudeOptions(tool, { taper: Math.abs(taper) < NO_TAPER_DEG ? undefined : taper });
}
