import type { EqualUnknowns } from "./equal-unknowns.ts";
import type { Equation } from "./equations.ts";
import type { Unknown } from "./unknowns.ts";

export interface EquationGroup {
  readonly equations: readonly Equation[];
  /** The free unknowns of the equations, one for each set of equals. */
  readonly unknowns: ReadonlySet<Unknown>;
}

/** Equations that share no free unknown, directly or through others, are solved apart: the cost grows with the cube. */
export function independentGroups(equations: readonly Equation[], equals: EqualUnknowns): readonly EquationGroup[] {
  const groups = new Map<Unknown, { equations: Equation[]; unknowns: Set<Unknown> }>();
  const constant: EquationGroup[] = [];
  for (const equation of equations) {
    const free = new Set(equation.unknowns.map((unknown) => equals.representative(unknown)));
    for (const unknown of free) if (equals.isFixed(unknown)) free.delete(unknown);
    if (free.size === 0) {
      constant.push({ equations: [equation], unknowns: free });
      continue;
    }
    const met = [...new Set([...free].map((unknown) => groups.get(unknown)))].filter((group) => group !== undefined);
    const [largest = { equations: [], unknowns: new Set<Unknown>() }, ...others] = met.toSorted(
      (a, b) => b.unknowns.size - a.unknowns.size,
    );
    largest.equations.push(equation, ...others.flatMap((group) => group.equations));
    for (const unknown of [...free, ...others.flatMap((group) => [...group.unknowns])]) {
      largest.unknowns.add(unknown);
      groups.set(unknown, largest);
    }
  }
  return [...new Set(groups.values()), ...constant];
}
