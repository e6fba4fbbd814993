import { regionKeyEntities } from "../profiles/region-keys.ts";

import type { Sketch } from "./sketch.ts";

/** Gives fresh ids: the prefix and the next number. */
export type IdAllocator = (prefix: string) => string;

/**
 * An allocator over the ids that the sketch has now, and those it gave itself. The ids of one edit come from one
 * allocator. Curves that bounded a region keep theirs for good: later steps would take a new curve for the deleted one.
 */
export function idAllocator(sketch: Sketch): IdAllocator {
  const last = new Map<string, number>();
  return (prefix) => {
    const number = (last.get(prefix) ?? highestNumber(recordLists(sketch), prefix, "id")) + 1;
    last.set(prefix, number);
    return `${prefix}${number}`;
  };
}

/** "d" and the next number; people may have given other names. */
export const nextDimensionName = ({
  dimensions,
  reservedNames = [],
}: Pick<Sketch, "dimensions" | "reservedNames">): string =>
  `d${highestNumber([dimensions, reservedNames.map((name) => ({ name }))], "d", "name") + 1}`;

const recordLists = (sketch: Sketch): readonly (readonly { readonly id: string }[])[] => [
  sketch.entities,
  sketch.constraints,
  sketch.dimensions,
  sketch.projections ?? [],
  (sketch.projections ?? []).flatMap(({ edges = {} }) => Object.keys(edges).map((id) => ({ id }))),
  sketch.patterns ?? [],
  (sketch.patterns ?? []).flatMap(({ earlier = {} }) => Object.values(earlier).map((id) => ({ id }))),
  (sketch.regionMemory ?? []).flatMap(({ key }) => regionKeyEntities(key).map((id) => ({ id }))),
];

/** The largest number that stands right after the prefix and ends the text; 0 when there is none. */
function highestNumber<Field extends string>(
  lists: readonly (readonly Readonly<Record<Field, string>>[])[],
  prefix: string,
  field: Field,
): number {
  let highest = 0;
  for (const list of lists) {
    for (const record of list) {
      const text = record[field];
      if (!text.startsWith(prefix)) continue;
      const digits = text.slice(prefix.length);
      // Beyond the safe integers the next number would be the same again.
      if (/^\d+$/.test(digits) && Number(digits) < Number.MAX_SAFE_INTEGER) highest = Math.max(highest, Number(digits));
    }
  }
  return highest;
}

/** A sketch that a step makes by copying another; no stored step holds it. */
export interface DerivedSketch {
  /** The step that made it. */
  readonly featureId: string;
  readonly index: number;
}

export const derivedSketchId = ({ featureId, index }: DerivedSketch): string => `${featureId}:sketch:${index}`;

export function parseDerivedSketchId(id: string): DerivedSketch | undefined {
  const match = /^(.*):sketch:(\d+)$/s.exec(id);
  return match ? { featureId: match[1] ?? "", index: Number(match[2]) } : undefined;
}
