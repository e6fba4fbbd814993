import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { FlatBatch } from "#view/render/frame.ts";

import { deviationHeatBatch } from "./heat-batch.ts";

const INDICES_PER_BATCH = 3 * 16_384;
const NONE: readonly FlatBatch[] = [];

/** The colours of one surface. They are mixed a batch at a time, so that the window never waits for them. */
export function heatLayer(onReady: () => void) {
  let shown: { readonly mesh: IndexedMesh; readonly batches: readonly FlatBatch[] } | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const begin = rememberLast(
    (mesh: IndexedMesh | undefined, deviations: Float32Array | undefined, tolerance: number, range: number): void => {
      clearTimeout(timer);
      // For another scale the former colours stay until the new ones are there.
      if (shown?.mesh !== mesh) shown = null;
      if (!mesh || !deviations) return;
      const batches: FlatBatch[] = [];
      const mixFrom = (start: number): void => {
        const end = start + INDICES_PER_BATCH;
        const part = { positions: mesh.positions, indices: mesh.indices.subarray(start, end) };
        batches.push(deviationHeatBatch(part, deviations, tolerance, range));
        if (end < mesh.indices.length) {
          timer = setTimeout(() => mixFrom(end));
          return;
        }
        shown = { mesh, batches };
        onReady();
      };
      timer = setTimeout(() => mixFrom(0));
    },
  );

  return (...input: Parameters<typeof begin>): readonly FlatBatch[] => {
    begin(...input);
    return shown?.batches ?? NONE;
  };
}
