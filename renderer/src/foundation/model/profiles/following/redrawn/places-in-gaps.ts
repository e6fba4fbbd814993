import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

export interface PlaceInGap {
  /** The curves before and after the gap; empty when nothing else is around the region. */
  readonly between: string;
  /** From 0. */
  readonly place: number;
  readonly count: number;
}

/** Where the curves in question stand in the gaps that they leave between the others around a region. */
export function placesInGaps(
  around: readonly string[],
  isMeant: (id: string) => boolean,
): ReadonlyMap<string, PlaceInGap> {
  const places = new Map<string, PlaceInGap>();
  for (const [between, [gap, another]] of groupBy(gapsIn(around, isMeant), (found) => found.between)) {
    const curves = [...new Set(gap?.curves)];
    // Two gaps between the same curves can't be told apart.
    if (!another) for (const [place, id] of curves.entries()) places.set(id, { between, place, count: curves.length });
  }
  return places;
}

function gapsIn(around: readonly string[], isMeant: (id: string) => boolean) {
  const start = around.findIndex((id) => !isMeant(id));
  const [first] = around.slice(start);
  if (start < 0 || first === undefined) return [{ between: "", curves: around }];
  const gaps: { readonly between: string; readonly curves: readonly string[] }[] = [];
  let before = first;
  let curves: string[] = [];
  for (const id of [...around.slice(start + 1), ...around.slice(0, start + 1)]) {
    if (isMeant(id)) {
      curves.push(id);
      continue;
    }
    if (curves.length > 0) gaps.push({ between: JSON.stringify([before, id]), curves });
    [before, curves] = [id, []];
  }
  return gaps;
}
