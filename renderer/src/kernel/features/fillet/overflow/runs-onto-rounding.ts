import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { isSmooth } from "../is-smooth.ts";

import { farEdgeOf, shortCylinderAt, sidesOfEdge, type FilletedBody } from "./edge-sides.ts";

/** Whether a face that the fillet runs over passes smoothly into the one beyond, as it does into an older rounding. */
export function runsOntoRounding(context: KernelContext, body: FilletedBody, edge: number): boolean {
  const overrun = sidesOfEdge(body, edge).filter(({ isOverrun }) => isOverrun);
  const borders = [shortCylinderAt(body, edge)?.farEdge, ...overrun.map((side) => farEdgeOf(body, side)?.index)];
  return borders.some((border) => border !== undefined && isSmooth(context, body, border));
}
