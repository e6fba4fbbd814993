/*
 * Rebuilds convex cylinder walls so that their seams lie away from the straight edges to blend. It
 * looks for a selected edge that a seam continues, turns a new rod of the same size from a section
 * on the wall's free side, and swaps it in by booleans. Face names are carried over, and the
 * selected edges are then looked up on the resulting body.
 */
import { vecAcross, vecAdd, vecDistance, vecDot, vecLength, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { liesOnFaceSurface } from "#kernel/naming/face-identity.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceGeometry, FaceName, FaceRecord } from "#kernel/topology/face-record.ts";
import { endsOfEdges, rawEdges } from "#kernel/topology/raw-edges.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { findLongerEdges } from "../find-longer-edges.ts";
import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;

/**
 * The same edges on a body whose rods have their seams elsewhere, where one goes straight on from an edge to blend: so it
 * does on a rod that lies half sunk in a plate, and the library finds no end there. Null where there are none.
 */
export function turnSeams(
  context: KernelContext,
  selected: SelectedEdges,
  featureOrder: FeatureOrder,
  featureId: string,
): SelectedEdges | null {
  const { oc } = context;
  const { body, topology, edges } = selected;
  const combined = namedBoolean(context, featureOrder, featureId);
  const endsOf = (edge: number) => endsOfEdges(oc, topology, [edge]);
  const straight = edges.filter((edge) => topology.edgeGeoms[edge]?.direction);
  // Collects the result rod by rod, while the loop keeps reading the original body, whose face and
  // edge numbers still match `topology`.
  let turned: NamedShape = body;
  for (const [face, record] of body.faces.entries()) {
    const { id, centroid } = record;
    if (id.type !== "cylinder" || !id.convex) continue;
    const border = topology.faceEdges[face] ?? [];
    // A seam has the same face on both sides, so only one face is listed for it.
    const seamEnds = border.filter((edge) => topology.edgeFaces[edge]?.length === 1).flatMap(endsOf);
    const goesOn = (edge: number): boolean => {
      const direction = topology.edgeGeoms[edge]?.direction;
      const isAlong = !!direction && areParallel(direction, id.axis);
      return isAlong && endsOf(edge).some((end) => seamEnds.some((other) => vecDistance(end, other) < SAME_POINT));
    };
    // Points from the axis to the middle of the wall that is left. On a wall that goes evenly all
    // round it vanishes, and there is no free side to choose.
    const free = vecAcross(vecSub(centroid, id.point), id.axis);
    if (!straight.some((edge) => border.includes(edge) && goesOn(edge)) || vecLength(free) < SAME_POINT) continue;

    const heights = sampleEdges(oc, rawEdges(topology, border)).map((place) =>
      vecDot(vecSub(place, id.point), id.axis),
    );
    const [foot, top] = [Math.min(...heights), Math.max(...heights)].map((height) =>
      vecAdd(id.point, vecScale(id.axis, height)),
    );
    if (!foot || !top) continue;
    // A rod of radius 4 on the z axis, sunk in a plate at y ≥ 0, gets [0, -4, 0]: its seam moves
    // from x = 4 to the side opposite the plate.
    const out = vecScale(free, id.radius / vecLength(free));
    const section = polygonFace(oc, [foot, vecAdd(foot, out), vecAdd(top, out), top]);
    // The round wall keeps its record. A flat end takes the name of a face of the body that looks
    // the same way and lies on the same surface, or else a new key.
    const nameOf = ({ normal, centroid: middle }: FaceGeometry): FaceName => {
      if (!normal) return record;
      const isSame = (other: FaceRecord) =>
        !!other.normal && vecDot(other.normal, normal) > 0 && liesOnFaceSurface(other.id, middle);
      return body.faces.find(isSame) ?? { key: `${featureId}:new`, aliases: [] };
    };
    // The turn starts at the section, so its outer side becomes the seam. What the rod shares with
    // the body then replaces that part of the body, which leaves the shape as it was.
    const rod = nameNewShapeBy(context, turnOf(oc, section, foot, id.axis), nameOf);
    // Of two faces at one place the first counts.
    turned = combined("fuse", combined("common", rod, turned), combined("cut", turned, rod));
  }
  // Still the same object only if no rod was turned.
  return turned === body ? null : findLongerEdges(context, selected, turned);
}
