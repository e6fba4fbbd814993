import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { keyAfterRebinding } from "./rebind-by-geometry.ts";

interface PresentName {
  readonly key: string;
  /** A part of the signature. */
  readonly neighbours: Pick<FaceRef["signature"], "neighbours">;
  readonly isNew: boolean;
}

/** What a reference would record now of the face or edge that it found, besides its geometry. */
export function presentName(
  { key, signature }: FaceRef | EdgeRef,
  candidates: readonly number[],
  found: number,
  foundKey: string,
  neighboursOf: (index: number) => ReadonlySet<string>,
): PresentName {
  const recorded = signature.neighbours;
  const kept = recorded && { neighbours: recorded };
  if (!candidates.includes(found)) {
    return { key: keyAfterRebinding(key, foundKey), neighbours: { ...kept }, isNew: true };
  }
  // The one that is left of several may get its twins back.
  if (candidates.length === 1 || (key !== foundKey && !recorded)) return { key, neighbours: { ...kept }, isNew: false };
  const neighbours = [...neighboursOf(found)].toSorted();
  return { key: foundKey, neighbours: { neighbours }, isNew: key !== foundKey || !sameContent(recorded, neighbours) };
}
