/** The very record where no member has changed. */
export function mapMembers<Members extends Readonly<Record<string, unknown>>>(
  members: Members,
  change: (value: unknown) => unknown,
): Members {
  // Keeps only members whose value differs by `===`, so an untouched NaN counts as changed.
  const changes = Object.entries(members).flatMap(([name, value]) => {
    const changed = change(value);
    return changed === value ? [] : [[name, changed] as const];
  });
  // Overwriting in a copy keeps the order of the names.
  return changes.length === 0 ? members : { ...members, ...Object.fromEntries(changes) };
}
