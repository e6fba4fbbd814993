/*
 * Holds the state of the comparison panel: the chosen pair, the tolerance, how the heat map is
 * drawn, the progress of a run and the last result. From it follow the deviation that gets the
 * strongest colour and whether the result still fits the document. The second rests on
 * computedFor, which keeps the compared meshes as objects.
 */
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { placedMesh } from "#foundation/model/reference-mesh/display-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { referenceMeshById } from "#store/document/reference-mesh-by-id.ts";
import { createStore } from "#store/observable.ts";

import { DEFAULT_TOLERANCE } from "./engine/compare-limits.ts";
import type { CompareResult } from "./engine/compare-types.ts";

export const COMPARE_PANEL = "compareMesh";

export interface CompareMeshState {
  readonly open: boolean;
  readonly bodyId: string | null;
  readonly meshId: string | null;
  readonly tolerance: number;
  /** What the colours reach up to. */
  readonly scale: "tolerance" | "auto" | "custom";
  /**
   * Counts only while scale is "custom".
   */
  readonly customRange: number;
  /** What the heat map is drawn on. */
  readonly heat: "body" | "mesh" | "both" | "off";
  readonly status: "idle" | "running" | "ready" | "error";
  readonly fraction: number;
  readonly label: string;
  readonly error: string | null;
  readonly result: CompareResult | null;
  /** The very meshes that were shown when the result was computed. */
  readonly computedFor: { readonly bodyMesh: IndexedMesh; readonly mesh: IndexedMesh } | null;
}

export const compareMeshStore = createStore<CompareMeshState>(() => ({
  open: false,
  bodyId: null,
  meshId: null,
  tolerance: DEFAULT_TOLERANCE,
  scale: "tolerance",
  customRange: 0.5,
  heat: "body",
  status: "idle",
  fraction: 0,
  label: "",
  error: null,
  result: null,
  computedFor: null,
}));

/** The deviation that gets the strongest colour. */
export function heatRange({ scale, customRange, tolerance, result }: CompareMeshState): number {
  // A custom range of zero or less is raised to 0.0001, so the range stays above zero.
  if (scale === "custom") return Math.max(0.0001, customRange);
  // With a tolerance of 0.2 and a Hausdorff distance of 0.9, "auto" gives 0.9 and "tolerance"
  // gives 0.4. Without a result "auto" gives 0.4 too.
  return scale === "auto" && result ? Math.max(tolerance, result.hausdorff) : 2 * tolerance;
}

/**
 * Meshes are compared by identity: a rebuilt body counts as changed even if its shape is the same,
 * and a deleted body or mesh makes the result stale. Without a result nothing is stale.
 */
export function isCompareStale(state: CompareMeshState, document: DocumentState): boolean {
  const { result, computedFor, bodyId, meshId, tolerance } = state;
  if (!result || !computedFor || bodyId === null || meshId === null) return false;
  const mesh = referenceMeshById(meshId, document);
  return (
    result.tolerance !== tolerance ||
    findBody(document.evaluation, bodyId)?.mesh !== computedFor.bodyMesh ||
    !mesh ||
    placedMesh(mesh) !== computedFor.mesh
  );
}
