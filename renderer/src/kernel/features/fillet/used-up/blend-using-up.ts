import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import type { EvaluationState, FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import type { BooleanKind } from "#kernel/operations/boolean.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { blendedEdge, isMadeBy } from "../blended-face.ts";
import { plainBlend, sizeOf, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { makeRoom, reachOf } from "./make-room.ts";
import { splitEdges, tiedEdges, type TiedEdge } from "./split-edges.ts";

/** The share of its size by which a blend is built too small, which leaves a sliver of the face that it uses up. */
const SHORTFALL = 1e-3;

/** All that stays the same while groups of the step's edges are built. */
interface Task {
  readonly feature: BlendFeature;
  readonly featureOrder: FeatureOrder;
  readonly context: KernelContext;
  readonly selected: SelectedEdges;
  readonly isReached: (face: TopoDS_Face) => boolean;
  /** Edges of which the corners at their ends leave nothing. Every group has them, or its corners would be others. */
  readonly cornerEdges: readonly number[];
}

/**
 * A fillet or chamfer that leaves nothing of a face beside it, which the library can't build at once: it is put together
 * from parts that it can. One that is a hair smaller tells whether that is the trouble, and what the result must be like.
 */
export function blendUsingUpFaces(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { oc, topologyOf } = context;
  return unlessItFails(context, () => {
    const smaller = plainBlend(scaled(feature, 1 - SHORTFALL), featureOrder, context, selected);
    if (typeof smaller === "string") return null;
    const faces = topologyOf(smaller.shape).faces.filter((_, index) => isMadeBy(feature.id, smaller.faces[index]));
    const isReached = reachOf(oc, faces, 20 * SHORTFALL * sizeOf(feature));
    const cornerEdges = smaller.faces.flatMap((face) =>
      isSliver(feature, face) ? (blendedEdge(feature.id, selected, face) ?? []) : [],
    );
    const task = { feature, featureOrder, context, selected, isReached, cornerEdges };
    const edges = selected.edges.filter((edge) => !cornerEdges.includes(edge));
    const result = blendInParts(task, tiedEdges(context, { ...selected, edges }));
    return result && isLike(task, result, smaller) ? result : null;
  });
}

function scaled(feature: BlendFeature, factor: number): BlendFeature {
  if (feature.kind === "fillet") {
    const { radius, radius2 } = feature;
    return { ...feature, radius: radius * factor, ...(radius2 && { radius2: radius2 * factor }) };
  }
  const { distance, distance2 } = feature;
  return { ...feature, distance: distance * factor, ...(distance2 && { distance2: distance2 * factor }) };
}

const isSliver = (feature: BlendFeature, { area }: FaceRecord): boolean => area < 20 * SHORTFALL * sizeOf(feature) ** 2;

function blendGroup(task: Task, group: readonly TiedEdge[]): NamedShape | null {
  const plain = plainBlend(task.feature, task.featureOrder, task.context, selectionOf(task, group));
  return typeof plain === "string" ? blendInParts(task, group) : plain;
}

const selectionOf = ({ selected, cornerEdges }: Task, group: readonly TiedEdge[]): SelectedEdges => ({
  ...selected,
  edges: [...group.map(({ edge }) => edge), ...cornerEdges],
});

/** For edges that fail together: they reach the far side of a face, or each other. */
function blendInParts(task: Task, group: readonly TiedEdge[]): NamedShape | null {
  const isMixed = new Set(group.map(({ isConcave }) => isConcave)).size > 1;
  const overhanging = isMixed ? null : blendWithRoom(task, group);
  if (overhanging) return overhanging;
  const [first, second] = splitEdges(group);
  const a = first && blendGroup(task, first);
  const b = a && second && blendGroup(task, second);
  if (!a || !b) return null;
  const isFirstConcave = first[0]?.isConcave;
  if (!isMixed) return combine(task, isFirstConcave ? "fuse" : "common", a, b);
  const [filled, trimmed] = isFirstConcave ? [a, b] : [b, a];
  return combine(task, "fuse", trimmed, combine(task, "cut", filled, task.selected.body));
}

/** Builds the blend on a larger body, and changes the real one alike. */
function blendWithRoom(task: Task, group: readonly TiedEdge[]): NamedShape | null {
  const { feature, featureOrder, context, selected, isReached } = task;
  const roomy = makeRoom(context, featureOrder, selectionOf(task, group), isReached, sizeOf(feature) / 4);
  const blended = roomy && plainBlend(feature, featureOrder, context, roomy);
  if (!blended || typeof blended === "string") return null;
  return group[0]?.isConcave
    ? combine(task, "fuse", selected.body, combine(task, "cut", blended, roomy.body))
    : combine(task, "common", selected.body, blended);
}

function combine(
  { feature, featureOrder, context }: Task,
  kind: BooleanKind,
  a: NamedShape,
  b: NamedShape,
): NamedShape {
  // Only a union leaves flat faces in pieces; elsewhere two roundings that meet stay two faces, as at any other size.
  return namedBoolean(context, featureOrder, feature.id)(kind, a, b, { simplify: kind === "fuse" });
}

/** Whether the result has all the new faces of the smaller blend, and changes the volume as that one would. */
function isLike({ feature, context, selected }: Task, result: NamedShape, smaller: NamedShape): boolean {
  const { isSolidValid, volumeOf } = context;
  const added = smaller.faces.filter((face) => isMadeBy(feature.id, face) && !isSliver(feature, face));
  const keys = new Set(result.faces.flatMap(({ key, aliases }) => [key, ...aliases].map(stripDuplicateSuffix)));
  if (!added.every(({ key }) => keys.has(stripDuplicateSuffix(key))) || !isSolidValid(result.shape)) return false;
  const changeBy = ({ shape }: NamedShape) => volumeOf(shape) - volumeOf(selected.body.shape);
  // The section of a blend grows with the square of its size.
  const expected = changeBy(smaller) / (1 - SHORTFALL) ** 2;
  const area = added.reduce((sum, face) => sum + face.area, 0);
  return Math.abs(changeBy(result) - expected) <= (SHORTFALL * sizeOf(feature) * area) / 2;
}
