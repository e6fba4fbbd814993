import type { RecountedCopies } from "../../profiles/succession/recounted-patterns.ts";
import type { StepParts } from "../part-names.ts";

import { namedCopies, type NamedCopies } from "./named-copies.ts";
import type { LastingName, Recount } from "./recount.ts";

interface Grid {
  /** Along both directions. */
  readonly counts: readonly [number, number];
  readonly copies: NamedCopies;
}

/**
 * The rows of a grid that get longer, or its columns. Where the outer holes break through a side, they lack edges that
 * the others have: a step on these is on whole rows, but not on the whole grid.
 */
export function recountedRows(
  sketchId: string,
  { former, present, ...copies }: RecountedCopies,
  steps: StepParts,
): readonly Recount[] {
  if (former.kind !== "linear" || present.kind !== "linear") return [];
  const { count2: rowsBefore = 1 } = former;
  const { count2: rowsNow = 1 } = present;
  if (rowsBefore === 1 || rowsNow === 1) return [];
  const before: Grid = {
    counts: [former.count, rowsBefore],
    copies: namedCopies(sketchId, copies.before, steps),
  };
  const now: Grid = {
    counts: [present.count, rowsNow],
    copies: namedCopies(sketchId, copies.now, steps),
  };
  return ([0, 1] as const)
    .filter((direction) => now.counts[direction] > before.counts[direction])
    .map((direction) => rowsAlong(direction, before, now));
}

function rowsAlong(direction: 0 | 1, before: Grid, now: Grid): Recount {
  const across = direction === 0 ? 1 : 0;
  const nameAt = ({ counts, copies }: Grid, source: LastingName, at: number, row: number): LastingName | undefined => {
    const [along, beside] = direction === 0 ? [at, row] : [row, at];
    // Copies are counted along the second direction first, without the original.
    const place = along * counts[1] + beside - 1;
    return place < 0 ? source : copies.copyOf(source, place);
  };
  const rowsOf = new Map<string, ReadonlyMap<string, number>>();
  /** The number of the row that begins with this name, if any does. */
  const rowFrom = (name: LastingName, source: LastingName): number | undefined => {
    const known = rowsOf.get(source.key);
    if (known) return known.get(name.key);
    const first = Array.from({ length: before.counts[across] }, (_, row) => nameAt(before, source, 0, row)?.key ?? "");
    // What the pattern doesn't copy has the same name everywhere.
    const rows = new Map(new Set(first).size === first.length ? first.map((key, row) => [key, row] as const) : []);
    rowsOf.set(source.key, rows);
    return rows.get(name.key);
  };
  const rowIn = (grid: Grid, name: LastingName): readonly LastingName[] | undefined => {
    const source = before.copies.sourceOf(name);
    const row = rowFrom(name, source);
    if (row === undefined || row >= grid.counts[across]) return undefined;
    return Array.from({ length: grid.counts[direction] }, (_, at) => nameAt(grid, source, at, row)).filter(
      (copy) => copy !== undefined,
    );
  };
  return {
    copiesBefore: (name) => rowIn(before, name),
    copiesNow: (name) => rowIn(now, name) ?? [],
  };
}
