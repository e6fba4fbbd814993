/*
 * Holds the state of a plane while it is being set up. One flat shape serves the different modes:
 * each reads the fields it needs and turns them into a definition, while the fields of the others
 * keep their starting values.
 */
import type { PlaneDefinition } from "#foundation/model/feature-kinds/construction/construction-plane.ts";
import type { PointRef } from "#foundation/model/feature-kinds/construction/datum-point.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";

import type { DatumMode } from "../datum-mode.ts";
import type { MeshFacet } from "../mesh-datums/mesh-datums.ts";

export type PlaneDraft = Readonly<{
  kind: "constructionPlane";
  mode: PlaneDefinition["kind"];
  base: PlaneRef | null;
  axis: AxisRef | null;
  /**
   * Oldest first; the three-point mode keeps the last three.
   */
  points: readonly PointRef[];
  a: PlaneRef | null;
  b: PlaneRef | null;
  face: FaceRef | null;
  meshFacet: MeshFacet | null;
  /**
   * In millimetres along the normal of base; negative goes against it.
   */
  distance: number;
  /**
   * In degrees, about the axis for "angle" and around the cylinder for "tangent".
   */
  angle: number;
  flip: boolean;
}>;

export type PlaneMode = DatumMode<PlaneDraft, PlaneDefinition>;

const DEFAULT_PLANE_OFFSET = 10;
/**
 * A tangent draft starts at 0 instead.
 */
const DEFAULT_PLANE_ANGLE = 45;

/** The draft of another mode hands on its reference plane and its direction. */
export const newPlaneDraft = (mode: PlaneDraft["mode"], former?: PlaneDraft): PlaneDraft => ({
  kind: "constructionPlane",
  mode,
  base: former?.base ?? null,
  axis: null,
  points: [],
  a: null,
  b: null,
  face: null,
  meshFacet: null,
  distance: DEFAULT_PLANE_OFFSET,
  angle: mode === "tangent" ? 0 : DEFAULT_PLANE_ANGLE,
  flip: former?.flip ?? false,
});
