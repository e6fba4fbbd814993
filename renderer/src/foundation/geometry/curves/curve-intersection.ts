import type { Vec2 } from "#foundation/basics/math/vec2.ts";

/** A place where two curves meet, with its parameter on each of them. */
export interface CurveIntersection {
  readonly t1: number;
  readonly t2: number;
  readonly point: Vec2;
}
