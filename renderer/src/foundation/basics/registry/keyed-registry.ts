export interface KeyedRegistry<Entry> {
  /** Adds the entry; the very same entry again does nothing, another one with its key is refused. */
  readonly register: (entry: Entry) => void;
  /** False for an entry that is already there; refuses another one with its key. */
  readonly admits: (entry: Entry) => boolean;
  readonly get: (key: string) => Entry | undefined;
  /** In order of registration. */
  readonly all: () => readonly Entry[];
}

/** A registry of plain records, each under a key of its own; `noun` names the entry in the refusal. */
export function keyedRegistry<Entry extends { readonly module: string }>(
  noun: string,
  keyOf: (entry: Entry) => string,
): KeyedRegistry<Entry> {
  const entries = new Map<string, Entry>();
  const admits = (entry: Entry): boolean => {
    const known = entries.get(keyOf(entry));
    if (known === entry) return false;
    if (known) throw new Error(duplicateMessage(noun, keyOf(entry), known.module, entry.module));
    return true;
  };
  return {
    admits,
    register(entry) {
      if (admits(entry)) entries.set(keyOf(entry), entry);
    },
    get: (key) => entries.get(key),
    all: () => [...entries.values()],
  };
}

export const duplicateMessage = (noun: string, key: string, registered: string, repeated: string): string =>
  `${noun} "${key}" is registered twice (${registered}, ${repeated})`;
