import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { PulledShapes } from "../dragging/pulled-shapes.ts";
import { drawingOf, type Drawing } from "../drawing/drawing.ts";
import type { Equation } from "../problem/equations.ts";
import type { SolverProblem } from "../problem/solver-problem.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { arrange } from "../solving/arrangement.ts";
import { connectParts } from "../solving/connected-parts.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import { isMet, isSolved } from "../solving/is-met.ts";
import { MOST_TERMS } from "../solving/minimising/cost.ts";
import { dependenceFinder, type Dependent } from "../solving/minimising/dependence.ts";
import { LeastSum } from "../solving/minimising/least-sum.ts";
import { placeRest } from "../solving/solve-problem.ts";
import { withoutTears } from "../solving/without-tears.ts";

import { drawingTraits } from "./drawing-traits.ts";
import { toldOnce } from "./told-once.ts";
import type { Trait } from "./trait.ts";

/**
 * Of all places where the geometry has what is asked of it, takes it to the one that changes least of the drawing, in the
 * fewest places. False where it finds none; then it stays where it is. A drag tells which shapes are pulled.
 */
export function changeLeast(
  problem: SolverProblem,
  sketch: Sketch,
  keepsWalls: boolean,
  pulledIn?: (drawing: Drawing) => PulledShapes | undefined,
): boolean {
  const { geometry, items } = problem;
  const { unknowns } = geometry;
  const news = new Set(items.flatMap((item) => (isMet(item, unknowns.valueOf) ? [] : [item.ownerId])));
  if (news.size === 0) return true;
  const drawing = drawingOf(sketch, problem, (id) => !pulledIn && news.has(id));
  const traits = drawingTraits(drawing, pulledIn?.(drawing), keepsWalls);
  const named = new Set<Unknown>();
  for (const trait of traits) for (const unknown of trait.unknowns) named.add(unknown);
  const arrangement = arrange(withoutTears(problem), named);
  const { equals, groups, contradictory } = arrangement;
  if (contradictory.size > 0) return false;
  const equations = groups.flatMap(({ parts }) => parts);
  const dependence = dependenceFinder(equals, unknowns);
  // Both ends of a level side ask for the same height: said twice, that would push others aside by rounding.
  const settled = new Set<Unknown>();
  const asked = equations.map(dependence.ofEquation).filter(({ unknowns: [only, ...others] }) => {
    if (only === undefined || others.length > 0) return true;
    return !settled.has(only) && settled.add(only);
  });
  const kept = toldOnce(traits, equals, dependence.besideDrawing);
  const form = new Set(kept.filter(isForm));
  const felt = kept.map((trait) => dependence.ofCost(trait));
  for (const { parts, unknowns: moving } of connectParts<Dependent<Equation> | Dependent<Trait>>(
    [...asked, ...felt],
    equals,
  )) {
    const conditions = parts.filter((each): each is Dependent<Equation> => "errors" in each.part);
    const own = parts.filter((each): each is Dependent<Trait> => "weight" in each.part);
    const isSettled = conditions.every(({ part }) => isSolved(part, equals.valueOf));
    if (isSettled && !own.some(({ part }) => hasChanged(part, equals.valueOf))) continue;
    if (!new LeastSum(conditions, own, moving, equals, form).minimise()) return false;
  }
  placeRest(arrangement);
  unknowns.take(equals.valueOf);
  return true;
}

/** Directions, widths and heights, and what is level. */
const isForm = ({ kind, about }: Trait): boolean =>
  kind === "turn" || about === "extent" || about === "alignment" || about === "flush";

const slopes = new Float64Array(MOST_TERMS);

/** Holes, notches and smaller rings go along with the size of their disc, though no equation is left to solve there. */
const hasChanged = ({ kind, measure }: Trait, valueOf: (unknown: Unknown) => number): boolean => {
  if (kind !== "other" && kind !== "least length") return false;
  const change = measure(valueOf, slopes);
  return (kind === "other" ? Math.abs(change) : change) > SAME_VALUE;
};
