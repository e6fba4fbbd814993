import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { convexityOfEdge, type EdgeConvexity } from "#kernel/measures/edge-convexity.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { BodyEdit } from "../body-edit.ts";

const SAME_PLACE = 1e-4;

/**
 * All that lies beside the flat face up to the height, but not beyond the neighbours that it meets at such edges: the
 * open ends of a channel, or a wall at which a boss stands.
 */
export function layerAcross(edit: BodyEdit, index: number, height: Vec3, end: EdgeConvexity): TopoDS_Shape {
  const { context, body, topology, diagonal } = edit;
  const { oc } = context;
  const edges = topology.faceEdges[index] ?? [];
  const slab = (face: number, way: Vec3, size: number): TopoDS_Shape => {
    const { normal, centroid } = edit.faceAt(face).geom;
    return prismOf(oc, squareFace(oc, centroid, normal ?? way, size), way);
  };
  const ends = edges.filter((edge) => convexityOfEdge(context, body, edge) === end);
  return [...new Set(ends.map((edge) => faceBeyond(topology, edge, index)))].reduce(
    (layer, wall) => {
      const { normal, centroid } = edit.faceAt(wall).geom;
      if (!normal) return layer;
      const inwards = vecScale(normal, end === "convex" ? -1 : 1);
      const isWithin = edges.every(
        (edge) => vecDot(inwards, vecSub(topology.edgeGeoms[edge]?.midpoint ?? centroid, centroid)) > -SAME_PLACE,
      );
      if (!isWithin) return layer;
      return booleanWithHistory(oc, "common", layer, slab(wall, vecScale(inwards, 2 * diagonal), 6 * diagonal)).shape;
    },
    slab(index, height, 2 * diagonal),
  );
}
