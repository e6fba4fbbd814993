import type { Geom_Surface } from "replicad-opencascadejs";

import { vecCross, vecDot, vecMidpoint, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { meetingPoint } from "#foundation/geometry/meeting-point.ts";
import { pointOnEdgeAt, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import { edgeVertices } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { narrowCorners } from "#kernel/operations/narrow-corners.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { isMadeBy } from "../blended-face.ts";

import { edgeBetween } from "./edge-between.ts";
import { joinFaces } from "./join-faces.ts";
import { faceWithEdges } from "./replace-edges.ts";

/** In millimetres. */
const JOINT = 1e-5;
const INTERVALS = 32;
/** Each doubles the digits that are right. */
const STEPS = 6;

/**
 * The blended body with an edge wherever the library left a sliver between two roundings that meet in a corner, as where
 * both go round a notch: it doesn't find the line in which they cross, and the sliver may be narrower than its edges are
 * exact. Null where there is none.
 */
export function mitreSlivers(
  context: KernelContext,
  result: OperationResult,
  /** With the names of its faces, which it takes a while to find. */
  named: () => NamedShape,
  featureId: string,
): NamedShape | null {
  const { oc, topologyOf, describeShape, withKeys, isSolidValid } = context;
  const topology = topologyOf(result.shape);
  const { edges, edgeGeoms, faceEdges } = topology;
  const narrow = [...faceEdges.keys()].filter((face) => {
    const border = faceEdges[face] ?? [];
    return border.length === 2 && border.every((edge) => edgeGeoms[edge]?.curve === "other");
  });
  if (narrow.length === 0) return null;
  return unlessItFails(context, () => {
    const { faces } = named();
    const mitres = new Map<number, readonly [TopoDS_Edge]>();
    const slivers = new Set<number>();
    for (const face of narrow) {
      const [one = -1, other = -1] = faceEdges[face] ?? [];
      const [near, far] = [edges[one], edges[other]];
      const beside = [one, other].map((edge) => faceBeyond(topology, edge, face));
      if (!near || !far || ![face, ...beside].every((index) => isMadeBy(featureId, faces[index]))) continue;
      const isAlong = edgeVertices(oc, far)[0].IsSame(edgeVertices(oc, near)[0]);
      const surfaces = beside.flatMap((index) => topology.faces[index] ?? []).map((raw) => oc.BRep_Tool.Surface(raw));
      const mitre = mitreBetween(oc, near, far, isAlong, surfaces);
      if (!mitre) continue;
      mitres.set(one, [mitre]).set(other, [isAlong ? mitre : oc.TopoDS.Edge(mitre.Reversed())]);
      slivers.add(face);
    }
    if (slivers.size === 0) return null;
    const drawn = topology.faces.map((face, index) => {
      if (slivers.has(index)) return null;
      return faceEdges[index]?.some((edge) => mitres.has(edge)) ? faceWithEdges(oc, topology, face, mitres) : face;
    });
    const joined = joinFaces(context, result.shape, topology, drawn, JOINT);
    // The ends of a sliver reach as far as that missed them.
    const { shape } = narrowCorners(oc, { ...result, shape: joined.shape });
    if (!isSolidValid(shape)) return null;
    const names = joined.origins.flatMap((origin) => faces[origin] ?? []);
    return { shape, faces: withKeys(describeShape(shape), names) };
  });
}

/** The edge in which both surfaces cross, from one end of the sliver to the other; null where they don't. */
function mitreBetween(
  oc: Oc,
  near: TopoDS_Edge,
  far: TopoDS_Edge,
  /** Whether the far edge runs as the near one does. */
  isAlong: boolean,
  surfaces: readonly Geom_Surface[],
): TopoDS_Edge | null {
  const [start, end] = edgeVertices(oc, near);
  const middleAt = (share: number): Vec3 =>
    vecMidpoint(pointOnEdgeAt(oc, near, share), pointOnEdgeAt(oc, far, isAlong ? share : 1 - share));
  const places = Array.from({ length: INTERVALS - 1 }, (_, index) => {
    const share = (index + 1) / INTERVALS;
    const along = vecNormalize(vecSub(middleAt(share + 1 / INTERVALS), middleAt(share - 1 / INTERVALS)));
    let place: Vec3 | null = middleAt(share);
    const across = { normal: along, offset: vecDot(along, place) };
    for (let step = 0; place && step < STEPS; step += 1) {
      const [a, b] = surfaces.map((surface) => place && touchingPlane(oc, surface, place));
      place = a && b ? meetingPoint(a, b, across) : null;
    }
    return place;
  });
  const known = places.flatMap((place) => (place ? [place] : []));
  return known.length === places.length ? edgeBetween(oc, start, end, known) : null;
}

/** The plane that touches the surface where that is nearest to the point. */
function touchingPlane(oc: Oc, surface: Geom_Surface, point: Vec3) {
  const parameters = nearestParameters(oc, surface, point);
  if (!parameters) return null;
  const [foot, alongU, alongV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  surface.D1(...parameters, foot, alongU, alongV);
  const normal = vecNormalize(vecCross(toVec3(alongU), toVec3(alongV)));
  return { normal, offset: vecDot(normal, toVec3(foot)) };
}
