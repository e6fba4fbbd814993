import type { ValueOf } from "../../../problem/equations.ts";
import type { SolverLine } from "../../../problem/unknowns.ts";
import type { AXES } from "../../drawing.ts";
import { placeTrait, type Trait } from "../../trait.ts";

type AxisName = (typeof AXES)[number];

const extentOf = ({ a, b }: SolverLine, axis: AxisName, at: ValueOf): number => at(b[axis]) - at(a[axis]);

/** Whether two lines reach about as far along an axis. */
export const areAlike = (one: SolverLine, other: SolverLine, axis: AxisName, near: number, at: ValueOf): boolean =>
  Math.abs(Math.abs(extentOf(one, axis, at)) - Math.abs(extentOf(other, axis, at))) < near;

/** In order of their levels, each with all that are on it. */
export function levelsOf<Item>(
  items: readonly Item[],
  levelOf: (item: Item) => number,
  near: number,
): readonly (readonly Item[])[] {
  const levels: Item[][] = [];
  for (const item of items.toSorted((one, other) => levelOf(one) - levelOf(other))) {
    const former = levels.at(-1)?.at(-1);
    if (former === undefined || levelOf(item) - levelOf(former) > near) levels.push([]);
    levels.at(-1)?.push(item);
  }
  return levels;
}

/** Along an axis one line gets so many times as long as the other does. */
export function alikeTrait(weight: number, line: SolverLine, twin: SolverLine, axis: AxisName, at: ValueOf): Trait {
  const length = Math.hypot(extentOf(line, "x", at), extentOf(line, "y", at));
  const times = extentOf(line, axis, at) / extentOf(twin, axis, at);
  const terms = [
    [line.b[axis], 1],
    [line.a[axis], -1],
    [twin.b[axis], -times],
    [twin.a[axis], times],
  ] as const;
  return placeTrait("twins", weight, terms, length, at);
}
