import type { Vec2 } from "#foundation/basics/math/vec2.ts";

export type Profile = "round" | "angle" | "flat" | "dome" | readonly Vec2[];
export type CombineMode = "add" | "sub" | "max" | "min" | "replace";
/** What a shape stands on: the surface as it is, the plane, or a height. */
export type StandingBase = "body" | "flat" | number;

/** The function that runs straight from point to point, and level before the first and after the last. */
export function piecewiseLinear(unsorted: readonly Vec2[]): (x: number) => number {
  const points = unsorted.toSorted((a, b) => a[0] - b[0]);
  return (x) => {
    let before: Vec2 | undefined;
    for (const point of points) {
      if (x <= point[0]) {
        return before ? before[1] + ((x - before[0]) / (point[0] - before[0])) * (point[1] - before[1]) : point[1];
      }
      before = point;
    }
    return before?.[1] ?? 0;
  };
}

const NAMED_PROFILES = {
  round: (t: number) => Math.sqrt(1 - (1 - t) ** 2),
  dome: (t: number) => 1 - (1 - t) ** 2,
  angle: (t: number) => t,
  flat: (t: number) => (t > 0 ? 1 : 0),
};

/** From 0 at the edge of a shape to 1 at its crest. */
export const profileCurve = (profile: Profile): ((t: number) => number) =>
  typeof profile === "string" ? NAMED_PROFILES[profile] : piecewiseLinear(profile);

/** The height of a sample once a shape that is `shape` high there has been put on it. */
export function combineHeight(mode: CombineMode, base: StandingBase, height: number, shape: number): number {
  if (mode === "add") return (height || 0) + shape;
  if (mode === "sub") return (height || 0) - shape;
  const top = (base === "body" ? height || 0 : base === "flat" ? 0 : base) + shape;
  return mode === "replace" || Number.isNaN(height) ? top : Math[mode](height, top);
}
