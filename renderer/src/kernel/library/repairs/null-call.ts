/**
 * Whether the library called a method of an object that is not there, such as the curve of an edge that has none. Callers
 * tell whether it can go on: it ends wherever it was, without cleaning up.
 */
export const isNullCall = (error: unknown): boolean =>
  error instanceof WebAssembly.RuntimeError && error.message.startsWith("null function");
