export interface QueueLimits {
  readonly maxItems: number;
  readonly maxBytes: number;
  readonly maxItemBytes: number;
}

interface QueueSnapshot<Item> {
  /** The oldest first. */
  readonly items: readonly Item[];
  readonly bytes: number;
  /** How many made room for newer ones. */
  readonly dropped: number;
  /** How many were too large. */
  readonly rejected: number;
}

/** The newest of many items, within a memory of fixed size. */
export class BoundedQueue<Item> {
  readonly #limits: QueueLimits;
  /** Those before `#first` have left: taking the first of a long list out would move all others each time. */
  #entries: { readonly item: Item; readonly bytes: number }[] = [];
  #first = 0;
  #bytes = 0;
  #dropped = 0;
  #rejected = 0;

  constructor(limits: QueueLimits) {
    if (Math.min(limits.maxItems, limits.maxBytes, limits.maxItemBytes) < 1) {
      throw new Error("Bounded queue limits must be positive.");
    }
    this.#limits = limits;
  }

  /** Answers whether the item was taken. */
  push(item: Item, bytes = utf8JsonSize(item)): boolean {
    const { maxItems, maxBytes, maxItemBytes } = this.#limits;
    if (!Number.isInteger(bytes) || bytes < 0 || bytes > maxItemBytes || bytes > maxBytes) {
      this.#rejected += 1;
      return false;
    }
    while (this.#count() >= maxItems || (this.#count() > 0 && this.#bytes + bytes > maxBytes)) {
      this.shift();
      this.#dropped += 1;
    }
    this.#entries.push({ item, bytes });
    this.#bytes += bytes;
    return true;
  }

  shift(): Item | undefined {
    const entry = this.#entries[this.#first];
    if (!entry) return undefined;
    this.#first += 1;
    this.#bytes -= entry.bytes;
    if (this.#first * 2 >= this.#entries.length) {
      this.#entries = this.#entries.slice(this.#first);
      this.#first = 0;
    }
    return entry.item;
  }

  snapshot(): QueueSnapshot<Item> {
    return {
      items: this.#entries.slice(this.#first).map(({ item }) => item),
      bytes: this.#bytes,
      dropped: this.#dropped,
      rejected: this.#rejected,
    };
  }

  #count(): number {
    return this.#entries.length - this.#first;
  }
}

/** Infinite for what can't be written as JSON. */
export function utf8JsonSize(value: unknown): number {
  try {
    const text: string | undefined = JSON.stringify(value);
    return text === undefined ? Infinity : new TextEncoder().encode(text).length;
  } catch {
    return Infinity;
  }
}
