import { type Measured, together } from "../drawing/measures.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";

/** A length, a distance or a radius that may be meant to be as large as others. */
export interface Equal {
  /** Only what agrees in all of this is compared, such as the outline and the axis. */
  readonly among: readonly unknown[];
  readonly measured: Measured;
  readonly size: number;
  /** Sizes that tell what it looks like, and by how much those of others may differ: by hand they are hardly ever the same. */
  readonly looks: readonly number[];
  readonly tolerance: number;
  readonly weight: number;
  /** Rather than the difference: so fins that were drawn by hand grow alike. */
  readonly keepsRatio?: boolean;
}

/**
 * What is about equal stays so: so is what lies in the middle or in a row of equal steps,
 * walls of one thickness, stairs and bolt circles. Each goes on differing from another one by as much.
 */
export function equalTraits(all: readonly Equal[]): readonly Trait[] {
  const groups: Equal[][] = [];
  for (const each of all.toSorted((one, other) => one.size - other.size)) {
    const group = groups.find((others) => areAlike(others.at(-1), each));
    if (group) group.push(each);
    else groups.push([each]);
  }
  return groups.flatMap((group) =>
    group.flatMap((each, i) => {
      const former = group[i - 1];
      if (!former) return [];
      const difference = together(
        [each.measured, 1],
        [former.measured, each.keepsRatio ? -each.size / former.size : -1],
      );
      // The more are alike, the less it is by chance.
      return keep("alike", each.weight * (group.length - 1), difference, each.size);
    }),
  );
}

const areAlike = (one: Equal | undefined, other: Equal): boolean =>
  one !== undefined &&
  one.among.every((each, i) => each === other.among[i]) &&
  Math.hypot(...one.looks.map((look, i) => look - (other.looks[i] ?? 0))) < other.tolerance;
