import { endingAll } from "#store/observable.ts";

interface Extension {
  readonly id: string;
  /** Lower comes first; extensions of one order stay in the order of their registration. */
  readonly order?: number;
  /** Calls back whenever what the extension shows would change; answers how to stop that. */
  subscribe?(onChange: () => void): () => void;
}

export interface ExtensionRegistry<Entry> {
  /** Refuses a second extension with the same id. */
  readonly register: (entry: Entry) => void;
  readonly all: () => readonly Entry[];
  /** Follows every extension that is registered now. */
  readonly subscribe: (onChange: () => void) => () => void;
}

/** What modules add to the 3D view; the view doesn't know the modules. `noun` names the extension in the refusal. */
export function extensionRegistry<Entry extends Extension>(noun: string): ExtensionRegistry<Entry> {
  let entries: readonly Entry[] = [];
  return {
    register(entry) {
      if (entries.some(({ id }) => id === entry.id)) throw new Error(`${noun} "${entry.id}" is registered twice`);
      entries = [...entries, entry].toSorted((a, b) => (a.order ?? 0) - (b.order ?? 0));
    },
    all: () => entries,
    subscribe(onChange) {
      return endingAll(entries.flatMap((entry) => entry.subscribe?.(onChange) ?? []));
    },
  };
}
