export interface LibraryInternals {
  /** The functions that the library calls through pointers. */
  readonly table: WebAssembly.Table;
  readonly memory: WebAssembly.Memory;
}

/** Found by what they are, since their names change with every build of the library. */
export function libraryInternals({ exports }: WebAssembly.Instance): LibraryInternals | null {
  const table = Object.values(exports).find((value) => value instanceof WebAssembly.Table);
  const memory = Object.values(exports).find((value) => value instanceof WebAssembly.Memory);
  return table && memory ? { table, memory } : null;
}
