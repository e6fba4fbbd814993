/** What was read of a map, with the values of that time; undefined stands for what wasn't there. */
export interface MapReads<Value> {
  readonly entries: ReadonlyMap<string, Value | undefined>;
  /** Whether there mustn't be any others. */
  readonly isWhole: boolean;
  /** What was put in or taken out; values that were read may have changed in place as well. */
  readonly written: ReadonlySet<string>;
}

interface Copier<Value> {
  copy(value: Value): Value;
}

const AS_IT_IS = { copy: <Value>(value: Value): Value => value };

/** Tells what of it is read while it is watched, except what the reader itself had put in. */
export class WatchedMap<Value> extends Map<string, Value> {
  readonly #copier: Copier<Value>;
  #reads: Map<string, Value | undefined> | undefined;
  #written = new Set<string>();
  #isWhole = false;

  /** Values that are changed in place need to be copied. */
  constructor(entries: Iterable<readonly [string, Value]> = [], copier: Copier<Value> = AS_IT_IS) {
    super();
    this.#copier = copier;
    for (const [key, value] of entries) super.set(key, this.copy(value));
  }

  copy(value: Value): Value {
    return this.#copier.copy(value);
  }

  watch(): void {
    this.#reads = new Map();
    this.#written = new Set();
    this.#isWhole = false;
  }

  endWatch(): MapReads<Value> {
    const entries = this.#reads ?? new Map<string, Value | undefined>();
    const isWhole = this.#isWhole;
    const written = this.#written;
    this.#reads = undefined;
    return { entries, isWhole, written };
  }

  override get(key: string): Value | undefined {
    this.#note(key);
    return super.get(key);
  }

  override has(key: string): boolean {
    this.#note(key);
    return super.has(key);
  }

  override set(key: string, value: Value): this {
    if (this.#reads) this.#written.add(key);
    return super.set(key, value);
  }

  /** A copy of the value, where the map needs one. */
  put(key: string, value: Value): void {
    this.set(key, this.copy(value));
  }

  override delete(key: string): boolean {
    this.#note(key);
    if (this.#reads) this.#written.add(key);
    return super.delete(key);
  }

  override get size(): number {
    this.#noteAll();
    return super.size;
  }

  override keys(): MapIterator<string> {
    this.#noteAll();
    return super.keys();
  }

  override values(): MapIterator<Value> {
    this.#noteAll();
    return super.values();
  }

  override entries(): MapIterator<[string, Value]> {
    this.#noteAll();
    return super.entries();
  }

  override [Symbol.iterator](): MapIterator<[string, Value]> {
    return this.entries();
  }

  override forEach(visit: (value: Value, key: string, map: Map<string, Value>) => void): void {
    for (const [key, value] of this) visit(value, key, this);
  }

  #note(key: string): void {
    if (!this.#reads || this.#reads.has(key) || this.#written.has(key)) return;
    const value = super.get(key);
    this.#reads.set(key, value && this.copy(value));
  }

  #noteAll(): void {
    if (!this.#reads || this.#isWhole) return;
    this.#isWhole = true;
    for (const key of super.keys()) this.#note(key);
  }
}
