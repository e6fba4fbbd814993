import type { Unknown, Unknowns } from "../problem/unknowns.ts";

/** Constants that differ by less are the same: projected corners are only computed to about this. */
export const SAME_VALUE = 1e-6;
const ROUNDING = 1e-9;

interface Link {
  readonly a: Unknown;
  readonly b: Unknown;
  /** Who asked for it. */
  readonly ownerId: string;
}

/**
 * Unknowns that share one value. Most constraints of a usual sketch say no more than that (joined ends, level lines,
 * equal radii), and what is settled here need not be solved.
 */
export class EqualUnknowns {
  readonly #unknowns: Unknowns;
  /** By unknown; those that stand for themselves are their own. */
  readonly #parents: Int32Array;
  /** Valid for representatives. */
  readonly #values: Float64Array;
  readonly #links: Link[] = [];
  readonly #isJoined: Uint8Array;

  constructor(unknowns: Unknowns) {
    this.#unknowns = unknowns;
    this.#values = new Float64Array(unknowns.values);
    this.#isJoined = new Uint8Array(unknowns.values.length);
    this.#parents = new Int32Array(unknowns.values.length).map((_, unknown) => unknown);
  }

  /** The unknown that stands for all its equals: a constant where there is one. */
  representative(unknown: Unknown): Unknown {
    const parents = this.#parents;
    const first = parents[unknown] ?? unknown;
    if (parents[first] === first) return first;
    let current = first;
    for (let parent = parents[current] ?? current; parent !== current; parent = parents[current] ?? current) {
      current = parent;
    }
    parents[unknown] = current;
    return current;
  }

  readonly valueOf = (unknown: Unknown): number => this.#values[this.representative(unknown)] ?? Number.NaN;

  /** Brings all back to where it was. */
  restart(): void {
    for (const unknown of this.#values.keys()) this.#values[unknown] = this.#unknowns.valueOf(unknown);
  }

  setValue(unknown: Unknown, value: number): void {
    this.#values[this.representative(unknown)] = value;
  }

  /** Sets a value that was computed anew: what only rounding would change stays, so a solved sketch solves to itself. */
  renewValue(unknown: Unknown, value: number): void {
    if (!(Math.abs(value - this.valueOf(unknown)) < ROUNDING)) this.setValue(unknown, value);
  }

  isFixed(unknown: Unknown): boolean {
    return this.#unknowns.isFixed(this.representative(unknown));
  }

  reluctanceOf(unknown: Unknown): number {
    return this.#unknowns.reluctanceOf(this.representative(unknown));
  }

  /** Whether no other unknown shares its value. */
  isAlone(unknown: Unknown): boolean {
    return this.#isJoined[unknown] !== 1;
  }

  /** The second takes the first one's value, unless only the second is constant. */
  join(a: Unknown, b: Unknown, ownerId: string): "joined" | "implied" | "contradictory" {
    const first = this.representative(a);
    const second = this.representative(b);
    if (first === second) return "implied";
    const secondFixed = this.#unknowns.isFixed(second);
    if (secondFixed && this.#unknowns.isFixed(first)) {
      const difference = Math.abs(this.valueOf(first) - this.valueOf(second));
      return difference < SAME_VALUE ? "implied" : "contradictory";
    }
    if (secondFixed) this.#parents[first] = second;
    else this.#parents[second] = first;
    this.#links.push({ a, b, ownerId });
    for (const unknown of [a, b]) this.#isJoined[unknown] = 1;
    return "joined";
  }

  /** Who made these unknowns equal to one another and, where `isHeld` says so, to a constant. */
  ownersBetween(unknowns: readonly Unknown[], isHeld: (unknown: Unknown) => boolean = () => true): ReadonlySet<string> {
    const ends = new Set(unknowns);
    const classes = new Set([...ends].map((end) => this.representative(end)));
    for (const unknown of unknowns)
      if (this.isFixed(unknown) && isHeld(unknown)) ends.add(this.representative(unknown));
    let links = this.#links.filter(({ a }) => classes.has(this.representative(a)));
    // The links of equals form a tree; without its loose ends the ways between the given unknowns remain.
    for (let count = -1; count !== links.length;) {
      count = links.length;
      const uses = new Map<Unknown, number>();
      for (const { a, b } of links) for (const end of [a, b]) uses.set(end, (uses.get(end) ?? 0) + 1);
      const isLoose = (end: Unknown): boolean => uses.get(end) === 1 && !ends.has(end);
      links = links.filter(({ a, b }) => !isLoose(a) && !isLoose(b));
    }
    return new Set(links.map(({ ownerId }) => ownerId));
  }
}
