import type { DetectedCylinder } from "#foundation/geometry/triangles/cylinders/find-cylinders.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { MeshRepairStats } from "./repair-mesh.ts";
import type { SnapReport } from "./snap-to-planes.ts";

export interface MeshSolidRequest {
  readonly repair: boolean;
  /** In millimetres; null merges only triangles that lie exactly in one plane. */
  readonly planarTolerance: "auto" | number | null;
  readonly cylinders: boolean;
}

export const MESH_TO_SOLID_DEFAULTS: MeshSolidRequest = { repair: true, planarTolerance: "auto", cylinders: true };

export interface MeshSolidCheck {
  readonly triangles: number;
  readonly degenerate: number;
  /** Triangles that were turned to agree with their neighbours. */
  readonly flipped: number;
  /** The whole mesh was inside out. */
  readonly inverted: boolean;
  readonly volume: number;
  /** How many the solid will have, about. */
  readonly faces: number;
}

export interface MeshSolidReport {
  readonly repair: MeshRepairStats | null;
  readonly snap: SnapReport | null;
  readonly cylinders: readonly Pick<DetectedCylinder, "kind" | "radius" | "length" | "axis" | "origin">[];
  readonly cylinderTriangles: readonly number[];
}

export interface MeshSolidPreparation {
  /** One closed surface that faces outwards. The triangles that fill holes come last. */
  readonly mesh: IndexedMesh;
  readonly check: MeshSolidCheck;
  readonly report: MeshSolidReport;
  /** What it was prepared with. */
  readonly options: MeshSolidRequest & { readonly planarTolerance: number | null };
}
