import { vecCross, vecDistance, vecDot, vecNegate, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { placesWithin, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import type { SelectedEdges } from "../select-edges.ts";

type FlatFace = FaceRecord & { readonly normal: Vec3 };

/** Where the floor under a foot ends too soon for a blend. */
export interface FloorEnd {
  readonly floor: FlatFace;
  readonly side: FlatFace;
  readonly point: Vec3;
  /** Along the side; of length 1. */
  readonly along: Vec3;
  /** How far the blend may reach over the side, before and behind the point. */
  readonly reach: readonly [back: number, ahead: number];
}

const SQUARE = 1e-6;
const TOUCHING = 1e-6;

/**
 * A foot with round corners meets the side of its floor without a kink where it stands flush with it; one that goes all
 * the way round, as that of a pin, comes nearer to the side than the blend is wide.
 */
export function floorEnds(
  { oc }: Pick<KernelContext, "oc">,
  { body, topology, edges }: SelectedEdges,
  size: number,
): readonly FloorEnd[] {
  const floorBeside = (edge: TopoDS_Edge) => {
    const beside = topology.edgeFaces[topology.edgeIndexOf(edge)] ?? [];
    const floor = beside.map((face) => body.faces[face]).find(isFlat);
    const isSide = (face: FaceRecord, position: number): face is FlatFace =>
      isFlat(face) && !beside.includes(position) && !!floor && Math.abs(vecDot(face.normal, floor.normal)) < SQUARE;
    return { floor, sides: body.faces.filter(isSide) };
  };
  const lengthOf = (edge: TopoDS_Edge): number => topology.edgeGeoms[topology.edgeIndexOf(edge)]?.length ?? 0;
  const rawFace = (face: FaceRecord) => topology.faces[body.faces.indexOf(face)];

  return tangentChains(oc, body.shape, rawEdges(topology, edges)).chains.flatMap((chain): readonly FloorEnd[] => {
    const [first, last] = [chain[0], chain.at(-1)];
    if (!first || !last) return [];
    const tips = [tipOf(oc, first, "start"), tipOf(oc, last, "end")] as const;
    if (vecDistance(tips[0].point, tips[1].point) > TOUCHING) {
      return tips.flatMap(({ edge, point, along }) => {
        const { floor, sides } = floorBeside(edge);
        const side = sides.find((face) => {
          const raw = rawFace(face);
          return (
            raw && Math.abs(vecDot(face.normal, along)) < SQUARE && pointToShapeDistance(oc, point, raw) < TOUCHING
          );
        });
        // It goes on by so little that it ends along the flat side of the wall.
        return floor && side ? [{ floor, side, point, along, reach: [lengthOf(edge) + 2 * size, size / 4] }] : [];
      });
    }
    const { floor, sides } = floorBeside(first);
    const around = chain.reduce((sum, edge) => sum + lengthOf(edge), 0) / 2 + 2 * size;
    return sides.flatMap((side) => {
      const raw = rawFace(side);
      const near = chain.flatMap((edge) => {
        const places = raw && placesWithin(oc, edge, raw, size);
        return places && places.Value() < size ? [toVec3(places.PointOnShape2(1))] : [];
      });
      const [point] = near;
      if (!floor || !point) return [];
      return [{ floor, side, point, along: vecCross(side.normal, floor.normal), reach: [around, around] }];
    });
  });
}

const isFlat = (face: FaceRecord | undefined): face is FlatFace => !!face?.normal;

/** One end of a chain, and the direction in which the chain leads there. */
function tipOf(oc: Oc, edge: TopoDS_Edge, tip: "start" | "end") {
  const curve = new oc.BRepAdaptor_Curve(edge);
  const isLast = (tip === "end") === (edge.Orientation() !== "TopAbs_REVERSED");
  const [point, tangent] = [new oc.gp_Pnt(), new oc.gp_Vec()];
  curve.D1(isLast ? curve.LastParameter() : curve.FirstParameter(), point, tangent);
  const direction = vecNormalize(toVec3(tangent));
  return { edge, point: toVec3(point), along: isLast ? direction : vecNegate(direction) };
}
