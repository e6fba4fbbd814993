import type { Law_Function } from "replicad-opencascadejs";

import type { Oc } from "#kernel/library/oc.ts";

/** The size of the profile along a path: 1 at a share of its length, and from there evenly to the scale at the ends. */
export interface Scaling {
  readonly scale: number;
  readonly neutral: number;
}

const AT_END = 1e-6;
const STEPS_PER_SIDE = 16;

export const isInside = (share: number): boolean => share > AT_END && share < 1 - AT_END;

export function scaleAt({ scale, neutral }: Scaling, share: number): number {
  const end = isInside(neutral) ? Number(share > neutral) : 1 - Math.round(neutral);
  return 1 + ((scale - 1) * (share - neutral)) / (end - neutral);
}

/** For the part of the path between two shares, which the library spreads over the law's range. */
export function scaleLaw(oc: Oc, scaling: Scaling, from: number, to: number): Law_Function {
  const [first, last] = [scaleAt(scaling, from), scaleAt(scaling, to)];
  const turn = (scaling.neutral - from) / (to - from);
  if (!isInside(turn)) {
    const linear = new oc.Law_Linear();
    linear.Set(0, first, 1, last);
    return linear;
  }
  const values = new oc.NCollection_Array1_gp_Pnt2d(1, 2 * STEPS_PER_SIDE + 1);
  for (let index = 0; index <= 2 * STEPS_PER_SIDE; index++) {
    const side = index / STEPS_PER_SIDE - 1;
    const place = turn + side * (side < 0 ? turn : 1 - turn);
    values.SetValue(index + 1, new oc.gp_Pnt2d(place, scaleAt(scaling, from + place * (to - from))));
  }
  const law = new oc.Law_Interpol();
  law.Set(values, (1 - first) / turn, (last - 1) / (1 - turn), false);
  return law;
}
