/*
 * Adds a sketch curve or body edge to the guides of a loft, or takes it out again. Candidates are
 * only the guides of the same sketch or the same body, so a guide never mixes two of them.
 */
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { replaceItem, toggleId, toggleListItem } from "#foundation/basics/values/toggle-item.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findCurve, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { isSameRef, type EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";

// A curve or edge leaves the guide that holds it, joins one that it touches, or begins a guide of its own.

const CURVES_TOUCH_MM = 1e-6;
/** The points of edges have single precision. */
const EDGES_TOUCH_MM = 1e-4;

export function toggleGuideCurve(
  guides: readonly PathRef[],
  { featureId, entityId }: { readonly featureId: string; readonly entityId: string },
  evaluation: EvaluationResult,
): readonly PathRef[] {
  // Only the first and last points count, so curves that cross midway don't join. A curve that
  // isn't found has no ends and touches nothing.
  const endsOf = (id: string): readonly Vec3[] =>
    findCurve(evaluation, featureId, id)?.points.filter((_, index, all) => index === 0 || index === all.length - 1) ??
    [];
  const ofSketch = guides
    .filter((guide) => guide.kind === "sketchCurves")
    .filter((guide) => guide.featureId === featureId);
  // The guide that holds the curve has to be looked for first: the curve may also touch another
  // guide, and would then be added there instead of leaving its own.
  const guide =
    ofSketch.find(({ curves }) => curves.includes(entityId)) ??
    ofSketch.find(({ curves }) => touch(curves.flatMap(endsOf), endsOf(entityId), CURVES_TOUCH_MM));
  // Without a guide the toggle starts from an empty list and gives a new guide of one curve.
  // Taking out the last curve leaves nothing to put in the guide's place.
  const curves = toggleId(guide?.curves ?? [], entityId);
  return replaceItem(guides, guide, curves.length > 0 ? [{ kind: "sketchCurves", featureId, curves }] : []);
}

export function toggleGuideEdge(
  guides: readonly PathRef[],
  edge: EdgeRef,
  evaluation: EvaluationResult,
): readonly PathRef[] {
  const body = findBody(evaluation, edge.bodyId);
  const endsOf = ({ key }: EdgeRef): readonly Vec3[] => {
    const found = body && findEdge(body, key);
    return found ? edgeEnds(found.segments) : [];
  };
  // The first edge can speak for the whole guide, because an edge joins only guides of its own
  // body.
  const ofBody = guides
    .filter((guide) => guide.kind === "edges")
    .filter(({ edges }) => edges[0]?.bodyId === edge.bodyId);
  const guide =
    ofBody.find(({ edges }) => edges.some((held) => isSameRef(held, edge))) ??
    ofBody.find(({ edges }) => touch(edges.flatMap(endsOf), endsOf(edge), EDGES_TOUCH_MM));
  const edges = toggleListItem(guide?.edges ?? [], edge, isSameRef);
  return replaceItem(guides, guide, edges.length > 0 ? [{ kind: "edges", edges }] : []);
}

/**
 * Compares all the ends, also those where two curves of a guide already meet, and a distance equal
 * to the tolerance still counts as touching.
 */
const touch = (some: readonly Vec3[], others: readonly Vec3[], tolerance: number): boolean =>
  some.some((one) => others.some((other) => vecDistance(one, other) <= tolerance));
