/** One of a sketch's lists while an edit changes it; the list that it was made from stays as it is. */
export class RecordList<Item extends { readonly id: string }> {
  readonly #byId: Map<string, Item>;
  #items: readonly Item[] | undefined;

  constructor(items: readonly Item[] = []) {
    this.#byId = new Map(items.map((item) => [item.id, item]));
    this.#items = items;
  }

  /** In order; the very same list until something changes, so that what was worked out from it holds. */
  get items(): readonly Item[] {
    this.#items ??= [...this.#byId.values()];
    return this.#items;
  }

  /** Follows every change. */
  get byId(): ReadonlyMap<string, Item> {
    return this.#byId;
  }

  get(id: string): Item | undefined {
    return this.#byId.get(id);
  }

  /** Takes the place of the record with the same id, or comes last. */
  set(item: Item): void {
    if (this.#byId.get(item.id) === item) return;
    this.#byId.set(item.id, item);
    this.#items = undefined;
  }

  /** Every record becomes what `change` makes of it, in its place; nothing removes it. The id has to stay. */
  revise(change: (item: Item) => Item | undefined): void {
    for (const [id, item] of this.#byId) {
      const revised = change(item);
      if (revised === item) continue;
      if (revised) this.#byId.set(id, revised);
      else this.#byId.delete(id);
      this.#items = undefined;
    }
  }
}
