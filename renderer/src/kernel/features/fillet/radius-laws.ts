import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { dihedralAngleAt } from "#kernel/measures/edge-convexity.ts";
import type { RadiusLaw } from "#kernel/operations/radius-law.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

/** What the size of a fillet measures, other than its radius. */
export interface FilletMeasure {
  /** From one border of the fillet straight to the other. */
  readonly isChord: boolean;
  /** The fillet bends evenly into its faces; without a chord, its size is the distance of its borders from the edge. */
  readonly isG2: boolean;
}

const FLATTEST = 1e-6;

/** The radius at which a round fillet has the same borders, where the outward normals part by the angle. */
export function radiusForSize(size: number, angle: number, { isChord, isG2 }: FilletMeasure): number {
  const half = Math.min(Math.max(angle, FLATTEST), Math.PI - FLATTEST) / 2;
  if (!isG2) return isChord ? size / (2 * Math.sin(half)) : size;
  return (isChord ? size / (2 * Math.cos(half)) : size) / Math.tan(half);
}

/**
 * The radii that give the size along each edge: one law for a whole chain of tangent edges, at the first of them that
 * is listed, and null at the others.
 */
export function radiiForSize(
  oc: Oc,
  shape: TopoDS_Shape,
  topology: TopologyIndex,
  edges: readonly TopoDS_Edge[],
  size: number,
  measure: FilletMeasure,
): readonly (number | RadiusLaw | null)[] {
  const { chains, chainOf } = tangentChains(oc, shape, edges);
  const done = new Set<number>();
  return edges.map((edge) => {
    const chain = chainOf(edge);
    const chainEdges = chains[chain];
    if (!chainEdges) return size;
    if (done.has(chain)) return null;
    done.add(chain);
    return chainLaw(oc, topology, chainEdges, size, measure);
  });
}

function chainLaw(
  oc: Oc,
  topology: TopologyIndex,
  edges: readonly TopoDS_Edge[],
  size: number,
  measure: FilletMeasure,
): number | RadiusLaw {
  const law: [length: number, radius: number][] = [];
  let start = 0;
  for (const edge of edges) {
    const index = topology.edgeIndexOf(edge);
    const length = topology.edgeGeoms[index]?.length ?? 0;
    const samples = sampleEdges(oc, [edge]);
    const walked = edge.Orientation() === "TopAbs_REVERSED" ? samples.toReversed() : samples;
    for (const [position, fraction] of fractionsAlong(walked).entries()) {
      const point = walked[position];
      // An edge starts where the one before it ended.
      if (!point || (position === 0 && law.length > 0)) continue;
      const angle = dihedralAngleAt(oc, topology, index, point) ?? Math.PI / 2;
      law.push([start + fraction * length, radiusForSize(size, angle, measure)]);
    }
    start += length;
  }
  const radii = law.map(([, radius]) => radius);
  const [smallest, largest] = [Math.min(...radii), Math.max(...radii)];
  if (largest - smallest <= 1e-9 * Math.max(1, largest)) return (smallest + largest) / 2;
  return law.map(([at, radius]) => [at / (start || 1), radius]);
}

/** How far along the points, from 0 at the first to 1 at the last, each of them lies. */
function fractionsAlong(points: readonly Vec3[]): readonly number[] {
  let length = 0;
  const lengths = points.map((point, index) => (length += vecDistance(point, points[index - 1] ?? point)));
  return lengths.map((at) => at / (length || 1));
}
