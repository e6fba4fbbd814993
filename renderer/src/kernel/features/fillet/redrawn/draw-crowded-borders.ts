import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "../select-edges.ts";

import { onCopyOfBody } from "./copy-of-body.ts";

/** A face with fewer edges is measured as quickly as they are drawn. */
const CROWDED = 48;

/**
 * The same edges on a copy of the body where the borders of flat faces with many edges are also drawn in their planes.
 * The library measures such a face several times for each edge, and else works these curves out every time.
 */
export function drawCrowdedBorders(context: KernelContext, selected: SelectedEdges): SelectedEdges {
  const { body, topology } = selected;
  const crowded = body.faces.flatMap(({ normal }, face) =>
    normal && (topology.faceEdges[face]?.length ?? 0) >= CROWDED ? face : [],
  );
  if (crowded.length === 0) return selected;
  const copy = onCopyOfBody(context, selected);
  for (const face of crowded) {
    const plane = copy.topology.faces[face];
    for (const edge of copy.topology.faceEdges[face] ?? []) {
      const raw = copy.topology.edges[edge];
      if (plane && raw) context.oc.BRepLib.BuildPCurveForEdgeOnPlane(raw, plane);
    }
  }
  return copy;
}
