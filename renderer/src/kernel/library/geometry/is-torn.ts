import type { Oc, TopoDS_Shape } from "../oc.ts";

import { widestGap } from "./widest-gap.ts";

/** Whether an edge lies further beside its faces than that, in millimetres, and not since one of the shapes before. */
export function isTorn(oc: Oc, shape: TopoDS_Shape, before: readonly TopoDS_Shape[], allowed: number): boolean {
  const gap = widestGap(oc, shape);
  return gap > allowed && before.every((other) => gap > 2 * widestGap(oc, other));
}
