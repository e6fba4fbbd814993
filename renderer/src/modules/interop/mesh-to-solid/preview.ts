/*
 * Turns the triangles of recognised cylinders and of filled holes into two coloured batches laid
 * just above the mesh. `batches` reads the analysis from the interop store, yields nothing until
 * its status is "ready", and then builds the geometry once for each preparation object.
 * `subscribe` reports a change only when the store's `meshSolid` is replaced, so other edits of
 * that store cause no redraw.
 */
import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { cornersOf, meshDiagonal, normalOf, pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch, Rgb } from "#view/render/frame.ts";

import { interopStore } from "../interop-store.ts";

import type { MeshSolidPreparation } from "./preparation/mesh-solid-preparation.ts";

export const PREVIEW_COLOURS = { exact: [0.15, 0.5, 0.95], filled: [0.96, 0.62, 0.04] } as const;

const OPACITY = 0.85;
/** Of the mesh's size. The marks stand off the mesh, whose vertices are not yet snapped as theirs are. */
const LIFT = 5e-4;
const NOTHING: OverlayBatches = { surface: [], last: [] };

/**
 * Keyed weakly, so the vertex arrays can be freed together with their preparation, and repeated
 * calls get the identical object back.
 */
const drawn = new WeakMap<MeshSolidPreparation, OverlayBatches>();

/** Marks the cylinders that become exact and the holes that are filled. */
export const meshSolidPreview: ViewportOverlay = {
  id: "interop.meshSolidPreview",
  order: 150,
  batches() {
    const analysis = interopStore.getState().meshSolid?.analysis;
    if (analysis?.status !== "ready") return NOTHING;
    const batches = drawn.get(analysis.prepared) ?? batchesOf(analysis.prepared);
    drawn.set(analysis.prepared, batches);
    return batches;
  },
  subscribe: (onChange) =>
    interopStore.subscribe((state, before) => {
      if (state.meshSolid !== before.meshSolid) onChange();
    }),
};

function batchesOf({ mesh, check, report }: MeshSolidPreparation): OverlayBatches {
  const lift = LIFT * meshDiagonal(mesh);
  const liftedCorners = (triangle: number): readonly number[] =>
    cornersOf(mesh, triangle).flatMap((vertex) =>
      vecAdd(pointOf(mesh, vertex), vecScale(normalOf(mesh, triangle), lift)),
    );
  // A triangle has three corners of four colour components, hence 12 values. `colour` has no index
  // 3, so each fourth value falls back to OPACITY.
  const batch = (triangles: readonly number[], colour: Rgb): FlatBatch => ({
    mode: "triangles",
    depthTest: true,
    positions: Float32Array.from(triangles.flatMap((triangle) => liftedCorners(triangle))),
    colors: new Float32Array(12 * triangles.length).map((_, at) => colour[at % 4] ?? OPACITY),
  });
  // Relies on the repair having put its triangles last: with 100 triangles of which 3 were added,
  // this gives 99, 98 and 97.
  const filled = Array.from({ length: report.repair?.addedTriangles ?? 0 }, (_, back) => check.triangles - 1 - back);
  const batches = [batch(report.cylinderTriangles, PREVIEW_COLOURS.exact), batch(filled, PREVIEW_COLOURS.filled)];
  return { surface: batches.filter(({ positions }) => positions.length > 0), last: [] };
}
