import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { GoneReferenceError } from "../../references/find-reference.ts";
import { requireBody } from "../../references/require-body.ts";
import type { TopologyIndex } from "../../topology/topology-index.ts";

import { describeEdgeRule, edgeRuleBodyId, edgesByRules } from "./edge-rules.ts";

const GONE = -1;

/** The edges that a step rounds or bevels, by their numbers on the body as it was before. */
export interface SelectedEdges {
  readonly body: BodyRecord;
  readonly topology: TopologyIndex;
  /**
   * As the step lists them, then those that only its rules found: the new faces are called after these positions. One that
   * the body lacks is -1.
   */
  readonly listed: readonly number[];
  /** Each once, in ascending order. */
  readonly edges: readonly number[];
}

export function selectEdges(
  { edges: refs, rules = [] }: Pick<FilletFeature | ChamferFeature, "edges" | "rules">,
  state: EvaluationState,
  context: KernelContext,
): SelectedEdges {
  const bodyId = refs[0]?.bodyId ?? (rules[0] && edgeRuleBodyId(rules[0]));
  if (bodyId === undefined) return context.fail("Select at least one edge");
  const body = requireBody(state, bodyId);
  const topology = context.topologyOf(body.shape);
  const indices = findListedEdges(context, body, refs);
  const found = rules.length > 0 ? edgesByRules(context, body, rules, context.warn) : [];
  const listed = [...indices, ...found.filter((edge) => !indices.includes(edge))];
  if (listed.length === 0) {
    const wanted = rules.map(describeEdgeRule).join(", ");
    context.fail(`No edge matches: ${wanted} found nothing on "${body.name}"`);
  }
  const edges = [...new Set(listed)].filter((edge) => edge !== GONE).toSorted((a, b) => a - b);
  return { body, topology, listed, edges };
}

/**
 * Leaves out edges that went with a hole, a pin or another copy of which the step still has others: a pattern may well be
 * shortened. They come back with it.
 */
function findListedEdges(
  { resolveEdges, warn }: KernelContext,
  body: BodyRecord,
  refs: readonly EdgeRef[],
): readonly number[] {
  const errors = new Map<EdgeRef, GoneReferenceError>();
  const indices = refs.map((ref) => {
    try {
      return resolveEdges(body, [ref], warn).indices[0] ?? GONE;
    } catch (error) {
      if (!(error instanceof GoneReferenceError)) throw error;
      errors.set(ref, error);
      return GONE;
    }
  });
  const left = new Set(refs.flatMap((ref) => (errors.has(ref) ? [] : makersOf(ref))));
  for (const [ref, error] of errors) if (!left.has(makersOf(ref))) throw error;
  if (errors.size > 0)
    warn(`${errors.size} of ${refs.length} edges ${errors.size === 1 ? "is" : "are"} gone and left out`);
  return indices;
}

/** The steps that made the faces beside the edge. */
const makersOf = ({ key }: EdgeRef): string => key.split("|").map(creatingFeatureOf).toSorted().join("|");
