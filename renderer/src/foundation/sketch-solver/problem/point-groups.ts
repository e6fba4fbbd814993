/** Points that belong together, directly or through others. */
export class PointGroups {
  readonly #groups = new Map<string, ReadonlySet<string>>();

  /** At least the point itself. */
  of(id: string): ReadonlySet<string> {
    return this.#groups.get(id) ?? new Set([id]);
  }

  join(ids: readonly string[]): void {
    const group = new Set<string>();
    for (const id of ids) for (const member of this.of(id)) group.add(member);
    for (const id of group) this.#groups.set(id, group);
  }
}
