import type { SketchConstraint } from "#foundation/model/sketch/sketch.ts";

/** Whether coincident constraints hold two points together, if need be by way of others. */
export function areCoincident(constraints: readonly SketchConstraint[], first: string, second: string): boolean {
  const pairs = constraints.filter(({ kind }) => kind === "coincident").map(({ refs }) => refs);
  const reached = new Set([first]);
  // A set visits what is added to it meanwhile.
  for (const id of reached) {
    for (const pair of pairs) if (pair.includes(id)) for (const other of pair) reached.add(other);
  }
  return reached.has(second);
}
