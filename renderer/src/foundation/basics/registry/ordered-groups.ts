import { duplicateMessage } from "./keyed-registry.ts";

export interface OrderedGroup<Entry> {
  /** Lower comes first; groups of one order stay in the order of their registration. */
  readonly order: number;
  readonly module: string;
  readonly entries: readonly (readonly [key: string, entry: Entry])[];
}

export interface OrderedGroups<Entry> {
  /** Refuses groups with a key that is taken or that they hold twice. */
  readonly check: (groups: readonly OrderedGroup<Entry>[]) => void;
  /** Adds all of the groups or, when it refuses one, none. */
  readonly add: (groups: readonly OrderedGroup<Entry>[]) => void;
  readonly get: (key: string) => Entry | undefined;
  readonly entries: () => readonly (readonly [key: string, entry: Entry])[];
}

/** A registry whose order the modules decide together; `noun` names the entry in the refusal. */
export function orderedGroups<Entry>(noun: string): OrderedGroups<Entry> {
  const known = new Map<string, { readonly entry: Entry; readonly module: string }>();
  let ordered: readonly OrderedGroup<Entry>[] = [];

  function check(groups: readonly OrderedGroup<Entry>[]): void {
    const newcomers = new Map<string, string>();
    for (const { module, entries } of groups) {
      for (const [key] of entries) {
        const registered = known.get(key)?.module ?? newcomers.get(key);
        if (registered !== undefined) throw new Error(duplicateMessage(noun, key, registered, module));
        newcomers.set(key, module);
      }
    }
  }

  return {
    check,
    add(groups) {
      check(groups);
      for (const { module, entries } of groups) {
        for (const [key, entry] of entries) known.set(key, { entry, module });
      }
      ordered = [...ordered, ...groups].toSorted((a, b) => a.order - b.order);
    },
    get: (key) => known.get(key)?.entry,
    entries: () => ordered.flatMap(({ entries }) => entries),
  };
}
