import { vecDot } from "#foundation/basics/math/vec3.ts";
import { circleThroughPoints, type CircleThroughPoints } from "#foundation/geometry/circle-through-points.ts";
import { areParallel, distanceFrom } from "#kernel/direct/axis-line.ts";
import { pointOnEdgeAt, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import { edgeVertices } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { faceWithEdges } from "../refine/replace-edges.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { onCopyOfBody } from "./copy-of-body.ts";
import { onRedrawnFaces } from "./on-redrawn-faces.ts";

/** In millimetres. */
const SAME_RADIUS = 1e-6;
/** The share by which a corner's radius may be larger than the blend. */
const ALIKE = 0.01;
/** By this share the radius of a corner that is gouged may differ from the size of the blend. */
export const ABOUT_ALIKE = 0.07;

/**
 * The same edges on a copy of the body, where rounded corners beside them are exact cylinders if the blend is as large as
 * they are round. Between arcs the library rounds corners with splines, and misses the point in which such a blend runs
 * together there. Null where there are none.
 */
export function exactCorners(
  context: KernelContext,
  selected: SelectedEdges,
  size: number,
  alike = ALIKE,
): SelectedEdges | null {
  const { oc } = context;
  if (findCorners(oc, selected, size, alike).size === 0) return null;

  const copy = onCopyOfBody(context, selected);
  const { topology } = copy;
  const corners = findCorners(oc, copy, size, alike);
  const arcs = new Map<number, readonly [TopoDS_Edge]>();
  for (const [face, corner] of corners) {
    for (const edge of topology.faceEdges[face] ?? []) {
      const arc = arcRound(oc, topology.edges[edge], corner);
      if (arc) arcs.set(edge, [arc]);
    }
  }
  const faces = topology.faces.map((face, index) => {
    const corner = corners.get(index);
    if (!corner && !topology.faceEdges[index]?.some((edge) => arcs.has(edge))) return face;
    const axes = corner && new oc.gp_Ax3(new oc.gp_Pnt(...corner.center), new oc.gp_Dir(...corner.axis));
    return faceWithEdges(oc, topology, face, arcs, axes && new oc.Geom_CylindricalSurface(axes, corner.radius));
  });
  const edgeGeoms = topology.edgeGeoms.map((own, edge) =>
    arcs.has(edge) ? Object.assign({}, own, { curve: "circle" as const }) : own,
  );
  return onRedrawnFaces(context, copy, faces, edgeGeoms);
}

/** The corners that one of the edges goes round, by the number of their face. */
export function findCorners(
  oc: Oc,
  { body, topology, edges }: Pick<SelectedEdges, "body" | "topology" | "edges">,
  size: number,
  alike: number,
): ReadonlyMap<number, CircleThroughPoints> {
  const corners = new Map<number, CircleThroughPoints>();
  for (const edge of edges) {
    const circle = topology.edgeGeoms[edge]?.curve === "other" && circleAlong(oc, topology.edges[edge], size);
    if (!circle || circle.radius < size || circle.radius > (1 + alike) * size) continue;
    const axis = { point: circle.center, dir: circle.axis };
    for (const face of topology.edgeFaces[edge] ?? []) {
      const border = sampleEdges(oc, rawEdges(topology, topology.faceEdges[face] ?? []));
      const isRound = border.every((place) => Math.abs(distanceFrom(axis, place) - circle.radius) < SAME_RADIUS);
      if (isRound && body.faces[face]?.surface === "other") corners.set(face, circle);
    }
  }
  return corners;
}

/** Through both ends and the middle of an edge. */
function circleAlong(oc: Oc, edge: TopoDS_Edge | undefined, size: number): CircleThroughPoints | null {
  if (!edge) return null;
  const circle = circleThroughPoints(
    pointOnEdgeAt(oc, edge, 0),
    pointOnEdgeAt(oc, edge, 0.5),
    pointOnEdgeAt(oc, edge, 1),
  );
  // A bevel that is larger than its corner by the last digit fails.
  return circle && Math.abs(circle.radius - size) < SAME_RADIUS ? { ...circle, radius: size } : circle;
}

/** The edge as an arc that runs the way that the angle of its corner grows; null for one that doesn't go round it. */
function arcRound(oc: Oc, edge: TopoDS_Edge | undefined, corner: CircleThroughPoints): TopoDS_Edge | null {
  const circle = circleAlong(oc, edge, corner.radius);
  if (!edge || !circle || !areParallel(circle.axis, corner.axis)) return null;
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...circle.center), new oc.gp_Dir(...corner.axis));
  const [start, end] = edgeVertices(oc, edge);
  const isAlong = vecDot(circle.axis, corner.axis) > 0;
  const [first, last] = isAlong ? [start, end] : [end, start];
  const arc = new oc.BRepBuilderAPI_MakeEdge(new oc.gp_Circ(axes, corner.radius), first, last);
  if (!arc.IsDone()) return null;
  return isAlong ? arc.Edge() : oc.TopoDS.Edge(arc.Edge().Reversed());
}
