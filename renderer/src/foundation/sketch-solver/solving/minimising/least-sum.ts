import { roundTo } from "#foundation/basics/math/round-to.ts";

import type { Trait } from "../../least-change/trait.ts";
import type { Equation } from "../../problem/equations.ts";
import type { Unknown } from "../../problem/unknowns.ts";
import { planElimination, type Place } from "../elimination.ts";
import type { EqualUnknowns } from "../equal-unknowns.ts";
import { leadingUnknowns } from "../movable-group.ts";

import type { Dependent } from "./dependence.ts";
import { TraitForces, type Resistance } from "./trait-forces.ts";

/** In so many steps the equations come to hold. Far from there, the form is held firmer than it costs. */
const APPROACH = 4;
/** No drawing changes that much: a long step has led to the other side of an arc. Short ones don't. */
const ABSURD = 200;
const SHORT_STEPS = 24;
const FIRMER = 5;

/** Changes far below this count by their squares, those far above by their size. The bend starts wide and gets sharper. */
const WIDEST_BEND = 0.1;
const SHARPEST_BEND = 1e-6;
const SHARPER = 0.1;
const MOST_STEPS = 40;
/** Steps that are at most this share of the last one get there soon; others may go on for that many times their way. */
const SHORTER = 0.5;
const FARTHEST = 64;
const ASTRAY = 1e-3;

/** What changed by less is likely to be meant to stay, and does if that costs next to nothing. */
const HARDLY = [0.02, 1e-3, 1e-5];
const NEXT_TO_NOTHING = 1e-3;
const MOST_CORRECTIONS = 10;
const PINNED = 1e5;
const LOOSE = 1e-3;

/** Changes from this one on count, and so many of the smallest are tried to do without, for that many times the cost. */
const CHANGED = 1e-4;
const MOST_TRIES = 2;
const LITTLE_MORE = 1.04;
/** What is done without may cost others at most that many times as much. */
const WORTH = 3;

const PROBE = 1e-5;
/** Pinning goes the rest of the way. */
const ARRIVED = 1e-4;
const SOLVED = 1e-5;
const ROUNDING = 1e-9;
/** What keeps unknowns in place that no cost names, and how far equations give way that repeat others. */
const INERTIA = 1e-5;
/** With this much, a point doesn't run up and down a line that a circle no longer meets: the line turns to it instead. */
const FIRM_INERTIA = 0.03;
/** Where all but what is pinned moves freely, rounding would lose conditions that share an unknown with less of it. */
const FREE_INERTIA = 1e-3;
const SLACK = 1e-11;

/**
 * Moves unknowns to where all equations hold and the weighted sum of changes is the least: sums of sizes, other than those
 * of squares, leave most things exactly as they are. Each step solves for squares that are weighted by the changes so far
 * (iteratively reweighted least squares).
 */
export class LeastSum {
  readonly #equals: EqualUnknowns;
  readonly #equations: readonly Equation[];
  readonly #forces: TraitForces;
  readonly #unknowns: readonly Unknown[];
  /** By equation, the places of its unknowns in that list. */
  readonly #equationTerms: readonly (readonly number[])[];
  readonly #conditionCount: number;
  readonly #canTurn: boolean;
  /** The entries of the matrix: first the slopes of the conditions, then those of pairs of unknowns. */
  readonly #entries: Float64Array;
  readonly #slopeCount: number;
  readonly #errors: Float64Array;
  readonly #missing: Float64Array;
  readonly #eliminate: ReturnType<typeof planElimination>;
  #inertia = INERTIA;

