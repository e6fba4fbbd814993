/*
 * Takes a line's present direction as a constant line from (0, 0) to its unit vector, and holds
 * the angle between the two at zero.
 */
import { normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import { angleBetween, type Equation } from "./equations.ts";
import type { SolverGeometry } from "./solver-geometry.ts";
import type { SolverLine } from "./unknowns.ts";

/** The line neither turns nor runs the other way, whatever its length. */
export function keepDirection(geometry: SolverGeometry, line: SolverLine): Equation {
  const { unknowns } = geometry;
  const constant = (value: number) => unknowns.addConstant(value);
  const [x, y] = normalize2(sub2(geometry.position(line.b), geometry.position(line.a)));
  const direction = { a: { x: constant(0), y: constant(0) }, b: { x: constant(x), y: constant(y) } };
  // A reversed line is off by π here, while `parallel` would accept it.
  return angleBetween(direction, line, constant(0));
}
