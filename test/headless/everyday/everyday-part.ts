import type { Modeller } from "../parts/part.ts";

/** A kind of thing that people print. Each seed makes another one, and every one of them must build. */
export interface EverydayPart {
  readonly name: string;
  readonly model: (part: Modeller, dice: Dice) => Promise<void>;
}

/** Sizes and choices that a seed decides. */
export class Dice {
  #state: number;

  constructor(seed: number) {
    this.#state = Math.imul(seed, 0x9e3779b1);
  }

  /** From the least to the most in steps, as people type them. */
  size(least: number, most: number, step = 1): number {
    const steps = Math.round((most - least) / step) + 1;
    return Number((least + step * Math.floor(this.#roll() * steps)).toFixed(6));
  }

  oneOf<T>(first: T, ...others: readonly T[]): T {
    return others[this.size(0, others.length) - 1] ?? first;
  }

  #roll(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), this.#state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }
}
