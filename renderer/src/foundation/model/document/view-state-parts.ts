import { duplicateMessage } from "#foundation/basics/registry/keyed-registry.ts";

/** The place of one key of the saved view state. */
export interface ViewStatePart {
  readonly key: string;
  readonly module: string;
  readonly order: number;
}

const parts = new Map<string, ViewStatePart>();

/** A module may register its part again to move it. */
export function registerViewStatePart(part: ViewStatePart): void {
  const known = parts.get(part.key);
  if (known && known.module !== part.module) {
    throw new Error(duplicateMessage("View-state part", part.key, known.module, part.module));
  }
  parts.set(part.key, part);
}

const orderOf = (key: string): number => parts.get(key)?.order ?? Number.MAX_VALUE;

/** The same entries with their keys in written order; keys that nobody registered come last. */
export function orderViewState(viewState: Readonly<Record<string, unknown>>): Readonly<Record<string, unknown>> {
  return Object.fromEntries(Object.entries(viewState).toSorted(([a], [b]) => orderOf(a) - orderOf(b)));
}
