import { MOST_TERMS } from "../../drawing/measures.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { Equation } from "../../problem/equations.ts";
import type { Unknown, Unknowns } from "../../problem/unknowns.ts";
import { EqualUnknowns } from "../equal-unknowns.ts";

/** An equation or a trait, and what it depends on. */
export interface Dependent<Part> {
  readonly part: Part;
  /** For each unknown that it names, the one that stands for all its equals; nothing where its value doesn't matter. */
  readonly terms: readonly (Unknown | undefined)[];
  /** All of these. */
  readonly unknowns: readonly Unknown[];
}

/** Millimetres. */
const SHIFT = 0.1;
const NO_SLOPE = 1e-9;

/**
 * Finds what equations and traits depend on. It is less than what they name: the length of a line whose ends are level
 * in any case has nothing to do with its height, and its direction with nothing at all. So most sketches fall apart into
 * widths and heights, and only those of one kind have to change.
 */
export function dependenceFinder(equals: EqualUnknowns, unknowns: Unknowns) {
  const slopes = new Float64Array(MOST_TERMS);
  // Off the drawing, where nothing is level by chance.
  const places = new EqualUnknowns(unknowns);
  for (const unknown of unknowns.values.keys()) {
    const own = equals.representative(unknown);
    places.setValue(unknown, equals.valueOf(own) + (equals.isFixed(own) ? 0 : SHIFT * Math.sin(own + 1)));
  }
  const { valueOf } = places;

  function dependent<Part extends Equation | Trait>(
    part: Part,
    matters: (own: Unknown, all: readonly Unknown[]) => boolean,
  ): Dependent<Part> {
    const all = part.unknowns.map((unknown) => equals.representative(unknown));
    const terms = all.map((own) => (!equals.isFixed(own) && matters(own, all) ? own : undefined));
    return { part, terms, unknowns: terms.filter((own) => own !== undefined) };
  }

  /** By the slopes that were measured last. */
  const hasSlope = (own: Unknown, all: readonly Unknown[]): boolean => {
    let slope = 0;
    for (let i = 0; i < all.length; i++) if (all[i] === own) slope += slopes[i] ?? 0;
    return Math.abs(slope) > NO_SLOPE;
  };
  let former: Dependent<Trait> | undefined;
  const ofTrait = (trait: Trait): Dependent<Trait> => {
    // Both traits of a length depend on the same.
    if (former?.part.measure === trait.measure) return { part: trait, terms: former.terms, unknowns: former.unknowns };
    trait.measure(valueOf, slopes);
    const found = dependent(trait, hasSlope);
    former = found;
    return found;
  };
  const ofEquation = (equation: Equation): Dependent<Equation> => {
    const present = equation.errors(valueOf);
    return dependent(equation, (own) => {
      const shifted = (unknown: Unknown): number =>
        valueOf(unknown) + (equals.representative(unknown) === own ? SHIFT : 0);
      return equation.errors(shifted).some((error, i) => !(Math.abs(error - (present[i] ?? 0)) < NO_SLOPE));
    });
  };
  return { ofTrait, ofEquation, besideDrawing: valueOf };
}
