import type { ValueOf } from "../problem/equations.ts";
import type { SolverLine } from "../problem/unknowns.ts";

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
