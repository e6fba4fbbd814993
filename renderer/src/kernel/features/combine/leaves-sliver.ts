import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { Combination } from "./combination.ts";

/** In millimetres; the library holds points apart that are a thousandth of this from each other. */
const WIDTH = 1e-4;

/**
 * Whether the result has a new face that is only the gap between two edges, where they run almost, but not quite, along
 * each other.
 */
export function leavesSliver(
  { topologyOf, describeFace }: Pick<KernelContext, "topologyOf" | "describeFace">,
  { target, tool }: Combination,
  shape: TopoDS_Shape,
): boolean {
  const { faces, faceEdges, edgeGeoms } = topologyOf(shape);
  return faces.some((face, index) => {
    const lengths = (faceEdges[index] ?? []).map((edge) => edgeGeoms[edge]?.length ?? 0);
    const [first = 0, second = 0, ...others] = lengths.filter((length) => length > WIDTH);
    // Only areas take long to measure.
    if (others.length > 0 || !(second > 0) || Math.abs(first - second) > 0.01 * first) return false;
    const isNew = [target, tool].every((source) => topologyOf(source.shape).faceIndexOf(face) < 0);
    return isNew && describeFace(face).area < WIDTH * first;
  });
}
