import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { keyAfterRebinding } from "./rebind-by-geometry.ts";

type Surroundings = Pick<EdgeRef["signature"], "neighbours" | "copies" | "copied" | "ahead">;

interface PresentName {
  readonly key: string;
  /** A part of the signature. */
  readonly surroundings: Surroundings;
  readonly isNew: boolean;
}

export interface SurroundingsOf {
  readonly neighboursOf: (index: number) => ReadonlySet<string>;
  readonly copiesOf: (index: number) => readonly string[];
  /** Whether it bears the recorded key only since another face merged with its own. */
  readonly isMerged: (index: number) => boolean;
  /** Whether another one bears the recorded key now. */
  readonly isTaken?: boolean;
  /** Only edges have one. */
  readonly aheadOf?: (index: number) => string | undefined;
}

/** What a reference would record now of the face or edge that it found, besides its geometry. */
export function presentName(
  { key, signature }: FaceRef | EdgeRef,
  candidates: readonly number[],
  found: number,
  foundKey: string,
  { neighboursOf, copiesOf, isMerged, isTaken = false, aheadOf }: SurroundingsOf,
): PresentName {
  const { neighbours, copies, copied, ahead }: EdgeRef["signature"] | (FaceRef["signature"] & { ahead?: undefined }) =
    signature;
  const kept = { ...(copied && { copied }) };
  const recorded = {
    ...kept,
    ...(neighbours && { neighbours }),
    ...(copies && { copies }),
    ...(ahead !== undefined && { ahead }),
  };
  if (!candidates.includes(found)) {
    return { key: keyAfterRebinding(key, foundKey), surroundings: recorded, isNew: true };
  }
  // The one that is left of several may get its twins back.
  if (candidates.length === 1 || (key !== foundKey && !neighbours && !isTaken)) {
    return { key, surroundings: recorded, isNew: false };
  }
  const isAmongCopies = candidates.some((index) => copiesOf(index).length > 0);
  const present = neighboursOf(found);
  const isTwin = (index: number): boolean =>
    index !== found &&
    sameKeys(neighboursOf(index), present) &&
    (!isAmongCopies || sameContent(copiesOf(index), copiesOf(found)));
  const faceAhead = aheadOf && candidates.some(isTwin) ? aheadOf(found) : undefined;
  const surroundings = {
    ...kept,
    neighbours: [...present].toSorted(),
    ...(isAmongCopies && { copies: copiesOf(found) }),
    ...(faceAhead !== undefined && { ahead: faceAhead }),
  };
  // The faces may part again, and the other one would take its name along.
  const presentKey = isMerged(found) ? key : foundKey;
  return { key: presentKey, surroundings, isNew: key !== presentKey || !sameContent(recorded, surroundings) };
}

const sameKeys = (a: ReadonlySet<string>, b: ReadonlySet<string>): boolean =>
  a.size === b.size && [...a].every((key) => b.has(key));
