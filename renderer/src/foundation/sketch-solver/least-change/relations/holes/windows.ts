import { isStraight, type Drawing } from "../../drawing.ts";
import { WAYS, widthOf, type Axis, type Figure } from "../../figure.ts";
import type { Layout } from "../../layout.ts";

/** The share by which their widths may differ: panes that were drawn by hand hardly ever have one size. */
const NEARLY = 0.06;

/** Tells windows and slots from round holes and from what slants. */
export function windowsOf({ at }: Drawing, { straight }: Layout): (figure: Figure) => boolean {
  const slanting = new Set(straight.flatMap((side) => (isStraight(side, at) ? [] : [side.shape])));
  return ({ shape, spots }) => !slanting.has(shape) && !spots.some(({ isCircle }) => isCircle);
}

export const areLike = (one: Figure, other: Figure): boolean =>
  one.curves.length === other.curves.length && WAYS.every(([axis]) => areAlike(one, other, axis));

export function areAlike(one: Figure, other: Figure, axis: Axis): boolean {
  const [width, others] = [widthOf(one, axis), widthOf(other, axis)];
  return Math.abs(width - others) < NEARLY * Math.max(width, others);
}
