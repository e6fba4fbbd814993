/*
 * Splits parts into independent groups, so that each can be solved on its own. Parts go in one at
 * a time, and a part that touches several groups merges them. Unknowns count by their
 * representative, and fixed ones connect nothing.
 */
import type { Unknown } from "../problem/unknowns.ts";

import type { EqualUnknowns } from "./equal-unknowns.ts";

export interface ConnectedParts<Part> {
  readonly parts: readonly Part[];
  /** The free unknowns of the parts, one for each set of equals. */
  readonly unknowns: ReadonlySet<Unknown>;
}

/** Brings together what shares a free unknown, directly or through others; parts without one stay alone. */
export function connectParts<Part extends { readonly unknowns: readonly Unknown[] }>(
  parts: readonly Part[],
  equals: EqualUnknowns,
): readonly ConnectedParts<Part>[] {
  // Each free unknown points to the group that holds it, so one group appears here under many
  // keys.
  const groups = new Map<Unknown, { parts: Part[]; unknowns: Set<Unknown> }>();
  const alone: ConnectedParts<Part>[] = [];
  for (const part of parts) {
    const known = commonGroup(part);
    if (known) {
      known.parts.push(part);
      continue;
    }
    const free = new Set<Unknown>();
    for (const unknown of part.unknowns) if (!equals.isFixed(unknown)) free.add(equals.representative(unknown));
    if (free.size === 0) {
      alone.push({ parts: [part], unknowns: free });
      continue;
    }
    const met = new Set([...free].map((unknown) => groups.get(unknown)).filter((group) => group !== undefined));
    // Merging into the largest group leaves the fewest unknowns to point elsewhere. With groups
    // {1, 2, 3} and {4, 5}, a part on 3 and 4 moves only 4 and 5. Where no group is met, a new one
    // starts.
    const [largest = { parts: [], unknowns: new Set<Unknown>() }, ...others] = [...met].toSorted(
      (a, b) => b.unknowns.size - a.unknowns.size,
    );
    largest.parts.push(part);
    for (const group of [{ parts: [], unknowns: free }, ...others]) {
      largest.parts.push(...group.parts);
      for (const unknown of group.unknowns) {
        largest.unknowns.add(unknown);
        groups.set(unknown, largest);
      }
    }
  }
  // The set removes the repeats of groups that hold several unknowns.
  return [...new Set(groups.values()), ...alone];

  /** Most parts have nothing new to join. */
  function commonGroup({ unknowns }: Part) {
    let common: ReturnType<typeof groups.get>;
    for (const unknown of unknowns) {
      if (equals.isFixed(unknown)) continue;
      const group = groups.get(equals.representative(unknown));
      // An unknown without a group, or a second group, means there is something to join, which the
      // slower path does.
      if (!group || (common && common !== group)) return undefined;
      common = group;
    }
    return common;
  }
}
