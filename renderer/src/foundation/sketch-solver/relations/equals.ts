import { type Measured, together } from "../drawing/measures.ts";
import { SAME_PLACE } from "../drawing/places.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";

/** Those that are meant as equal may differ by this share of a size: by hand they are hardly ever the same. */
export const ABOUT_EQUAL = 0.07;

/** A length, a distance or a radius that may be meant to be as large as others. */
export interface Equal {
  /** Only what agrees in all of this is compared, such as the outline and the axis. */
  readonly among: readonly unknown[];
  readonly measured: Measured;
  /** Also compared, such as how long the next side is. */
  readonly looks?: readonly number[];
  /** By so much others may differ. */
  readonly tolerance: number;
  readonly weight: number;
}

/**
 * What is about equal stays so: so is what lies in the middle or in a row of equal steps, walls of one thickness, stairs and
 * bolt circles. Each stays as many times as large as the next smaller one: fins that were drawn by hand grow alike.
 */
export function equalTraits(all: readonly Equal[]): readonly Trait[] {
  const groups: Equal[][] = [];
  for (const each of all.toSorted((one, other) => sizeOf(one) - sizeOf(other))) {
    const group = groups.find((others) => areAlike(others.at(-1), each));
    if (group) group.push(each);
    else groups.push([each]);
  }
  return groups.flatMap((group) =>
    group.slice(1).flatMap((each, i) => {
      const former = group[i];
      if (!former) return [];
      const difference = together([each.measured, 1], [former.measured, -sizeOf(each) / sizeOf(former)]);
      // The more are alike, the less it is by chance.
      return keep("alike", each.weight * (group.length - 1), difference, sizeOf(each));
    }),
  );
}

const sizeOf = ({ measured }: Equal): number => Math.max(measured.drawn, SAME_PLACE);

const areAlike = (one: Equal | undefined, other: Equal): boolean =>
  one !== undefined &&
  one.among.every((each, i) => each === other.among[i]) &&
  Math.hypot(sizeOf(one) - sizeOf(other), ...(one.looks ?? []).map((look, i) => look - (other.looks?.[i] ?? 0))) <
    other.tolerance;
