import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FaceRef } from "../references/face-and-edge-refs.ts";
import { stripDuplicateSuffix } from "../references/topology-keys.ts";

import { withParts, type StepParts } from "./part-names.ts";
import type { LastingName, Recount } from "./recounts/recount.ts";

/** What references to faces and to edges share. */
export interface Reference extends Pick<FaceRef, "bodyId" | "key"> {
  readonly signature: Pick<FaceRef["signature"], "neighbours" | "copies" | "awaited" | "copied">;
}

export const isReference = (value: unknown): value is Reference =>
  isRecord(value) && isString(value["key"]) && isRecord(value["signature"]);

/** An entry of a list on faces or edges: the reference itself, or what is to become of its face. */
export interface Entry {
  readonly item: unknown;
  readonly reference: Reference;
  readonly name: LastingName;
}

export function entryOf(item: unknown, steps: StepParts): Entry | undefined {
  const reference = isRecord(item) && isReference(item["face"]) ? item["face"] : item;
  if (!isReference(reference)) return undefined;
  const { neighbours, copies, awaited } = reference.signature;
  const key = awaited ?? withParts(reference.key, steps);
  return { item, reference, name: { key, neighbours: neighbours?.map((each) => withParts(each, steps)), copies } };
}

export const withReference = (item: unknown, reference: Reference): unknown => {
  if (!isRecord(item) || isReference(item)) return reference;
  return item["face"] === reference ? item : { ...item, face: reference };
};

/**
 * With those of all copies where there are those of all former ones. Copies for which other steps wait are shared among
 * them: the one that is on all that were left gets no others.
 */
export function onAllCopies(
  entries: readonly Entry[],
  { copiesBefore, copiesNow }: Recount,
  awaitedByOthers: ReadonlySet<string> = new Set(),
): readonly Entry[] {
  const known = groupBy(entries, identityOf);
  const gone = new Set<string>();
  const added: Entry[] = [];
  for (const entry of entries) {
    const identityWith = (name: LastingName): string => identityOf({ ...entry, name });
    const former = copiesBefore(entry.name)?.map(identityWith);
    const least = known.get(identityOf(entry))?.length ?? 0;
    if (!former || !former.every((copy) => (known.get(copy)?.length ?? 0) >= least)) continue;
    const present = copiesNow(entry.name);
    const kept = new Set(present.map(identityWith));
    for (const copy of former) if (!kept.has(copy)) gone.add(copy);
    if (awaitedByOthers.size > 0 && [...kept].some((copy) => awaitedByOthers.has(copy))) continue;
    for (const name of present) if (!known.has(identityWith(name))) added.push({ ...entry, name });
  }
  const kept = entries.filter((entry) => !gone.has(identityOf(entry)));
  return [...kept, ...added.map((entry, index) => asCopy(entry, kept.length + index + 1))];
}

/** Copied bodies share the keys of their faces, and the counter is only to tell the references apart. */
export function asCopy({ item, reference, name }: Entry, counter: number): Entry {
  const key = name.copies ? name.key.replaceAll(/#\d+(?=$|[|~])/gu, `#${counter}`) : name.key;
  return {
    item,
    reference: { ...reference, signature: { ...reference.signature, copied: true } },
    name: { ...name, key },
  };
}

/** Tells entries apart by what they are about and what is to become of it. */
export function identityOf({ item, reference, name: { key, copies } }: Entry): string {
  const { face: _, ...rest } = isRecord(item) && !isReference(item) ? item : {};
  // What lies beside the copies is in pieces between them, each with a counter of its own.
  const faces = key.split("|").map(stripDuplicateSuffix);
  return [reference.bodyId, ...faces.toSorted(), ...(copies ?? []), JSON.stringify(rest)].join(" ");
}
