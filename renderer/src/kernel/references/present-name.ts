import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { keyAfterRebinding } from "./rebind-by-geometry.ts";

type Surroundings = Pick<FaceRef["signature"], "neighbours" | "copies" | "copied">;

interface PresentName {
  readonly key: string;
  /** A part of the signature. */
  readonly surroundings: Surroundings;
  readonly isNew: boolean;
}

interface SurroundingsOf {
  readonly neighboursOf: (index: number) => ReadonlySet<string>;
  readonly copiesOf: (index: number) => readonly string[];
}

/** What a reference would record now of the face or edge that it found, besides its geometry. */
export function presentName(
  { key, signature }: FaceRef | EdgeRef,
  candidates: readonly number[],
  found: number,
  foundKey: string,
  { neighboursOf, copiesOf }: SurroundingsOf,
): PresentName {
  const { neighbours, copies, copied } = signature;
  const kept = { ...(copied && { copied }) };
  const recorded = { ...kept, ...(neighbours && { neighbours }), ...(copies && { copies }) };
  if (!candidates.includes(found)) {
    return { key: keyAfterRebinding(key, foundKey), surroundings: recorded, isNew: true };
  }
  // The one that is left of several may get its twins back.
  if (candidates.length === 1 || (key !== foundKey && !neighbours)) {
    return { key, surroundings: recorded, isNew: false };
  }
  const isAmongCopies = candidates.some((index) => copiesOf(index).length > 0);
  const surroundings = {
    ...kept,
    neighbours: [...neighboursOf(found)].toSorted(),
    ...(isAmongCopies && { copies: copiesOf(found) }),
  };
  return { key: foundKey, surroundings, isNew: key !== foundKey || !sameContent(recorded, surroundings) };
}
