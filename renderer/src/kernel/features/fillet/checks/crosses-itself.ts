import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestPlaces, pointToShapeDistance, vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { blendedEdge, isMadeBy } from "../blended-face.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const TOUCHING = 1e-4;
/** In millimetres: sound free-form faces lie beside others by less than this, where they run out along them. */
const MISPLACED = 1e-3;

/**
 * Whether a new face runs through others, as that of a case does whose outside is rounded more than its wall is thick.
 * The library looks only at the faces beside the edge, and its own check at each face alone.
 */
export function crossesItself(
  context: Pick<KernelContext, "oc" | "topologyOf">,
  selected: SelectedEdges,
  blended: NamedShape,
  featureId: string,
): boolean {
  const { body, topology } = selected;
  const { oc, topologyOf } = context;
  const after = topologyOf(blended.shape);
  // Of several in one shape, the library measures to their skin, also from inside.
  const solids = solidsOf(oc, body.shape);
  let skin: TopoDS_Shape | undefined;
  /** A rounded edge leaves a face inside the body, and a filled corner one outside. */
  const isMisplaced = (place: Vec3, isConvex: boolean): boolean => {
    // Most lie on the skin, and whether one lies inside takes the library a hundred times as long, as of a thread.
    skin ??= compoundOf(oc, topology.faces);
    if (pointToShapeDistance(oc, place, skin) <= MISPLACED) return false;
    return isConvex === solids.every((solid) => pointToShapeDistance(oc, place, solid) > MISPLACED);
  };
  const isNew = after.faces.map((_, face) => isMadeBy(featureId, blended.faces[face]));
  const oldEdges = after.edges.flatMap((raw, edge) => {
    const midpoint = after.edgeGeoms[edge]?.midpoint;
    return midpoint && !after.edgeFaces[edge]?.some((face) => isNew[face]) ? { raw, midpoint } : [];
  });
  const crosses = (face: TopoDS_Face, edge: number): boolean => {
    const [low, high] = roughBoxOf(oc, face);
    const near = oldEdges.flatMap(({ raw, midpoint }) =>
      midpoint.every((value, axis) => value > (low[axis] ?? 0) && value < (high[axis] ?? 0)) ? raw : [],
    );
    // A filled corner may be called after a smooth edge beside it, which tells nothing of the side it lies on.
    const convexity = near.length > 0 ? convexityOfEdge(context, body, edge) : "smooth";
    if (convexity === "smooth") return false;
    const beside = compoundOf(
      oc,
      (topology.edgeFaces[edge] ?? []).flatMap((side) => topology.faces[side] ?? []),
    );
    return sampleEdges(oc, near, 5).some((place) => {
      const nearest = nearestPlaces(oc, vertexAt(oc, place), face);
      if (!nearest || nearest.Value() <= TOUCHING) return false;
      const on = toVec3(nearest.PointOnShape2(1));
      // Most are where the new face ends at these two, and measuring to the whole body can take a tenth of a second.
      return pointToShapeDistance(oc, on, beside) > MISPLACED && isMisplaced(on, convexity === "convex");
    });
  };
  return after.faces.some((face, index) => {
    const edge = blendedEdge(featureId, selected, blended.faces[index]);
    return edge !== undefined && crosses(face, edge);
  });
}
