import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

interface Gap {
  readonly between: string;
  readonly curves: readonly string[];
}

/**
 * Of the curves around a region, those in question that lie alone between two others, by these two; or the only one of
 * all, by nothing.
 */
export function loneCurves(around: readonly string[], isMeant: (id: string) => boolean): ReadonlyMap<string, string> {
  const lone = [...groupBy(gapsIn(around, isMeant), ({ between }) => between)].flatMap(([between, [gap, another]]) => {
    const [curve, ...others] = new Set(gap?.curves);
    return curve !== undefined && others.length === 0 && !another ? [[between, curve] as const] : [];
  });
  return new Map(lone);
}

function gapsIn(around: readonly string[], isMeant: (id: string) => boolean): readonly Gap[] {
  const start = around.findIndex((id) => !isMeant(id));
  const [first] = around.slice(start);
  if (start < 0 || first === undefined) return [{ between: "", curves: around }];
  const gaps: Gap[] = [];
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
