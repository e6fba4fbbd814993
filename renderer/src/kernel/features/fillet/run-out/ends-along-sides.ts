/*
 * Finds where a chain of selected edges runs out along a flat side of its floor. The edges are
 * joined into tangent chains, an open chain gives two tips with their outward directions, and a
 * tip is kept only if a flat face beside it is square to another flat face that touches the tip
 * and runs along with it. Faces are looked up by one index in both the body and the topology, so
 * the two must list them in the same order.
 */
import { vecDistance, vecDot, vecNegate, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { toVec3 } from "../../../library/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "../../../library/oc.ts";
import { pointToShapeDistance } from "../../../library/shape-distance.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import type { FaceRecord } from "../../../naming/face-record.ts";
import { rawEdges } from "../blend-options.ts";
import type { SelectedEdges } from "../select-edges.ts";
import { tangentChains } from "../tangent-chains.ts";

type FlatFace = FaceRecord & { readonly normal: Vec3 };

/** Where the foot of a wall with round corners ends because its floor does: it meets the floor's side without a kink. */
export interface EndAlongSide {
  readonly point: Vec3;
  /** In which the foot would go on if there were more floor. */
  readonly along: Vec3;
  readonly side: FlatFace;
  readonly floor: FlatFace;
  /** Of the foot's last edge. */
  readonly length: number;
}

/**
 * The largest dot product still taken for a right angle.
 */
const SQUARE = 1e-6;
const TOUCHING = 1e-6;

export function endsAlongSides(
  { oc }: Pick<KernelContext, "oc">,
  { body, topology, edges }: SelectedEdges,
): readonly EndAlongSide[] {
  // A chain may go on over edges that were not selected, so a tip's edge is looked up again by its
  // shape.
  const { chains } = tangentChains(oc, body.shape, rawEdges(topology, edges));
  const tips = chains.flatMap((chain) => {
    const [first, last] = [chain[0], chain.at(-1)];
    if (!first || !last) return [];
    const [start, end] = [tipOf(oc, first, "start"), tipOf(oc, last, "end")];
    // A closed chain, such as a full circle, starts where it ends and has no tips.
    return vecDistance(start.point, end.point) < TOUCHING ? [] : [start, end];
  });
  return tips.flatMap(({ edge, point, along }) => {
    const index = topology.edgeIndexOf(edge);
    const beside = topology.edgeFaces[index] ?? [];
    // At a round corner the wall is curved, which leaves the floor as the only flat face beside
    // the edge.
    const floor = beside.map((face) => body.faces[face]).find(isFlat);
    if (!floor) return [];
    // With a floor facing +z and a tip leading to +x, a face with normal −y gives 0 twice and
    // passes; one with normal +x, which the foot would run into, gives 1 and fails.
    const isSide = (face: FaceRecord, position: number): face is FlatFace =>
      isFlat(face) &&
      !beside.includes(position) &&
      Math.abs(vecDot(face.normal, along)) < SQUARE &&
      Math.abs(vecDot(face.normal, floor.normal)) < SQUARE &&
      pointToShapeDistance(oc, point, topology.faces[position] ?? edge) < TOUCHING;
    const side = body.faces.find(isSide);
    return side ? [{ point, along, side, floor, length: topology.edgeGeoms[index]?.length ?? 0 }] : [];
  });
}

const isFlat = (face: FaceRecord | undefined): face is FlatFace => !!face?.normal;

/** One end of a chain, and the direction in which the chain leads there. */
function tipOf(oc: Oc, edge: TopoDS_Edge, tip: "start" | "end") {
  const curve = new oc.BRepAdaptor_Curve(edge);
  // The curve ignores the edge's orientation, so a reversed edge starts at its last parameter.
  const isLast = (tip === "end") === (edge.Orientation() !== "TopAbs_REVERSED");
  const [point, tangent] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  curve.D1(isLast ? curve.LastParameter() : curve.FirstParameter(), point, tangent);
  const direction = vecNormalize(toVec3(tangent));
  // The tangent points towards growing parameters, which at the first parameter is into the edge;
  // turned round, it leads outwards at both tips.
  return { edge, point: toVec3(point), along: isLast ? direction : vecNegate(direction) };
}
