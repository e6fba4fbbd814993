import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "../select-edges.ts";

import { onCopyOfBody } from "./copy-of-body.ts";

/**
 * The same edges on a copy of the body where the borders of flat faces are also drawn in their planes. The library
 * measures such a face several times for each edge that it blends, and else works these curves out every time.
 */
export function drawBorders(context: KernelContext, selected: SelectedEdges): SelectedEdges {
  const copy = onCopyOfBody(context, selected);
  const { faces, faceEdges, edges } = copy.topology;
  for (const [face, plane] of faces.entries()) {
    if (!selected.body.faces[face]?.normal) continue;
    for (const edge of faceEdges[face] ?? []) {
      const raw = edges[edge];
      if (raw) context.oc.BRepLib.BuildPCurveForEdgeOnPlane(raw, plane);
    }
  }
  return copy;
}
