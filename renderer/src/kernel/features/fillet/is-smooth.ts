import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "./select-edges.ts";

/** Faces that meet at a smaller angle pass smoothly into one another, in radians. */
const SMOOTH = 0.01;

/**
 * Whether an edge is the border of a fillet, or the seam of a face that goes all the way round. No size helps there: the
 * library passes over such edges, unless there are no others.
 */
export function isSmooth({ oc }: KernelContext, { topology }: Pick<SelectedEdges, "topology">, edge: number): boolean {
  const [first = -1, second = first] = topology.edgeFaces[edge] ?? [];
  const [raw, face, other] = [topology.edges[edge], topology.faces[first], topology.faces[second]];
  return !!raw && !!face && !!other && oc.BRepLib.ContinuityOfFaces(raw, face, other, SMOOTH) !== "GeomAbs_C0";
}
