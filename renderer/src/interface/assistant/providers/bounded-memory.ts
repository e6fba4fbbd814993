/** How many ids one conversation's records are matched by. */
const MAX_REMEMBERED = 512;

/** What was said of an id earlier in the stream. The oldest is forgotten first. */
export class BoundedMemory<Value> {
  readonly #values = new Map<string, Value>();

  get(id: string): Value | undefined {
    return this.#values.get(id);
  }

  set(id: string, value: Value): void {
    this.#values.set(id, value);
    const [oldest] = this.#values.keys();
    if (this.#values.size > MAX_REMEMBERED && oldest !== undefined) this.#values.delete(oldest);
  }
}
