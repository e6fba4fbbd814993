export const MOST_SHOWN = 20;

/** The names from which one comes back to a name already passed, when each points to at most one other. */
export function namesIntoCycles(next: ReadonlyMap<string, string>): ReadonlySet<string> {
  const endless = new Set<string>();
  const settled = new Set<string>();
  for (const start of next.keys()) {
    const path = new Set<string>();
    let name: string | undefined = start;
    while (name !== undefined && !settled.has(name) && !path.has(name)) {
      path.add(name);
      name = next.get(name);
    }
    const isEndless = name !== undefined && (path.has(name) || endless.has(name));
    for (const passed of path) {
      settled.add(passed);
      if (isEndless) endless.add(passed);
    }
  }
  return endless;
}

/** From a name to the first one that comes again. */
export function* wayIntoCycle(start: string, next: ReadonlyMap<string, string>): Generator<string> {
  const met = new Set<string>();
  let name: string | undefined = start;
  while (name !== undefined) {
    yield name;
    if (met.has(name)) return;
    met.add(name);
    name = next.get(name);
  }
}

/** "a -> b -> a". A long way is cut short: a text may hold thousands of them. */
export function wayText(names: Iterable<string>): string {
  const shown: string[] = [];
  for (const name of names) {
    if (shown.length === MOST_SHOWN) return `${shown.join(" -> ")} -> …`;
    shown.push(name);
  }
  return shown.join(" -> ");
}
