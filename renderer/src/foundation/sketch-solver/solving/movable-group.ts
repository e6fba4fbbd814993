import type { Equation } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";

import type { EquationGroup } from "./arrangement.ts";
import { planElimination, type Place } from "./elimination.ts";
import { SAME_VALUE, type EqualUnknowns } from "./equal-unknowns.ts";

/** Values of a group's unknowns, or changes to them, in the group's order. */
export type GroupPlace = Float64Array;

interface Slopes {
  /** What each condition lacks, in units of its slope. */
  readonly errors: Float64Array;
  /** Of each condition along each of its unknowns, in the order of the places; the squares of one condition add to 1. */
  readonly slopes: Float64Array;
}

/** Millimetres. Rounding and curvature each spoil about the ninth digit of the slopes. */
const PROBE = 1e-5;
/** A condition that changes less with any unknown does not depend on them at all. */
const NO_SLOPE = 1e-6;
/** So many conditions may name an unknown before it counts as shared. */
const USUAL_USES = 8;
/** By how much a step may miss the conditions, so that they may depend on one another. */
export const LEAST_SLACK = 1e-11;

/** A group of equations that is moved about to solve it, led by the slopes of its conditions. */
export class MovableGroup {
  readonly unknowns: readonly Unknown[];
  readonly #equals: EqualUnknowns;
  readonly #equations: EquationGroup["parts"];
  /** By equation, the places of its unknowns in the group. */
  readonly #indices: readonly (readonly number[])[];
  readonly #conditionCount: number;
  /** Of the conditions along their unknowns. */
  readonly #placeCount: number;
  readonly #eliminate: ReturnType<typeof planElimination>;

