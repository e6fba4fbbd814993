/*
 * Turns one split element into the cutting shapes that carry it through a body. The element's kind
 * picks how: planes, image planes and faces are widened to the reach, while profiles, sketch
 * curves and body edges are pulled along a direction. Each shape then gets a name from the
 * element's place in the list, except those of edges. A cut along an edge needs its own direction,
 * which is worked out from sampled points or, for a straight edge, from a flat neighbour.
 */
import { vecCross, vecDot, vecLength, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT, transformDirectionBy, transformPointBy } from "#foundation/geometry/placement.ts";
import type { SplitElement } from "#foundation/model/feature-kinds/modeling/split.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import {
  requireEdge,
  requireFace,
  requireOneBody,
  type ResolvedEdge,
} from "#kernel/references/require-face-and-edge.ts";
import { requireSketch } from "#kernel/references/require-sketch.ts";
import { resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import { resolveProfiles } from "#kernel/sketches/resolve-profiles.ts";

import { sketchCurveEdges } from "../path/sketch-curve-edges.ts";
import { planeThroughBody, pullThrough, type Reach } from "../through-body.ts";

import { wholeSurface } from "./whole-surface.ts";

/** A sheet or a solid that cuts. */
export interface SplitTool {
  readonly shape: TopoDS_Shape;
  /** Of its sides, in files. Those of an edge have none: which is which may depend on its form. */
  readonly name?: string;
}

/** What carries the element at this place of the list through the body. */
export function splitElementTools(
  context: KernelContext,
  state: EvaluationState,
  element: SplitElement,
  place: number,
  reach: Reach,
): readonly SplitTool[] {
  const toolsOf = (part: SplitElement) => elementShapes(context, state, part, reach);
  if (element.kind === "edges") return toolsOf(element).map((shape) => ({ shape }));
  // The element at place 2 with two profiles gives the names 2.0 and 2.1.
  if (element.kind !== "curves") return toolsOf(element).map((shape, i) => ({ shape, name: `${place}.${i}` }));
  // Each curve is resolved by itself so that its id can go into the name, as in 2.line: the name
  // then does not depend on the curve's position among the others. Sheets from the same curve
  // share one name.
  return element.curves.flatMap((id) =>
    toolsOf({ ...element, curves: [id] }).map((shape) => ({ shape, name: `${place}.${id}` })),
  );
}

function elementShapes(
  context: KernelContext,
  state: EvaluationState,
  element: SplitElement,
  reach: Reach,
): readonly TopoDS_Shape[] {
  const { oc } = context;
  switch (element.kind) {
    case "plane":
      return [planeThroughBody(oc, resolvePlane(context, state, element.plane), reach)];
    case "image": {
      const { point, normal } = resolvePlane(context, state, element.plane);
      const placement = state.placements.get(element.imageId) ?? NO_PLACEMENT;
      const moved = { point: transformPointBy(placement, point), normal: transformDirectionBy(placement, normal) };
      return [planeThroughBody(oc, moved, reach)];
    }
    case "profile":
      return resolveProfiles(context, state, element.profile).map(({ face, center, normal }) =>
        pullThrough(oc, face, center, normal, reach),
      );
    case "face":
      return [wholeSurface(oc, requireFace(context, state, element.face), reach)];
    case "curves": {
      const { origin, normal } = requireSketch(state, element.featureId).frame;
      const edges = sketchCurveEdges(context, state, element.featureId, element.curves, "split curve");
      return edges.map((edge) => sheetOf(context, edge, origin, normal, reach));
    }
    case "edges":
      if (element.edges.length === 0) throw new FeatureError("Select at least one split edge");
      requireOneBody(element.edges, "The split edges must belong to one body");
      return element.edges.map((ref) => {
        const found = requireEdge(context, state, ref);
        return sheetOf(context, found.edge, found.geometry.midpoint, splitEdgeDirection(oc, found), reach);
      });
  }
}

/**
 * Profiles call pullThrough directly, so this message covers just curves and edges.
 */
const sheetOf = (context: KernelContext, edge: TopoDS_Edge, point: Vec3, direction: Vec3, reach: Reach): TopoDS_Shape =>
  reworded(context, "The split element could not be pulled through the body", () =>
    pullThrough(context.oc, edge, point, direction, reach),
  );

/** Square to the plane of the edge; a straight one lies in many, so a face next to it decides. */
function splitEdgeDirection(oc: Oc, { edge, faces }: ResolvedEdge): Vec3 {
  const [start = [0, 0, 0], ...others] = sampleEdges(oc, [edge], 17);
  const chords = others.map((point) => vecSub(point, start));
  // The floor keeps the size above zero when all samples coincide.
  const size = Math.max(1e-9, ...chords.map(vecLength));
  // Crossing every pair and keeping the longest product picks the two chords that span the plane
  // best, which keeps the normal steady for a nearly straight edge.
  const widest = chords
    .flatMap((chord) => chords.map((other) => vecCross(chord, other)))
    .reduce((best, cross) => (vecLength(cross) > vecLength(best) ? cross : best));
  // A cross product grows with the square of the length, so the limit does too: at size 10 it is
  // 1e-4, and a bend of 1e-5 halfway along still counts as straight.
  if (vecLength(widest) <= 1e-6 * size ** 2) {
    const normal = faces.find((face) => face.normal)?.normal;
    if (normal) return normal;
    throw new FeatureError("A straight split edge needs a planar face next to it (its direction through the body)");
  }
  const normal = vecNormalize(widest);
  // The dot product is the distance from the plane through the first sample. An edge of size 50
  // may stray by 0.005, and one smaller than 1 by 1e-4.
  if (chords.some((chord) => Math.abs(vecDot(chord, normal)) > 1e-4 * Math.max(1, size))) {
    throw new FeatureError("A split edge must lie in a plane (curved 3D edges cannot be pulled through)");
  }
  return normal;
}
