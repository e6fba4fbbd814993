import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { meshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import type { OverlayBatches, OverlayScene, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch } from "#view/render/frame.ts";

import { compareMeshStore, heatRange } from "../compare-store.ts";

import { heatLayer } from "./heat-layer.ts";

const listeners = new Set<() => void>();

function redraw(): void {
  for (const listener of listeners) listener();
}

const bodyLayer = heatLayer(redraw);
const meshLayer = heatLayer(redraw);
const answer = rememberLast(
  (onBody: readonly FlatBatch[], onMesh: readonly FlatBatch[], bodyId: string, meshId: string): OverlayBatches => ({
    surface: [...onBody, ...onMesh],
    last: [],
    seeThroughBodyIds: inFront(onBody.length > 0, onMesh.length > 0, bodyId, meshId),
  }),
);

/** Where one has too little, the other covers its colours. */
function inFront(isBodyPainted: boolean, isMeshPainted: boolean, bodyId: string, meshId: string): readonly string[] {
  if (isBodyPainted === isMeshPainted) return [];
  return [isBodyPainted ? meshId : bodyId];
}

/** What was rebuilt, moved or posed since it was compared is drawn with another mesh. */
const isShown = ({ bodies, hiddenBodyIds, isolatedBodyIds }: OverlayScene, id: string, mesh: IndexedMesh | undefined) =>
  bodies.some((body) => body.id === id && body.mesh === mesh) &&
  !hiddenBodyIds.includes(id) &&
  (isolatedBodyIds?.includes(id) ?? true);

/** Paints the deviations of the last comparison on the body and the mesh. */
export const compareHeatOverlay: ViewportOverlay = {
  id: "measure.compareHeat",
  order: 120,
  batches(scene) {
    const state = compareMeshStore.getState();
    const { result, computedFor, heat } = state;
    const [bodyId, meshId] = [state.bodyId ?? "", meshBodyId(state.meshId ?? "")];
    const onBody = (heat === "body" || heat === "both") && isShown(scene, bodyId, computedFor?.bodyMesh);
    const onMesh = (heat === "mesh" || heat === "both") && isShown(scene, meshId, computedFor?.mesh);
    const scale = [result?.tolerance ?? 0, heatRange(state)] as const;
    // Also asked when there is nothing to draw, so that they let go of what they hold.
    return answer(
      bodyLayer(onBody ? result?.bodyHeatMesh : undefined, result?.bodyVertexDeviation, ...scale),
      meshLayer(onMesh ? result?.meshHeatMesh : undefined, result?.meshVertexDeviation, ...scale),
      bodyId,
      meshId,
    );
  },
  subscribe(onChange) {
    listeners.add(onChange);
    const stop = compareMeshStore.subscribe((state, former) => {
      if (state.result !== former.result || state.heat !== former.heat || heatRange(state) !== heatRange(former))
        onChange();
    });
    return () => {
      listeners.delete(onChange);
      stop();
    };
  },
};
