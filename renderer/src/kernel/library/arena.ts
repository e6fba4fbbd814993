/** An object of the CAD library: it lives in the library's memory until it is deleted. */
export interface LibraryObject {
  delete(): void;
  /** Every object has it, though the library's typings don't say so. */
  isDeleted?(): boolean;
}

export const isDeleted = (object: LibraryObject): boolean => object.isDeleted?.() ?? false;

/** What the library handed out while the scope was the innermost one. */
export type ArenaScope = LibraryObject[];

const scopes: ArenaScope[] = [];
const pinned = new WeakSet<LibraryObject>();

export function openArenaScope(): ArenaScope {
  const scope: ArenaScope = [];
  scopes.push(scope);
  return scope;
}

/** Deletes what the scope recorded and nobody pinned, and answers how many objects that were. */
export function closeArenaScope(scope: ArenaScope): number {
  const position = scopes.lastIndexOf(scope);
  if (position < 0) return 0;
  scopes.splice(position, 1);
  let freed = 0;
  for (const object of scope) {
    if (pinned.has(object) || isDeleted(object)) continue;
    object.delete();
    freed += 1;
  }
  return freed;
}

/** Runs the function in a scope of its own; the scope stays open until a promised result has settled. */
export function withArena<Result>(run: () => Result): Result {
  const scope = openArenaScope();
  let waits = false;
  try {
    const result = run();
    if (result instanceof Promise) {
      waits = true;
      void result.finally(() => closeArenaScope(scope)).catch(() => {});
    }
    return result;
  } finally {
    if (!waits) closeArenaScope(scope);
  }
}

/** Keeps the object when its scope closes: whoever pins it deletes it. */
export const pinShape = (object: LibraryObject): void => void pinned.add(object);
export const unpinShape = (object: LibraryObject): void => void pinned.delete(object);
export const isPinned = (object: LibraryObject): boolean => pinned.has(object);

const isLibraryObject = (value: unknown): value is LibraryObject =>
  typeof value === "object" && value !== null && "delete" in value && "isDeleted" in value;

/** Records the value in the innermost scope, if it is an object of the library. */
export function recordInArena<Value>(value: Value): Value {
  if (scopes.length > 0 && isLibraryObject(value)) scopes[scopes.length - 1]?.push(value);
  return value;
}
