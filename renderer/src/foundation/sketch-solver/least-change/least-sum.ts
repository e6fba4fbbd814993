import { roundTo } from "#foundation/basics/math/round-to.ts";

import type { Equation } from "../problem/equations.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { planElimination, type Place } from "../solving/elimination.ts";
import type { EqualUnknowns } from "../solving/equal-unknowns.ts";
import { leadingUnknowns } from "../solving/movable-group.ts";

import { MOST_TERMS, type Trait } from "./trait.ts";

/** In so many steps the equations come to hold. Far from there, shapes are held firmer than they cost. */
const APPROACH = 4;
const FIRMER = 5;

/** Changes far below this count by their squares, those far above by their size. The bend starts wide and gets sharper. */
const WIDEST_BEND = 0.1;
const SHARPEST_BEND = 1e-6;
const SHARPER = 0.1;
const MOST_STEPS = 40;

/** What changed by less is likely to be meant to stay, and does if that costs next to nothing. */
const HARDLY = [0.02, 1e-3, 1e-5];
const NEXT_TO_NOTHING = 1e-3;
const MOST_CORRECTIONS = 10;
const PINNED = 1e5;
const LOOSE = 1e-3;

/** In one step no line turns further, in radians, or loses more of its length. */
const MOST_TURN = 0.7;
const MOST_LOSS = 0.6;

const PROBE = 1e-5;
const ARRIVED = 1e-6;
const SOLVED = 1e-5;
const ROUNDING = 1e-9;
/** What keeps unknowns in place that no trait names, and how far equations give way that repeat others. */
const INERTIA = 1e-5;
const SLACK = 1e-11;

/**
 * Moves unknowns to where all equations hold and the weighted sum of changes is the least: sums of sizes, other than those
 * of squares, leave most things exactly as they are. Each step solves for squares that are weighted by the changes so far.
 */
export class LeastSum {
  readonly #equals: EqualUnknowns;
  readonly #equations: readonly Equation[];
  readonly #traits: readonly Trait[];
  readonly #unknowns: Unknown[] = [];
  /** By equation and by trait, the places of their unknowns in that list; -1 for constants. */
  readonly #equationTerms: readonly (readonly number[])[];
  readonly #traitTerms: readonly (readonly number[])[];
  /** By trait, the entries of the matrix for each pair of its unknowns. */
  readonly #pairs: readonly (readonly number[])[];
  readonly #conditionCount: number;
  /** The entries of the matrix: first the slopes of the conditions, then the pairs. */
  readonly #entries: Float64Array;
  readonly #slopeCount: number;
  readonly #errors: Float64Array;
  readonly #missing: Float64Array;
  readonly #eliminate: ReturnType<typeof planElimination>;
  readonly #slopes = new Float64Array(MOST_TERMS);

