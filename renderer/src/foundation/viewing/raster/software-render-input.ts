import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyMesh, ResultEdge } from "#foundation/model/evaluation/result-body.ts";

import type { CameraPose } from "../camera/camera-pose.ts";
import type { PlaneEquation } from "../section/section-plane.ts";

import type { RenderBackground, Rgb } from "./colours.ts";

export interface Tint {
  readonly color: Rgb;
  /** From 0, which changes nothing, to 1. */
  readonly amount: number;
}

/** What stands out on a body. Faces and edges are named by their place in the body's lists. */
export interface BodyMarks {
  readonly tint?: Tint | undefined;
  /** On top of the body's own. */
  readonly faceTints?: ReadonlyMap<number, Tint> | undefined;
  readonly accentEdges?: readonly number[] | undefined;
}

export interface SoftwareRenderBody extends BodyMarks {
  readonly id: string;
  /** "#RRGGBB". */
  readonly color: string;
  /** Of the faces that have one of their own. */
  readonly faceColours?: ReadonlyMap<number, string> | undefined;
  /** From 0, unseen, to 1, which is usual. */
  readonly opacity?: number | undefined;
  readonly mesh: BodyMesh;
  /** All of its faces are turned outwards: while they leave no gap, none is seen from behind. */
  readonly isSolid?: boolean | undefined;
  readonly edges: readonly Pick<ResultEdge, "segments">[];
}

/** Lines and places that show through everything. */
export interface RenderMarker {
  readonly color: Rgb;
  /** Six numbers for each segment. */
  readonly lines?: readonly Float32Array[] | undefined;
  /** With a cross at both ends and a ring around the middle. */
  readonly segments?: readonly (readonly [Vec3, Vec3])[] | undefined;
  readonly points?: readonly Vec3[] | undefined;
}

export type RenderMode = "shaded" | "shadedEdges" | "wireframe" | "xray";

export interface SoftwareRenderInput {
  /** In pixels. */
  readonly width: number;
  readonly height: number;
  /** How many times finer, along each side, the picture is drawn than it comes out: up to 3. */
  readonly supersample?: number | undefined;
  readonly pose: CameraPose;
  readonly mode: RenderMode;
  readonly background: RenderBackground;
  /** Takes away the points with p · normal > offset. */
  readonly clip?: PlaneEquation | null | undefined;
  /** Leaves only what the plane cuts; with "background" also the outlines of what lies behind. */
  readonly sectionOnly?: "cut" | "background" | undefined;
  readonly axes?: boolean | undefined;
  readonly markers?: readonly RenderMarker[] | undefined;
  readonly bodies: readonly SoftwareRenderBody[];
}