  /** With all unknowns that these depend on. */
  constructor(
    equations: readonly Dependent<Equation>[],
    traits: readonly Dependent<Trait>[],
    unknowns: ReadonlySet<Unknown>,
    equals: EqualUnknowns,
  ) {
    this.#equals = equals;
    this.#equations = equations.map(({ part }) => part);
    this.#unknowns = [...unknowns];
    this.#canTurn = traits.some(({ part }) => part.kind === "turn");
    const numbers = new Map(this.#unknowns.map((unknown, number) => [unknown, number]));
    const numberOf = (unknown: Unknown): number => numbers.get(unknown) ?? -1;
    this.#equationTerms = equations.map((equation) => [...new Set(equation.unknowns.map(numberOf))]);

    const places: Place[] = [];
    const count = this.#unknowns.length;
    let row = count;
    this.#equations.forEach(({ errors }, i) => {
      for (const _ of errors(equals.valueOf)) {
        for (const term of this.#equationTerms[i] ?? []) places.push([row, term]);
        row += 1;
      }
    });
    this.#conditionCount = row - count;
    this.#slopeCount = places.length;
    const known = new Map<number, number>();
    this.#forces = new TraitForces(traits, numberOf, (one, other) => {
      const key = Math.max(one, other) * count + Math.min(one, other);
      const entry = known.get(key) ?? places.push([one, other]) - 1;
      known.set(key, entry);
      return entry;
    });

    this.#entries = new Float64Array(places.length);
    this.#errors = new Float64Array(this.#conditionCount);
    this.#measure();
    this.#missing = this.#errors.slice();
    this.#eliminate = planElimination(row, places, leadingUnknowns(places.slice(0, this.#slopeCount), this.#entries));
  }

  /** False where no way is found; the unknowns may then stand anywhere. */
  minimise(): boolean {
    const drawn = this.#place;
    const arrives = (inertia: number, approach: number): boolean => {
      this.#take(drawn);
      this.#inertia = inertia;
      if (!this.#goDown(approach)) return false;
      this.#tidy(drawn);
      this.#measure();
      return this.#errors.every((error) => Math.abs(error) < SOLVED);
    };
    const isSensible = (): boolean => this.#forces.cost(this.#equals.valueOf) < ABSURD;
    return (
      (arrives(INERTIA, APPROACH) && (isSensible() || arrives(INERTIA, SHORT_STEPS))) || arrives(FIRM_INERTIA, APPROACH)
    );
  }

  #goDown(approach: number): boolean {
    const isFree = this.#unknowns.length > this.#conditionCount;
    const firm = atItsCost(WIDEST_BEND, FIRMER);
    for (let step = this.#stepsThere(firm) ? 2 * approach : 1; step <= 2 * approach; step++) {
      const way = this.#step(1 - Math.ceil(step / 2) / approach, firm);
      if (way === undefined) return false;
      // The equations alone say where everything goes.
      if (!isFree && way < ROUNDING) return this.#arrive(firm);
    }
    let bend = WIDEST_BEND;
    for (let count = 0, way = Infinity; count < MOST_STEPS && (way > ARRIVED || bend > SHARPEST_BEND); count++) {
      bend = Math.max(SHARPEST_BEND, bend * SHARPER);
      const from = this.#place;
      const next = this.#step(0, atItsCost(bend));
      if (next === undefined) return false;
      way = next > Math.max(ARRIVED, way * SHORTER) ? next * this.#goOn(from) : next;
    }
    this.#pin();
    if (this.#canTurn) this.#decide();
    return true;
  }

  /** Goes on until steps lead nowhere. False where there is no way. */
  #arrive(resistance: Resistance): boolean {
    let way: number | undefined = Infinity;
    for (let count = 0; count < MOST_CORRECTIONS && way !== undefined && way > ARRIVED / 1e4; count++)
      way = this.#step(0, resistance);
    return way !== undefined;
  }

  /** Where it goes down only gently, steps are short: goes on that way for as long as it leads down, and tells how far. */
  #goOn(from: Float64Array): number {
    const { valueOf } = this.#equals;
    let [place, factor] = [this.#place, 1];
    const step = place.map((value, i) => value - (from[i] ?? 0));
    const farthest = FARTHEST * this.#forces.shareToGo(step.map((way) => FARTHEST * way));
    for (let cost = this.#forces.cost(valueOf); 2 * factor <= farthest; factor *= 2) {
      const next = from.map((value, i) => value + 2 * factor * (step[i] ?? 0));
      this.#take(next);
      const nextCost = this.#forces.cost(valueOf);
      if (!(nextCost < cost) || this.#isAstray()) break;
      [place, cost] = [next, nextCost];
    }
    this.#take(place);
    return factor;
  }

  /** Where nothing turns, one step may do: lengths along an axis add up. */
  #stepsThere(resistance: Resistance): boolean {
    if (this.#canTurn) return false;
    const drawn = this.#place;
    const way = this.#step(0, resistance);
    this.#measure();
    const isThere = way !== undefined && this.#errors.every((error) => Math.abs(error) < ROUNDING);
    if (!isThere) this.#take(drawn);
    return isThere;
  }

  #isAstray(): boolean {
    const { valueOf } = this.#equals;
    return this.#equations.some(({ errors }) => errors(valueOf).some((error) => Math.abs(error) > ASTRAY));
  }

  #pin(): void {
    const place = this.#place;
    const most = this.#forces.cost(this.#equals.valueOf) + NEXT_TO_NOTHING;
    this.#inertia = Math.max(this.#inertia, FREE_INERTIA);
    const isCheap = (): boolean => this.#forces.cost(this.#equals.valueOf) < most;
    for (const hardly of HARDLY) {
      if (this.#hold((_, change) => Math.abs(change) < hardly, isCheap)) return;
      this.#take(place);
    }
  }

  /** What costs too much does so from the first step on. */
  #hold(isHeld: (trait: Trait, change: number) => boolean, isCheap: () => boolean): boolean {
    const resistance = holding(isHeld);
    return this.#step(0, resistance) !== undefined && isCheap() && this.#arrive(resistance) && isCheap();
  }

  /**
   * The further a line turns, the more each degree costs: so it may have turned a part of the way, and lengths have changed
   * by the rest. Where it costs little more, one of them stays as it was.
   */
  #decide(): void {
    const { valueOf } = this.#equals;
    const changes = this.#forces.changes(valueOf);
    const partly = [...changes].filter(
      ([{ kind }, change]) => (kind === "turn" || kind === "length") && change > CHANGED,
    );
    if (!partly.some(([{ kind }]) => kind === "turn")) return;
    const place = this.#place;
    const least = this.#forces.cost(valueOf);
    const sizes = new Set(partly.map(([, change]) => roundTo(change, 3)));
    for (const size of [...sizes].toSorted((one, other) => one - other).slice(0, MOST_TRIES)) {
      const held = new Set(
        [...changes].flatMap(([trait, change]) => (change < CHANGED || roundTo(change, 3) === size ? [trait] : [])),
      );
      const own = partly.reduce(
        (sum, [{ weight }, change]) => sum + (roundTo(change, 3) === size ? weight * change : 0),
        0,
      );
      const isCheap = (): boolean => this.#forces.cost(valueOf) < Math.min(least * LITTLE_MORE, least + own * WORTH);
      const isWhole =
        this.#hold((trait) => held.has(trait), isCheap) &&
        [...this.#forces.changes(valueOf)].every(([trait, change]) => change < CHANGED || !held.has(trait));
      if (isWhole) return;
      this.#take(place);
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
    return new Float64Array(this.#unknowns.map(this.#equals.valueOf));
  }

  #take(place: Float64Array): void {
    this.#unknowns.forEach((unknown, i) => this.#equals.setValue(unknown, place[i] ?? Number.NaN));
  }

  /**
   * Goes one step towards where conditions lack that share of what they did at first, and tells how far; nothing where
   * there is no way.
   */
  #step(missing: number, resistance: Resistance): number | undefined {
    this.#measure();
    const [entries, equals] = [this.#entries, this.#equals];
    const count = this.#unknowns.length;
    const diagonal = new Float64Array(count + this.#conditionCount).fill(this.#inertia, 0, count).fill(-SLACK, count);
    const side = new Float64Array(diagonal.length);
    this.#errors.forEach((error, i) => (side[count + i] = missing * (this.#missing[i] ?? 0) - error));
    entries.fill(0, this.#slopeCount);
    this.#forces.addTo({ diagonal, entries, side }, equals.valueOf, resistance);
    this.#eliminate(diagonal, entries).solve(side);

    const share = this.#forces.shareToGo(side);
    let farthest = 0;
    for (let i = 0; i < count; i++) {
      const unknown = this.#unknowns[i] ?? Number.NaN;
      const way = share * (side[i] ?? 0);
      if (!Number.isFinite(way)) return undefined;
      equals.setValue(unknown, equals.valueOf(unknown) + way);
      farthest = Math.max(farthest, Math.abs(way));
    }
    return farthest;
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

/** Each trait by the square of its change, weighted so that it costs what it should at its present change. */
function atItsCost(bend: number, firmer = 1): Resistance {
  return {
    stiffness(trait, change) {
      const factor = trait.kind === "limit" ? 1 / 2 : firmer > 1 && isForm(trait) ? firmer : 1;
      return (trait.weight * factor) / Math.sqrt(change * change + bend * bend);
    },
    pull: ({ kind, weight }, change, stiffness) => stiffness * change + (kind === "limit" ? weight / 2 : 0),
  };
}

/** What is held goes back to as it was drawn, and the rest stays where it is. */
const holding = (isHeld: (trait: Trait, change: number) => boolean): Resistance => ({
  stiffness(trait, change) {
    if (isHeld(trait, change)) return PINNED;
    return trait.kind === "limit" ? 0 : LOOSE;
  },
  pull: (_, change, stiffness) => (stiffness === PINNED ? PINNED * change : 0),
});

/** Directions, widths and heights, and what is level. */
const isForm = ({ kind, about }: Trait): boolean => kind === "turn" || about === "extent" || about === "alignment";
