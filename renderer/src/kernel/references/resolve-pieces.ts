import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { MovedReference } from "#foundation/model/references/follow-references.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, Warn } from "#kernel/model/kernel-context.ts";

import { amongCopies, copiesOfFaces } from "./among-copies.ts";
import { facesMeantBy } from "./faces-by-key.ts";
import { resolveFace } from "./resolve-face.ts";

type Services = Pick<KernelContext, "oc" | "topologyOf" | "diagonalOf" | "noteMoved">;

/**
 * The positions of the faces that a step lists. Where these are all pieces of a face, as of a top with grooves across it,
 * they go on meaning all of them when there are more or fewer.
 */
export function resolvePieces(
  context: Services,
  body: BodyRecord,
  refs: readonly FaceRef[],
  warn: Warn,
): ReadonlySet<number> {
  const groups = groupBy(refs, ({ key, signature }) => `${stripDuplicateSuffix(key)} ${signature.copies?.join()}`);
  return new Set([...groups.values()].flatMap((group) => findGroup(context, body, group, warn)));
}

function findGroup(context: Services, body: BodyRecord, refs: readonly FaceRef[], warn: Warn): readonly number[] {
  const find = (services: Services, count?: number) =>
    refs.map((ref) => resolveFace(services, body, ref, warn, count).index);
  const [first] = refs;
  // The same face may be listed twice.
  const count = new Set(refs.map(({ key, signature }) => `${key} ${signature.centroid.join()}`)).size;
  if (!first || count < 2 || count < refs.length) return find(context);
  const alike = facesMeantBy(body.faces, first.key);
  const pieces = amongCopies(first.signature.copies, alike, (index) => copiesOfFaces([body.faces[index]]));
  const wereAll = refs.every(({ signature }) => signature.pieces === count);
  if (pieces.length === 0 || (pieces.length !== count && !wereAll)) return find(context);
  // While there are more or fewer, each reference keeps its place.
  if (pieces.length !== count) return pieces;
  const moved: MovedReference[] = [];
  const found = find({ ...context, noteMoved: (reference) => void moved.push(reference) }, count);
  if (new Set(found).size < count) return wereAll ? pieces : find(context);
  for (const reference of moved) context.noteMoved(reference);
  return found;
}
