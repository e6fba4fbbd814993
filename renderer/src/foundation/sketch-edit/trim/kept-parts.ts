import type { Crossing } from "./crossings.ts";

/** What a trim leaves of a curve. Without a cut the part ends where the curve ends; on a closed curve it may pass the seam. */
export interface KeptPart {
  readonly from?: Crossing;
  readonly to?: Crossing;
}

/** Everything but the piece that holds the place `t`; nothing when no cut bounds that piece. */
export function keptParts(crossings: readonly Crossing[], t: number, isClosed: boolean): readonly KeptPart[] {
  const next = crossings.findIndex((crossing) => crossing.t > t);
  if (isClosed) {
    const from = crossings[Math.max(next, 0)];
    const to = crossings.at(Math.max(next, 0) - 1);
    return from && to && from !== to ? [{ from, to }] : [];
  }
  const to = next < 0 ? crossings.at(-1) : crossings[next - 1];
  const from = crossings[next];
  return [...(to ? [{ to }] : []), ...(from ? [{ from }] : [])];
}
