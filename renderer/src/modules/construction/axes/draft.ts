/*
 * Defines what the axis tool gathers while the user picks, and the type its modes share. One flat
 * record has room for the inputs of all modes, of which a new draft keeps only the flip.
 */
import type { AxisDefinition } from "#foundation/model/feature-kinds/construction/construction-axis.ts";
import type { PointRef } from "#foundation/model/feature-kinds/construction/datum-point.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";

import type { DatumMode } from "../datum-mode.ts";
import type { MeshCylinder } from "../mesh-datums/mesh-datums.ts";

export type AxisDraft = Readonly<{
  kind: "constructionAxis";
  /**
   * Uses the same names as the `kind` of the finished definition.
   */
  mode: AxisDefinition["kind"];
  edge: EdgeRef | null;
  /**
   * Oldest first; the two-point mode keeps at most two.
   */
  points: readonly PointRef[];
  face: FaceRef | null;
  /**
   * First and second plane of the intersection mode.
   */
  a: PlaneRef | null;
  b: PlaneRef | null;
  meshCylinder: MeshCylinder | null;
  flip: boolean;
}>;

export type AxisMode = DatumMode<AxisDraft, AxisDefinition>;

/** The draft of another mode hands on its direction. */
export const newAxisDraft = (mode: AxisDraft["mode"], former?: AxisDraft): AxisDraft => ({
  kind: "constructionAxis",
  mode,
  edge: null,
  points: [],
  face: null,
  a: null,
  b: null,
  meshCylinder: null,
  flip: former?.flip ?? false,
});
