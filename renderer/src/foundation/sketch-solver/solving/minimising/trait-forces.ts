import { MOST_TERMS } from "../../drawing/measures.ts";
import { changeOf, slopeOf } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { Unknown } from "../../problem/unknowns.ts";

import type { Dependent } from "./dependence.ts";

/** In one step no line turns further, in radians, or loses more of its length. */
const MOST_TURN = 0.7;
const MOST_LOSS = 0.6;

/** How a trait that has changed so far resists. */
export interface Resistance {
  readonly stiffness: (trait: Trait, change: number) => number;
  readonly pull: (trait: Trait, change: number, stiffness: number) => number;
}

/** A symmetric matrix and a right-hand side, to which forces add. */
export interface Balance {
  readonly diagonal: Float64Array;
  readonly entries: Float64Array;
  readonly side: Float64Array;
}

/**
 * What traits do against a step of their unknowns. It runs for thousands of them in each of some forty steps, and so
 * keeps all in lists of numbers.
 */
export class TraitForces {
  readonly #traits: readonly Dependent<Trait>[];
  /** By trait, the numbers of the unknowns on which it depends, their places among its own, and its slopes along them. */
  readonly #terms: Int32Array;
  readonly #places: Int32Array;
  readonly #slopes: Float64Array;
  /** By trait, the entries of the matrix for each pair of them; -1 for one that it names twice. */
  readonly #pairs: Int32Array;
  readonly #own = new Float64Array(MOST_TERMS);

  constructor(
    traits: readonly Dependent<Trait>[],
    numberOf: (unknown: Unknown) => number,
    entryOf: (one: number, other: number) => number,
  ) {
    this.#traits = traits;
    const [numbers, places, pairs]: [number[], number[], number[]] = [[], [], []];
    for (const { terms } of traits) {
      const first = numbers.length;
      terms.forEach((unknown, place) => {
        if (unknown === undefined) return;
        const own = numberOf(unknown);
        for (let i = first; i < numbers.length; i++) {
          const other = numbers[i] ?? 0;
          pairs.push(own === other ? -1 : entryOf(own, other));
        }
        numbers.push(own);
        places.push(place);
      });
    }
    this.#terms = new Int32Array(numbers);
    this.#places = new Int32Array(places);
    this.#slopes = new Float64Array(numbers.length);
    this.#pairs = new Int32Array(pairs);
  }

  cost(valueOf: ValueOf): number {
    let [sum, measured] = [0, 0];
    let former: Trait | undefined;
    for (const { part: trait } of this.#traits) {
      if (trait.measure !== former?.measure) measured = trait.measure(valueOf, this.#own);
      former = trait;
      const change = changeOf(trait, measured);
      sum += trait.weight * (trait.kind === "limit" ? Math.max(0, change) : Math.abs(change));
    }
    return sum;
  }

  /** How much each has changed. */
  changes(valueOf: ValueOf): ReadonlyMap<Trait, number> {
    return new Map(this.#traits.map(({ part }) => [part, Math.abs(changeOf(part, part.measure(valueOf, this.#own)))]));
  }

  addTo({ diagonal, entries, side }: Balance, valueOf: ValueOf, { stiffness, pull }: Resistance): void {
    const [terms, slopes, own] = [this.#terms, this.#slopes, this.#own];
    let [first, pair, measured] = [0, 0, 0];
    let former: Trait | undefined;
    for (const { part: trait, unknowns } of this.#traits) {
      if (trait.measure !== former?.measure) measured = trait.measure(valueOf, own);
      former = trait;
      const change = changeOf(trait, measured);
      const steepness = slopeOf(trait, measured);
      const firmness = stiffness(trait, change);
      const force = pull(trait, change, firmness);
      const end = first + unknowns.length;
      for (let i = first; i < end; i++) {
        const term = terms[i] ?? 0;
        const slope = (own[this.#places[i] ?? 0] ?? 0) * steepness;
        slopes[i] = slope;
        for (let j = first; j < i; j++) {
          const entry = this.#pairs[pair++] ?? -1;
          const product = firmness * slope * (slopes[j] ?? 0);
          if (entry >= 0) entries[entry] = (entries[entry] ?? 0) + product;
          else diagonal[term] = (diagonal[term] ?? 0) + 2 * product;
        }
        diagonal[term] = (diagonal[term] ?? 0) + firmness * slope * slope;
        side[term] = (side[term] ?? 0) - slope * force;
      }
      first = end;
    }
  }

  /** How much of a step may be gone, by the slopes that were added last. */
  shareToGo(step: Float64Array): number {
    let [share, first] = [1, 0];
    for (const { part, unknowns } of this.#traits) {
      const end = first + unknowns.length;
      if (part.kind === "turn" || part.kind === "limit") {
        let change = 0;
        for (let i = first; i < end; i++) change += (this.#slopes[i] ?? 0) * (step[this.#terms[i] ?? 0] ?? 0);
        const excess = part.kind === "turn" ? Math.abs(change) / MOST_TURN : change / MOST_LOSS;
        if (excess > 1) share = Math.min(share, 1 / excess);
      }
      first = end;
    }
    return share;
  }
}