  constructor({ parts, unknowns }: EquationGroup, equals: EqualUnknowns) {
    this.#equals = equals;
    this.#equations = parts;
    this.unknowns = [...unknowns];
    const order = new Map(this.unknowns.map((unknown, index) => [unknown, index]));
    this.#indices = parts.map((equation) => {
      const own = new Set(equation.unknowns.map((unknown) => order.get(equals.representative(unknown))));
      return [...own].filter((index) => index !== undefined);
    });

    const places: Place[] = [];
    let row = this.unknowns.length;
    parts.forEach(({ errors }, equation) => {
      for (const _ of errors(equals.valueOf)) {
        for (const index of this.#indices[equation] ?? []) places.push([row, index]);
        row += 1;
      }
    });
    this.#conditionCount = row - this.unknowns.length;
    this.#placeCount = places.length;
    this.#eliminate = planElimination(row, places, leadingUnknowns(places, this.#measure().slopes));
  }

  get place(): GroupPlace {
    return Float64Array.from(this.unknowns, this.#equals.valueOf);
  }

  /** Puts the group a share of the step away from a place. */
  put(place: GroupPlace, step?: GroupPlace, share = 1): void {
    this.unknowns.forEach((unknown, index) =>
      this.#equals.setValue(unknown, (place[index] ?? 0) + share * (step?.[index] ?? 0)),
    );
  }

  /** How far it is from being solved, in millimetres and radians. */
  get error(): number {
    let sum = 0;
    for (const { errors } of this.#equations) {
      for (const error of errors(this.#equals.valueOf)) sum += error * error;
    }
    return Math.sqrt(sum);
  }

  /** The degrees of freedom that the equations leave, and how many conditions follow from the others. */
  rank(): { readonly freedom: number; readonly repetitions: number } {
    const { slopes } = this.#measure();
    const determinant = (slack: number): number =>
      this.#eliminate(
        this.#diagonal(() => 1, slack),
        slopes,
      ).logDeterminant();
    // Such a condition leaves nothing but the slack, and the determinant shrinks along with that.
    const repetitions = Math.round((determinant(1e-9) - determinant(1e-11)) / Math.log(100));
    return { freedom: this.unknowns.length - this.#conditionCount + repetitions, repetitions };
  }

  /**
   * Finds the step closest to a wish, by the weights of the unknowns, of those that should meet all conditions. More
   * slack makes shorter steps.
   */
  steps(weightOf: (unknown: Unknown) => number, slack = LEAST_SLACK): (wish: GroupPlace) => GroupPlace {
    const solve = this.#linearSolver(weightOf, slack);
    return (wish) => solve(wish).subarray(0, wish.length);
  }

  /** The equations that no step could meet together. */
  contradictions(): readonly Equation[] {
    const solution = this.#linearSolver(() => 1, LEAST_SLACK)(new Float64Array(this.unknowns.length));
    const unmet = solution.subarray(this.unknowns.length).map((pressure) => Math.abs(pressure * LEAST_SLACK));
    const most = Math.max(...unmet);
    if (most < SAME_VALUE) return [];
    let condition = 0;
    return this.#equations.filter(({ errors }) => {
      const own = unmet.subarray(condition, (condition += errors(this.#equals.valueOf).length));
      return own.some((error) => error > most / 1000);
    });
  }

  /** Gives the step, followed by the pressure with which each condition resists. */
  #linearSolver(weightOf: (unknown: Unknown) => number, slack: number): (wish: GroupPlace) => Float64Array {
    const { errors, slopes } = this.#measure();
    const diagonal = this.#diagonal((unknown) => weightOf(unknown) * this.#equals.reluctanceOf(unknown), slack);
    const { solve } = this.#eliminate(diagonal, slopes);
    return (wish) => {
      const side = new Float64Array(diagonal.length);
      wish.forEach((value, index) => (side[index] = value * (diagonal[index] ?? 0)));
      errors.forEach((error, row) => (side[wish.length + row] = -error));
      solve(side);
      return side;
    };
  }

  #diagonal(weightOf: (unknown: Unknown) => number, slack: number): Float64Array {
    const diagonal = new Float64Array(this.unknowns.length + this.#conditionCount).fill(-slack);
    this.unknowns.forEach((unknown, index) => (diagonal[index] = weightOf(unknown)));
    return diagonal;
  }

  /** It runs for each step of a drag, over thousands of slopes. */
  #measure(): Slopes {
    const { valueOf } = this.#equals;
    const errors = new Float64Array(this.#conditionCount);
    const slopes = new Float64Array(this.#placeCount);
    let condition = 0;
    let place = 0;
    this.#equations.forEach((equation, number) => {
      const indices = this.#indices[number] ?? [];
      const own = equation.errors(valueOf);
      for (let i = 0; i < indices.length; i++)
        this.#probe(equation, indices[i] ?? 0, slopes, place + i, indices.length);
      for (const error of own) {
        const end = place + indices.length;
        const scale = scaleToUnit(slopes, place, end);
        errors[condition] = error * (scale || 1);
        condition += 1;
        place = end;
      }
    });
    return { errors, slopes };
  }

  /** Writes the slopes of an equation's conditions along an unknown, each a stride after the one before. */
  #probe({ errors }: Equation, index: number, slopes: Float64Array, first: number, stride: number): void {
    const equals = this.#equals;
    const unknown = this.unknowns[index] ?? Number.NaN;
    const value = equals.valueOf(unknown);
    equals.setValue(unknown, value + PROBE);
    const after = errors(equals.valueOf);
    equals.setValue(unknown, value - PROBE);
    const before = errors(equals.valueOf);
    equals.setValue(unknown, value);
    for (let i = 0; i < after.length; i++) {
      slopes[first + i * stride] = ((after[i] ?? 0) - (before[i] ?? 0)) / (2 * PROBE);
    }
  }
}

/** Has the squares of a condition's slopes add to 1, and tells by what it multiplied them: 0 where there is no slope. */
function scaleToUnit(slopes: Float64Array, start: number, end: number): number {
  let squares = 0;
  for (let i = start; i < end; i++) squares += (slopes[i] ?? 0) ** 2;
  const steepness = Math.sqrt(squares);
  const scale = steepness > NO_SLOPE ? 1 / steepness : 0;
  for (let i = start; i < end; i++) slopes[i] = scale === 0 ? 0 : (slopes[i] ?? 0) * scale;
  return scale;
}

/**
 * For each condition the unknown that is eliminated before it: of the steep ones that which the fewest conditions name.
 * One that hundreds share, such as the length of equal lines, would join them all and make the matrix dense.
 */
export function leadingUnknowns(places: readonly Place[], slopes: Float64Array): ReadonlyMap<number, number> {
  const uses = new Map<number, number>();
  for (const [, unknown] of places) uses.set(unknown, (uses.get(unknown) ?? 0) + 1);
  const leading = new Map<number, number>();
  const merits = new Map<number, number>();
  places.forEach(([condition, unknown], i) => {
    const merit = Math.abs(slopes[i] ?? 0) / Math.max(USUAL_USES, uses.get(unknown) ?? 0);
    if (merit <= (merits.get(condition) ?? 0)) return;
    merits.set(condition, merit);
    leading.set(condition, unknown);
  });
  return leading;
}
