/*
 * Collects the edges that a projection follows on the body as it stands and samples them into
 * polylines. A face gives the edges around it, or around all the pieces it was divided into, and a
 * single edge gives what its reference resolves to. Both ways end in edgePolylines, which looks
 * keys up by an edge's index in the topology, not by its place in the list.
 */
import type { SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { EdgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedEdges, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { piecesOfFace } from "#kernel/references/face-in-plane.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { formerEdgeKey } from "./former-edge-key.ts";
import { sideOf } from "./outline-loops.ts";
import type { ProjectedEdges } from "./refresh-projections.ts";

type Services = Pick<
  KernelContext,
  "oc" | "topologyOf" | "resolveFace" | "resolveEdges" | "edgeKeysOf" | "describeError"
>;

const CURVE_POINTS = 65;

/** Those around all pieces of a projected face that notches have divided; nothing where it is whole. */
export function edgesOfPieces(
  context: Services,
  state: EvaluationState,
  projection: SketchProjection,
): readonly EdgePolyline[] | undefined {
  const { source } = projection;
  const body = state.bodies.get(source.ref.bodyId);
  // A missing body and a projected edge also give undefined. Errors further down aren't caught
  // here, unlike in projectedEdges.
  if (!body || source.kind === "edge") return undefined;
  const pieces = piecesOfFace(body.faces, source.ref);
  if (pieces.length === 0) return undefined;
  return outlineOf(context, body, pieces, projection);
}

/** The edges around faces in one plane. One that a bevel has left of another is called like that. */
function outlineOf(
  { oc, topologyOf, edgeKeysOf }: Services,
  body: BodyRecord,
  faces: readonly number[],
  { edges = {} }: SketchProjection,
): readonly EdgePolyline[] {
  const topology = topologyOf(body.shape);
  // Two pieces can share an edge, which must be sampled only once.
  const indices = [...new Set(faces.flatMap((index) => topology.faceEdges[index] ?? []))];
  const drawn = new Set(Object.values(edges).map(sideOf));
  const isDrawn = (key: string | undefined): boolean => drawn.has(sideOf(key));
  // A copy, because former names are written into it below.
  const keys = [...edgeKeysOf(body)];
  // Without recorded edges there is no drawn side to go back to, so the loop has nothing to do.
  for (const index of drawn.size > 0 ? indices : []) {
    const former = isDrawn(keys[index]) ? undefined : formerEdgeKey(oc, topology, body.faces, new Set(faces), index);
    // A former name is taken only if the projection has drawn that side; otherwise the edge keeps
    // its present name.
    if (former !== undefined && isDrawn(former)) keys[index] = former;
  }
  return edgePolylines(oc, { topology, indices }, keys);
}

/** The edges that a projection follows, as they are now. */
export function projectedEdges(
  context: Services,
  state: EvaluationState,
  projection: SketchProjection,
): ProjectedEdges {
  const { source } = projection;
  const { oc, resolveFace, resolveEdges, edgeKeysOf, describeError } = context;
  const warn = (message: string): void => state.warn(message);
  try {
    const body = requireBody(state, source.ref.bodyId);
    if (source.kind === "face")
      return outlineOf(context, body, [resolveFace(body, source.ref, warn).index], projection);
    return edgePolylines(oc, resolveEdges(body, [source.ref], warn), edgeKeysOf(body));
  } catch (error) {
    // What endsAttempts picks out goes on to the caller; any other error becomes the returned
    // description in place of the polylines.
    if (endsAttempts(oc, error)) throw error;
    return describeError(error);
  }
}

type EdgesOfBody = Pick<ResolvedEdges, "topology" | "indices">;

export const edgePolylines = (
  oc: Oc,
  { topology, indices }: EdgesOfBody,
  keys: readonly string[] = [],
): readonly EdgePolyline[] =>
  indices.flatMap((index) => {
    const edge = topology.edges[index];
    const curve = topology.edgeGeoms[index]?.curve;
    if (!edge || !curve) return [];
    // Two points fix a straight edge; every other kind gets CURVE_POINTS samples.
    const points = sampleEdges(oc, [edge], curve === "line" ? 2 : CURVE_POINTS);
    const key = keys[index];
    // An unknown key is left out altogether, as for callers that pass no keys.
    return { curve, points, ...(key !== undefined && { key }) };
  });

export const edgesAround = ({ topology, index }: ResolvedFace): EdgesOfBody => ({
  topology,
  indices: topology.faceEdges[index] ?? [],
});
