import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine } from "../problem/unknowns.ts";

/** With more lines, each of which looks at all others, it takes too long. */
export const MOST_LINES = 250;

/** Where a side begins, its direction and length: it is compared with all others. */
export interface Span {
  readonly x: number;
  readonly y: number;
  readonly wayX: number;
  readonly wayY: number;
  readonly length: number;
}

export function withSpan<Line extends SolverLine>(line: Line, at: ValueOf): Line & Span {
  const [x, y] = [at(line.a.x), at(line.a.y)];
  const [wayX, wayY] = [at(line.b.x) - x, at(line.b.y) - y];
  const length = Math.hypot(wayX, wayY);
  return Object.assign({}, line, { x, y, wayX: wayX / length, wayY: wayY / length, length });
}

/** How far two sides are from each other at both ends of one, and how much of that runs along the other. */
export function sideBySide(one: Span, { x, y, wayX, wayY, length }: Span) {
  const [toX, toY] = [one.x - x, one.y - y];
  const [from, alongA] = [wayX * toY - wayY * toX, wayX * toX + wayY * toY];
  const to = from + one.length * (wayX * one.wayY - wayY * one.wayX);
  const alongB = alongA + one.length * (wayX * one.wayX + wayY * one.wayY);
  return {
    nearest: from * to > 0 ? Math.min(Math.abs(from), Math.abs(to)) : 0,
    farthest: Math.max(Math.abs(from), Math.abs(to)),
    shared: Math.min(Math.max(alongA, alongB), length) - Math.max(Math.min(alongA, alongB), 0),
    isSameWay: alongB > alongA,
  };
}
