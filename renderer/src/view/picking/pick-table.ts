import type { PickTarget } from "./pick-target.ts";

interface TargetRun {
  readonly firstId: number;
  readonly targetAt: (index: number) => PickTarget | null;
}

/**
 * What the pick ids of one frame stand for; they count from 1. A body's thousands of faces take one entry, and a target
 * is made only when somebody asks for it.
 */
export class PickTable {
  readonly #runs: TargetRun[] = [];
  readonly #firstId: number;
  #nextId: number;

  /** A part of a larger table starts with the id that the parts before it leave free. */
  constructor(firstId = 1) {
    this.#firstId = firstId;
    this.#nextId = firstId;
  }

  get nextId(): number {
    return this.#nextId;
  }

  add(target: PickTarget): number {
    return this.addRun(1, () => target);
  }

  /** Answers the id of the first; the others follow it. */
  addRun(count: number, targetAt: (index: number) => PickTarget | null): number {
    const firstId = this.#nextId;
    if (count > 0) this.#runs.push({ firstId, targetAt });
    this.#nextId += count;
    return firstId;
  }

  /** Takes the targets of a part that starts at the next free id. */
  addPart(part: PickTable): void {
    this.addRun(part.#nextId - part.#firstId, (index) => part.resolve(part.#firstId + index));
  }

  resolve(id: number): PickTarget | null {
    if (id < this.#firstId || id >= this.#nextId) return null;
    let [low, high] = [0, this.#runs.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if ((this.#runs[middle]?.firstId ?? Infinity) <= id) low = middle;
      else high = middle - 1;
    }
    const run = this.#runs[low];
    return run?.targetAt(id - run.firstId) ?? null;
  }
}