  constructor(equations: readonly Equation[], traits: readonly Trait[], equals: EqualUnknowns) {
    this.#equals = equals;
    this.#equations = equations;
    this.#traits = traits;
    const numbers = new Map<Unknown, number>();
    const numberOf = (unknown: Unknown): number => {
      const own = equals.representative(unknown);
      if (equals.isFixed(own)) return -1;
      const known = numbers.get(own);
      if (known !== undefined) return known;
      numbers.set(own, numbers.size);
      return this.#unknowns.push(own) - 1;
    };
    this.#equationTerms = equations.map(({ unknowns }) => [...new Set(unknowns.map(numberOf))].filter((i) => i >= 0));
    this.#traitTerms = traits.map(({ unknowns }) => unknowns.map(numberOf));

    const places: Place[] = [];
    let row = this.#unknowns.length;
    equations.forEach(({ errors }, i) => {
      for (const _ of errors(equals.valueOf)) {
        for (const term of this.#equationTerms[i] ?? []) places.push([row, term]);
        row += 1;
      }
    });
    this.#conditionCount = row - this.#unknowns.length;
    this.#slopeCount = places.length;
    const known = new Map<number, number>();
    const entryOf = (a: number, b: number): number => {
      if (a < 0 || b < 0 || a === b) return -1;
      const key = Math.max(a, b) * this.#unknowns.length + Math.min(a, b);
      const entry = known.get(key);
      if (entry !== undefined) return entry;
      known.set(key, places.length);
      return places.push([Math.max(a, b), Math.min(a, b)]) - 1;
    };
    this.#pairs = this.#traitTerms.map((terms) => terms.flatMap((a, i) => terms.slice(0, i).map((b) => entryOf(a, b))));

    this.#entries = new Float64Array(places.length);
    this.#errors = new Float64Array(this.#conditionCount);
    this.#measure();
    this.#missing = this.#errors.slice();
    this.#eliminate = planElimination(row, places, leadingUnknowns(places.slice(0, this.#slopeCount), this.#entries));
  }

  /** False where no way is found; the unknowns may then stand anywhere. */
  minimise(): boolean {
    const drawn = this.#place;
    for (let step = 1; step <= 2 * APPROACH; step++) {
      const missing = 1 - Math.ceil(step / 2) / APPROACH;
      if (this.#step(missing, this.#costsOfChange(WIDEST_BEND, FIRMER)) === undefined) return false;
    }
    let bend = WIDEST_BEND;
    for (let count = 0, way = Infinity; count < MOST_STEPS && (way > ARRIVED || bend > SHARPEST_BEND); count++) {
      bend = Math.max(SHARPEST_BEND, bend * SHARPER);
      const next = this.#step(0, this.#costsOfChange(bend));
      if (next === undefined) return false;
      way = next;
    }
    this.#pin();
    this.#tidy(drawn);
    this.#measure();
    return this.#errors.every((error) => Math.abs(error) < SOLVED);
  }

  #pin(): void {
    const place = this.#place;
    const most = this.#cost + NEXT_TO_NOTHING;
    for (const hardly of HARDLY) {
      let way: number | undefined = Infinity;
      for (let count = 0; count < MOST_CORRECTIONS && way !== undefined && way > ARRIVED / 1e4; count++)
        way = this.#step(0, ({ kind }, change) => {
          if (Math.abs(change) < hardly) return [PINNED, PINNED * change];
          return kind === "least length" ? [0, 0] : [LOOSE, 0];
        });
      if (way !== undefined && this.#cost < most) return;
      this.#unknowns.forEach((unknown, i) => this.#equals.setValue(unknown, place[i] ?? Number.NaN));
    }
  }

