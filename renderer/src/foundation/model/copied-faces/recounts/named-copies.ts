import type { CopiedParts } from "../../profiles/succession/copied-parts.ts";
import { nameInCopy, type StepParts } from "../part-names.ts";

import type { LastingName } from "./recount.ts";

/** What faces and edges are called in the copies of a sketch pattern, which are counted without the original. */
export interface NamedCopies {
  readonly count: number;
  readonly sourceOf: (name: LastingName) => LastingName;
  /** Undefined where that copy lacks a part of it. */
  readonly copyOf: (source: LastingName, place: number) => LastingName | undefined;
  /** Without what some copies lack. */
  readonly copiesOf: (source: LastingName) => readonly LastingName[];
  /** Undefined for the original, and for what the pattern doesn't copy. */
  readonly placeOf: (name: LastingName) => number | undefined;
}

export function namedCopies(sketchId: string, copies: CopiedParts, steps: StepParts): NamedCopies {
  const sources: CopiedParts = new Map(
    [...copies].flatMap(([source, ids]) => ids.flatMap((id) => (id === undefined ? [] : [[id, [source]] as const]))),
  );
  const count = Math.max(0, ...[...copies.values()].map(({ length }) => length));
  const named = (name: LastingName, parts: CopiedParts, place: number): LastingName | undefined => {
    const inCopy = (key: string): string | undefined => nameInCopy(key, steps, sketchId, parts, place);
    const key = inCopy(name.key);
    return key === undefined
      ? undefined
      : { ...name, key, neighbours: name.neighbours?.map((each) => inCopy(each) ?? each) };
  };
  const sourceOf = (name: LastingName): LastingName => named(name, sources, 0) ?? name;
  const copyOf = (source: LastingName, place: number): LastingName | undefined => named(source, copies, place);
  const places = Array.from({ length: count }, (_, place) => place);
  return {
    count,
    sourceOf,
    copyOf,
    copiesOf: (source) => places.flatMap((place) => copyOf(source, place) ?? []),
    placeOf: (name) => {
      const source = sourceOf(name);
      if (source.key === name.key) return undefined;
      return places.find((place) => copyOf(source, place)?.key === name.key);
    },
  };
}
