import { vecCross, vecLength, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains, type TangentChains } from "#kernel/topology/tangent-chains.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** So few edges the library chains sooner than their neighbours are looked at. */
const FEW = 8;
/** Edges that turn by more at a corner are never one chain: the sine of the angle. */
const KINK = 0.2;
/** In millimetres. */
const SAME_POINT = 1e-4;

interface Answer {
  readonly edges: string;
  readonly chains: readonly (readonly number[])[];
}

/** What was asked last of each body: several checks of one blend ask the same. */
const answers = new WeakMap<TopologyIndex, Answer>();

/** The chains that the edges belong to, in any order. */
export function quickChains(
  oc: Oc,
  shape: TopoDS_Shape,
  topology: TopologyIndex,
  edges: readonly number[],
): Answer["chains"] {
  const asked = edges.join();
  const known = answers.get(topology);
  if (known?.edges === asked) return known.chains;
  return noteChains(topology, edges, findChains(oc, shape, rawEdges(topology, edges)));
}

/** Spares looking for the chains of these edges when somebody asks for them. */
export function noteChains(
  topology: TopologyIndex,
  edges: readonly number[],
  found: TangentChains["chains"],
): Answer["chains"] {
  const chains = found.map((chain) => chain.map(topology.edgeIndexOf));
  answers.set(topology, { edges: edges.join(), chains });
  return chains;
}

/** The library takes long over each edge of a face with many, so it is only asked about those that may go on. */
function findChains(oc: Oc, shape: TopoDS_Shape, edges: readonly TopoDS_Edge[]): TangentChains["chains"] {
  if (edges.length <= FEW) return tangentChains(oc, shape, edges).chains;
  const corners = new Map<string, Vec3[]>();
  const tipsOf = (edge: TopoDS_Edge) => {
    const curve = new oc.BRepAdaptor_Curve(edge);
    const [point, tangent] = [new oc.gp_Pnt(), new oc.gp_Vec()];
    return [curve.FirstParameter(), curve.LastParameter()].map((at) => {
      curve.D1(at, point, tangent);
      const corner = String(toVec3(point).map((value) => Math.round(value / SAME_POINT)));
      return { corner, along: vecNormalize(toVec3(tangent)) };
    });
  };
  for (const edge of edgesOf(oc, shape)) {
    if (oc.BRep_Tool.Degenerated(edge)) continue;
    for (const { corner, along } of tipsOf(edge)) corners.set(corner, [...(corners.get(corner) ?? []), along]);
  }
  const isAlone = (edge: TopoDS_Edge): boolean =>
    tipsOf(edge).every(({ corner, along }) => {
      const others = corners.get(corner) ?? [];
      return others.filter((other) => vecLength(vecCross(along, other)) < KINK).length === 1;
    });
  const alone = edges.filter(isAlone);
  const linked = edges.filter((edge) => !alone.includes(edge));
  return [...alone.map((edge) => [edge]), ...(linked.length > 0 ? tangentChains(oc, shape, linked).chains : [])];
}
