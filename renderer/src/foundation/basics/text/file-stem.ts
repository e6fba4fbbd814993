/** A name as files on every system may bear it, without an extension; the other one when nothing is left of it. */
export const fileStem = (name: string, fallback: string): string =>
  name.trim().replaceAll(/[\\/:*?"<>|]+/gu, "_") || fallback;

/** For files that lie beside each other: each gets a name of its own, on systems that don't tell case apart too. */
export function fileStems(names: readonly string[], fallback: string): readonly string[] {
  const taken = new Set<string>();
  return names.map((name) => {
    const stem = fileStem(name, fallback);
    let free = stem;
    for (let count = 2; taken.has(free.toLowerCase()); count += 1) free = `${stem} (${count})`;
    taken.add(free.toLowerCase());
    return free;
  });
}
