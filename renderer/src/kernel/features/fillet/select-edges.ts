import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { describeEdgeRule, edgeRuleBodyId, edgesByRules } from "./edge-rules.ts";

/** The edges that a step rounds or bevels, by their numbers on the body as it was before. */
export interface SelectedEdges {
  readonly body: BodyRecord;
  readonly topology: TopologyIndex;
  /** As the step lists them, then those that its rules found and further pieces: the new faces are called after these positions. */
  readonly listed: readonly number[];
  /** Each once, in ascending order. */
  readonly edges: readonly number[];
  /** The body's own shape, where this is a copy of it. */
  readonly original?: TopoDS_Shape;
}

export function selectEdges(
  { edges: refs, rules = [] }: Pick<FilletFeature | ChamferFeature, "edges" | "rules">,
  state: EvaluationState,
  context: KernelContext,
): SelectedEdges {
  const bodyId = refs[0]?.bodyId ?? (rules[0] && edgeRuleBodyId(rules[0]));
  if (bodyId === undefined) return context.fail("Select at least one edge");
  const body = requireBody(state, bodyId);
  const { topology, indices, further } = context.resolveEdges(body, refs, context.warn, { takesPieces: true });
  const found = rules.length > 0 ? edgesByRules(context, body, rules, context.warn) : [];
  const others = new Set([...found, ...further]);
  const listed = [...indices, ...[...others].filter((edge) => !indices.includes(edge))];
  if (listed.length === 0) {
    const wanted = rules.map(describeEdgeRule).join(", ");
    context.fail(`No edge matches: ${wanted} found nothing on "${body.name}"`);
  }
  return { body, topology, listed, edges: [...new Set(listed)].toSorted((a, b) => a - b) };
}
