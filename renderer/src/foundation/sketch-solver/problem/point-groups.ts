/** Points that belong together, directly or through others. */
export class PointGroups {
  readonly #groups = new Map<string, Set<string>>();

  /** At least the point itself. */
  of(id: string): ReadonlySet<string> {
    return this.#groups.get(id) ?? new Set([id]);
  }

  join(ids: readonly string[]): void {
    let whole: Set<string> | undefined;
    for (const id of ids) {
      const group = this.#groups.get(id);
      if (!whole) whole = group ?? new Set([id]);
      else if (!group) whole.add(id);
      else if (group !== whole) {
        // The smaller one goes over to the larger: long outlines grow point by point.
        const [large, small] = group.size > whole.size ? [group, whole] : [whole, group];
        for (const member of small) {
          large.add(member);
          this.#groups.set(member, large);
        }
        whole = large;
      }
    }
    if (whole) for (const id of ids) this.#groups.set(id, whole);
  }
}
