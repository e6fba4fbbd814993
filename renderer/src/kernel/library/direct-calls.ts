export type LibraryMethod = (this: unknown, ...args: unknown[]) => unknown;

const isMethod = (value: unknown): value is LibraryMethod => typeof value === "function";

const isRecord = (value: unknown): value is object =>
  typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/**
 * What a method of the library comes down to, by the number of arguments, wherever their types leave no choice. At every
 * call the binding writes down all types and looks them up, which takes several times as long as most calls themselves.
 */
export function directCalls(method: LibraryMethod): readonly (LibraryMethod | undefined)[] {
  // The binding keeps all overloads on the function: first by the number of arguments, then by their types.
  const byCount: readonly unknown[] = Object.values(method).find(Array.isArray) ?? [];
  return Array.from(byCount, (overloaded) => {
    const byTypes = isMethod(overloaded) ? Object.values(overloaded).find(isRecord) : undefined;
    const [only, another]: readonly unknown[] = Object.values(byTypes ?? {});
    return isMethod(only) && another === undefined ? only : undefined;
  });
}
