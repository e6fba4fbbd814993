import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { compareText, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { withArena } from "#kernel/library/arena.ts";
import { curveEnds, runsWithBorder } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

type Topology = Pick<TopologyIndex, "faces" | "edges" | "faceEdges" | "edgeFaces">;
type Ends = readonly [start: Vec3, end: Vec3];

/** By the edges of a body, and then by number. */
const known = new WeakMap<object, Map<number, Ends>>();

/**
 * The key, without its counter, of the face that a walk round one of the edge's faces comes to behind the edge. The two
 * edges of a groove have the same faces beside them and at their ends, but one is passed upwards and the other downwards,
 * wherever a copy of the groove lies.
 */
export function faceAhead(oc: Oc, topology: Topology, names: readonly FaceName[], edge: number): string | undefined {
  const keyOf = (face: number): string => stripDuplicateSuffix(names[face]?.key ?? "");
  const sides = topology.edgeFaces[edge] ?? [];
  const [first = -1, second = -1] = sides.toSorted((a, b) => compareText(keyOf(a), keyOf(b)));
  const [raw, face] = [topology.edges[edge], topology.faces[first]];
  if (!raw || !face || keyOf(first) === keyOf(second)) return undefined;
  const [start, end] = endsOf(oc, topology, edge);
  const ahead = withArena(() => runsWithBorder(oc, raw, face)) ? end : start;
  const others = (topology.faceEdges[first] ?? []).filter((other) => other !== edge);
  const gaps = others.map((other) =>
    Math.min(...endsOf(oc, topology, other).map((point) => vecDistance(point, ahead))),
  );
  const next = others[gaps.indexOf(Math.min(...gaps))];
  return next === undefined ? undefined : keyOf(faceBeyond(topology, next, first));
}

function endsOf(oc: Oc, { edges }: Topology, index: number): Ends {
  const ofBody = known.get(edges) ?? new Map<number, Ends>();
  known.set(edges, ofBody);
  let ends = ofBody.get(index);
  if (!ends) {
    const edge = edges[index];
    if (!edge) throw new Error(`No edge ${index}`);
    ends = withArena(() => curveEnds(oc, edge));
    ofBody.set(index, ends);
  }
  return ends;
}
