/*
 * Turns the rules of a blend feature, such as all convex edges of a body, into numbers of edges in
 * that body's topology. A face rule reads the edges of its resolved face, while convex and concave
 * rules pick from one classification of the body that they share. The results of the rules are
 * then merged, and small helpers give a rule its wording and its body.
 */
import type { EdgeRule } from "#foundation/model/feature-kinds/document/blends.ts";
import { classifyEdgeConvexity, foldAtEdge, type EdgeConvexity } from "#kernel/measures/edge-convexity.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, Warn } from "#kernel/model/kernel-context.ts";

const DESCRIPTIONS: Readonly<Record<EdgeRule["kind"], string>> = {
  faceEdges: "edges of a face",
  concave: "all concave edges",
  convex: "all convex edges",
};

export const describeEdgeRule = ({ kind }: EdgeRule): string => DESCRIPTIONS[kind];

export const edgeRuleBodyId = (rule: EdgeRule): string => (rule.kind === "faceEdges" ? rule.face.bodyId : rule.bodyId);

const leftSharp = (count: number): string =>
  `${count} ${count === 1 ? "edge is" : "edges are"} left sharp: the faces there touch, with no angle to round or bevel`;

/** The numbers of the body's edges that the rules select, each once, in ascending order. */
export function edgesByRules(
  context: KernelContext,
  body: BodyRecord,
  rules: readonly EdgeRule[],
  warn: Warn,
): readonly number[] {
  const { edgeFaces } = context.topologyOf(body.shape);
  let convexity: readonly EdgeConvexity[] | undefined;
  const found = rules.flatMap((rule) => {
    if (edgeRuleBodyId(rule) !== body.id) context.fail("All edges of one feature must belong to the same body");
    if (rule.kind === "faceEdges") {
      const { topology, index } = context.resolveFace(body, rule.face, warn);
      // An edge without exactly two entries in edgeFaces is left out, such as the seam of a
      // cylinder's side.
      return (topology.faceEdges[index] ?? []).filter((edge) => edgeFaces[edge]?.length === 2);
    }
    // Classified at most once per call, and not at all when there are only face rules.
    convexity ??= classifyEdgeConvexity(context, body);
    // Smooth edges whose faces fold this way are counted for the warning but not selected, as the
    // return below wants an exact match.
    const folds = convexity.filter((kind, edge) => kind === "smooth" && foldAtEdge(context, body, edge) === rule.kind);
    if (folds.length > 0) warn(leftSharp(folds.length));
    return [...convexity.entries()].flatMap(([edge, kind]) => (kind === rule.kind ? edge : []));
  });
  return [...new Set(found)].toSorted((a, b) => a - b);
}
