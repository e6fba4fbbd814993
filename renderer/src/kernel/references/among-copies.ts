import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { copiesOf } from "#kernel/naming/copy-marks.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

/** The copied bodies that these faces came with. One without a counter in its key is shared by all of them. */
export const copiesOfFaces = (faces: readonly (FaceName | undefined)[]): readonly string[] =>
  [
    ...new Set(faces.flatMap((face) => (face && stripDuplicateSuffix(face.key) !== face.key ? copiesOf(face) : []))),
  ].toSorted();

/** Whether the only one in its copy is surely the one that was meant, whatever counter it has now. */
export const isSameInCopy = ({ signature }: FaceRef | EdgeRef, neighbours: ReadonlySet<string>): boolean =>
  signature.copied === true ||
  (signature.copies !== undefined && sameContent(signature.neighbours, [...neighbours].toSorted()));

/** Those of the candidates that came with the recorded copies; none when these are gone, and the others are still there. */
export function amongCopies(
  recorded: readonly string[] | undefined,
  candidates: readonly number[],
  copiesOfCandidate: (index: number) => readonly string[],
): readonly number[] {
  if (!recorded) return candidates;
  const copies = candidates.map(copiesOfCandidate);
  const found = candidates.filter((_, place) => sameContent(copies[place], recorded));
  const isGone = recorded.length > 0 && copies.some((ids) => ids.length > 0);
  return found.length > 0 || isGone ? found : candidates;
}
