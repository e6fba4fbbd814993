import type { SketchProjection } from "#foundation/model/sketch/sketch.ts";
import type { EdgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { isFatalKernelError } from "#kernel/library/describe-error.ts";
import { sampleEdges } from "#kernel/library/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, ResolvedEdges, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { piecesOfFace } from "#kernel/references/face-in-plane.ts";
import { requireBody } from "#kernel/references/require-body.ts";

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
  { source }: SketchProjection,
): readonly EdgePolyline[] | undefined {
  const body = state.bodies.get(source.ref.bodyId);
  if (!body || source.kind === "edge") return undefined;
  const pieces = piecesOfFace(body.faces, source.ref);
  if (pieces.length === 0) return undefined;
  const topology = context.topologyOf(body.shape);
  const indices = new Set(pieces.flatMap((index) => topology.faceEdges[index] ?? []));
  return edgePolylines(context.oc, { topology, indices: [...indices] }, context.edgeKeysOf(body));
}

/** The edges that a projection follows, as they are now. */
export function projectedEdges(
  { oc, resolveFace, resolveEdges, edgeKeysOf, describeError }: Services,
  state: EvaluationState,
  { source }: SketchProjection,
): ProjectedEdges {
  const warn = (message: string): void => state.warn(message);
  try {
    const body = requireBody(state, source.ref.bodyId);
    const edges =
      source.kind === "edge"
        ? resolveEdges(body, [source.ref], warn)
        : edgesAround(resolveFace(body, source.ref, warn));
    return edgePolylines(oc, edges, edgeKeysOf(body));
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    return describeError(error);
  }
}

export const edgePolylines = (
  oc: Oc,
  { topology, indices }: ResolvedEdges,
  keys: readonly string[] = [],
): readonly EdgePolyline[] =>
  indices.flatMap((index) => {
    const edge = topology.edges[index];
    const curve = topology.edgeGeoms[index]?.curve;
    if (!edge || !curve) return [];
    const points = sampleEdges(oc, [edge], curve === "line" ? 2 : CURVE_POINTS);
    const key = keys[index];
    return { curve, points, ...(key !== undefined && { key }) };
  });

export const edgesAround = ({ topology, index }: ResolvedFace): ResolvedEdges => ({
  topology,
  indices: topology.faceEdges[index] ?? [],
});
