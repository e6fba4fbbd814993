import { MOST_TERMS } from "../../drawing/measures.ts";
import { changeOf } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { Equation } from "../../problem/equations.ts";
import type { SolverProblem } from "../../problem/solver-problem.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { arrange } from "../arrangement.ts";
import { connectParts } from "../connected-parts.ts";
import { SAME_VALUE } from "../equal-unknowns.ts";
import { isSolved } from "../is-met.ts";
import { placeRest } from "../solve-problem.ts";
import { withoutTears } from "../without-tears.ts";

import { dependenceFinder, type Dependent } from "./dependence.ts";
import { LeastSum } from "./least-sum.ts";
import { toldOnce } from "./told-once.ts";

/**
 * Takes the geometry to where it has what is asked and the traits change least, each group of unknowns by itself that have
 * to do with each other. False where it finds no way; then nothing moves.
 */
export function minimiseChanges(problem: SolverProblem, traits: readonly Trait[]): boolean {
  const { unknowns } = problem.geometry;
  const isNamed = new Uint8Array(unknowns.values.length);
  for (const trait of traits) for (const unknown of trait.unknowns) isNamed[unknown] = 1;
  const arrangement = arrange(withoutTears(problem), (unknown) => isNamed[unknown] === 1);
  const { equals, groups, contradictory } = arrangement;
  if (contradictory.size > 0) return false;
  const dependence = dependenceFinder(equals, unknowns);
  // Both ends of a level side ask for the same height: said twice, that takes longer, and pushes others aside by rounding.
  const settled = new Set<Unknown>();
  const asked = groups
    .flatMap(({ parts }) => parts)
    .map(dependence.ofEquation)
    .filter(({ unknowns: [only, ...others] }) => {
      if (only === undefined || others.length > 0) return true;
      return !settled.has(only) && settled.add(only);
    });
  const kept = traits.map(dependence.ofTrait);
  for (const { parts, unknowns: moving } of connectParts<Dependent<Equation> | Dependent<Trait>>(
    [...asked, ...kept],
    equals,
  )) {
    const conditions = parts.filter((each): each is Dependent<Equation> => "errors" in each.part);
    const own = parts.filter((each): each is Dependent<Trait> => "weight" in each.part);
    const isSettled = conditions.every(({ part }) => isSolved(part, equals.valueOf));
    if (isSettled && !own.some(({ part }) => hasChanged(part, equals.valueOf))) continue;
    if (!new LeastSum(conditions, toldOnce(own, equals, dependence.besideDrawing), moving, equals).minimise())
      return false;
  }
  placeRest(arrangement);
  unknowns.take(equals.valueOf);
  return true;
}

const slopes = new Float64Array(MOST_TERMS);

/** Holes, notches and smaller rings go along with the size of their disc, though no equation is left to solve there. */
const hasChanged = (trait: Trait, valueOf: (unknown: Unknown) => number): boolean => {
  const { kind, measure } = trait;
  if (kind !== "other" && kind !== "limit") return false;
  const change = changeOf(trait, measure(valueOf, slopes));
  return (kind === "other" ? Math.abs(change) : change) > SAME_VALUE;
};