  /** What only rounding has changed stays, and round values are round. */
  #tidy(drawn: Float64Array): void {
    this.#unknowns.forEach((unknown, i) => {
      const value = this.#equals.valueOf(unknown);
      const known = [drawn[i] ?? Number.NaN, roundTo(value, 6)].find((near) => Math.abs(near - value) < ROUNDING);
      if (known !== undefined) this.#equals.setValue(unknown, known);
    });
  }

  get #place(): Float64Array {
    return Float64Array.from(this.#unknowns, this.#equals.valueOf);
  }

  get #cost(): number {
    return this.#traits.reduce((sum, { kind, weight, measure }) => {
      const change = measure(this.#equals.valueOf, this.#slopes);
      return sum + weight * (kind === "least length" ? Math.max(0, change) : Math.abs(change));
    }, 0);
  }

  /** The stiffness and the pull with which each trait resists at its present change. */
  readonly #costsOfChange =
    (bend: number, firmness = 1) =>
    ({ kind, about, weight }: Trait, change: number): readonly [stiffness: number, pull: number] => {
      const size = Math.hypot(change, bend);
      if (kind === "least length") return [weight / 2 / size, (weight / 2) * (1 + change / size)];
      const isForm = kind === "turn" || about === "extent" || about === "alignment";
      const stiffness = (weight * (isForm ? firmness : 1)) / size;
      return [stiffness, stiffness * change];
    };

  /**
   * Goes one step towards where conditions lack that share of what they did at first, and tells how far; nothing where
   * there is no way.
   */
  #step(
    missing: number,
    resistance: (trait: Trait, change: number) => readonly [stiffness: number, pull: number],
  ): number | undefined {
    this.#measure();
    const [entries, slopes, equals] = [this.#entries, this.#slopes, this.#equals];
    const count = this.#unknowns.length;
    const diagonal = new Float64Array(count + this.#conditionCount).fill(INERTIA, 0, count).fill(-SLACK, count);
    const side = new Float64Array(diagonal.length);
    this.#errors.forEach((error, i) => (side[count + i] = missing * (this.#missing[i] ?? 0) - error));
    entries.fill(0, this.#slopeCount);
    this.#traits.forEach((trait, index) => {
      const [stiffness, pull] = resistance(trait, trait.measure(equals.valueOf, slopes));
      const [terms, pairs] = [this.#traitTerms[index] ?? [], this.#pairs[index] ?? []];
      let pair = 0;
      for (let i = 0; i < terms.length; i++) {
        const term = terms[i] ?? -1;
        const slope = slopes[i] ?? 0;
        for (let j = 0; j < i; j++) {
          const entry = pairs[pair++] ?? -1;
          const product = stiffness * slope * (slopes[j] ?? 0);
          if (entry >= 0) entries[entry] = (entries[entry] ?? 0) + product;
          else if (term >= 0 && term === terms[j]) diagonal[term] = (diagonal[term] ?? 0) + 2 * product;
        }
        if (term < 0) continue;
        diagonal[term] = (diagonal[term] ?? 0) + stiffness * slope * slope;
        side[term] = (side[term] ?? 0) - slope * pull;
      }
    });
    this.#eliminate(diagonal, entries).solve(side);

    const share = this.#shareToGo(side);
    let farthest = 0;
    for (const [i, unknown] of this.#unknowns.entries()) {
      const way = share * (side[i] ?? 0);
      if (!Number.isFinite(way)) return undefined;
      equals.setValue(unknown, equals.valueOf(unknown) + way);
      farthest = Math.max(farthest, Math.abs(way));
    }
    return farthest;
  }

  #shareToGo(step: Float64Array): number {
    let share = 1;
    this.#traits.forEach(({ kind, measure }, index) => {
      if (kind !== "turn" && kind !== "least length") return;
      measure(this.#equals.valueOf, this.#slopes);
      let change = 0;
      (this.#traitTerms[index] ?? []).forEach((term, i) => {
        if (term >= 0) change += (this.#slopes[i] ?? 0) * (step[term] ?? 0);
      });
      const excess = kind === "turn" ? Math.abs(change) / MOST_TURN : change / MOST_LOSS;
      if (excess > 1) share = Math.min(share, 1 / excess);
    });
    return share;
  }

  #measure(): void {
    const { valueOf } = this.#equals;
    let [condition, place] = [0, 0];
    this.#equations.forEach(({ errors }, index) => {
      const terms = this.#equationTerms[index] ?? [];
      const present = errors(valueOf);
      terms.forEach((term, i) => {
        const unknown = this.#unknowns[term] ?? Number.NaN;
        const value = valueOf(unknown);
        this.#equals.setValue(unknown, value + PROBE);
        const after = errors(valueOf);
        this.#equals.setValue(unknown, value - PROBE);
        const before = errors(valueOf);
        this.#equals.setValue(unknown, value);
        for (let k = 0; k < present.length; k++)
          this.#entries[place + k * terms.length + i] = ((after[k] ?? 0) - (before[k] ?? 0)) / (2 * PROBE);
      });
      for (const error of present) this.#errors[condition++] = error;
      place += terms.length * present.length;
    });
  }
}
