import { defeatureWithHistory } from "#kernel/direct/defeature.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { connectedFaces } from "#kernel/topology/connected-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import type { Hollowing } from "./read-shell.ts";

/** So many places to close take long enough to try one of them first. */
const MANY_GAPS = 8;
/** The work is limited, but a slower machine may take longer for it. */
const ALL_TIME = 1;

/** The answers so far, as the library may search for half a minute, and another way to build the walls asks the same. */
const known = new WeakMap<Hollowing, Map<string, Promise<Hollowing | null>>>();

/** The request for the solid that the faces at these positions were cut out of; null when they can't be taken off. */
export function withoutFaces(
  context: KernelContext,
  state: EvaluationState,
  request: Hollowing,
  removed: ReadonlySet<number>,
  featureId: string,
  /** How much of the usual work the search may take. */
  part = 1,
): Promise<Hollowing | null> {
  const answers = known.get(request) ?? new Map<string, Promise<Hollowing | null>>();
  known.set(request, answers);
  const key = [part, ...[...removed].toSorted((a, b) => a - b)].join(" ");
  const answer = answers.get(key) ?? findWithoutFaces(context, state, request, removed, featureId, part);
  answers.set(key, answer);
  return answer;
}

async function findWithoutFaces(
  context: KernelContext,
  state: EvaluationState,
  request: Hollowing,
  removed: ReadonlySet<number>,
  featureId: string,
  part: number,
): Promise<Hollowing | null> {
  const { solid } = request;
  const topology = context.topologyOf(solid.shape);
  const { faces } = topology;
  const gaps = connectedFaces(removed, topology);
  // The library closes them one by one, and goes through all even if the first stays open, as on the teeth of a gear.
  if (gaps.length >= MANY_GAPS) {
    const first = faces.filter((_, index) => gaps[0]?.includes(index));
    if (!(await defeatureWithHistory(context, solid.shape, first, part, ALL_TIME))) return null;
  }
  const cut = faces.filter((_, index) => removed.has(index));
  const bare = await defeatureWithHistory(context, solid.shape, cut, part, ALL_TIME);
  return bare && requestFor(context, state, request, removed, bare, featureId);
}

/** The same request for what is left of its solid; null when more than the removed faces went. */
export function requestFor(
  context: KernelContext,
  state: EvaluationState,
  request: Hollowing,
  removed: ReadonlySet<number>,
  bare: OperationResult,
  featureId: string,
): Hollowing | null {
  const { volumeOf } = context;
  if (volumeOf(bare.shape) < volumeOf(request.solid.shape)) return null;
  return carryOver(context, state, request, removed, bare, featureId);
}

/** The same, also where what stood on the solid was taken off. */
export function carryOver(
  { topologyOf, nameResult }: KernelContext,
  { featureOrder }: EvaluationState,
  { solid, openFaces, thicknesses }: Hollowing,
  removed: ReadonlySet<number>,
  { shape, history }: OperationResult,
  featureId: string,
): Hollowing | null {
  const { faceIndexOf } = topologyOf(shape);
  const successors = topologyOf(solid.shape).faces.map((face) => history.modified(face).map(faceIndexOf));
  if (successors.some((found, index) => found.length === 0 && !removed.has(index))) return null;
  const successorsOf = (index: number): readonly number[] => successors[index] ?? [];
  return {
    solid: { shape, faces: nameResult(shape, history, [solid], featureOrder, () => `${featureId}:new`) },
    openFaces: new Set([...openFaces].flatMap(successorsOf)),
    thicknesses: new Map([...thicknesses].flatMap(([face, own]) => successorsOf(face).map((index) => [index, own]))),
  };
}
