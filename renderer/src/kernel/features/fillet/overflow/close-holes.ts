import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { closeMouths } from "../../shell/holes/close-mouths.ts";

/**
 * The solid without the holes that come out in the midst of these faces, unless one of these edges goes round them; null
 * without such holes. What stands on the faces counts as well if it is asked for.
 */
export function closeHoles(
  context: KernelContext,
  shape: TopoDS_Shape,
  mouths: ReadonlySet<number>,
  edges: readonly number[],
  withBosses = false,
): OperationResult | null {
  const { oc, topologyOf } = context;
  const topology = topologyOf(shape);
  const inner = topology.faces.map((face) => innerEdges(oc, topology, face));
  const removed = new Set<number>();
  for (const mouth of mouths) {
    for (const rim of inner[mouth] ?? []) {
      const first = faceBeyond(topology, rim, mouth);
      const convexity = convexityOfEdge(context, { shape, faces: [] }, rim);
      const isWanted = convexity === "convex" || (withBosses && convexity === "concave");
      if (!isWanted || removed.has(first) || edges.includes(rim)) continue;
      const hole = facesOfHole(topology, inner, first);
      if (![...hole].some((wall) => mouths.has(wall))) for (const wall of hole) removed.add(wall);
    }
  }
  return removed.size > 0 ? closeMouths(context, shape, removed) : null;
}

/** From one of them up to the faces in whose midst the hole comes out. */
function facesOfHole(
  topology: TopologyIndex,
  inner: readonly ReadonlySet<number>[],
  first: number,
): ReadonlySet<number> {
  const hole = new Set([first]);
  // It grows while it is walked through.
  for (const wall of hole) {
    for (const border of topology.faceEdges[wall] ?? []) {
      const next = faceBeyond(topology, border, wall);
      if (next >= 0 && !inner[next]?.has(border)) hole.add(next);
    }
  }
  return hole;
}

/** The edges of a face that are not on its outline. */
function innerEdges(oc: Oc, { edgeIndexOf }: TopologyIndex, face: TopoDS_Face): ReadonlySet<number> {
  const outline = oc.BRepTools.OuterWire(face);
  const inner = [...explore(oc, face, "TopAbs_WIRE")].filter((wire) => !wire.IsSame(outline));
  return new Set(inner.flatMap((wire) => edgesOf(oc, wire).map(edgeIndexOf)));
}
