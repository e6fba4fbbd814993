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

interface Method {
  /** As the library's memory has it. */
  readonly className: string;
  /** Counted from where the list of the class's methods names it. */
  readonly position: number;
}

/** Frees the entries of lists. */
export const FREE_ENTRY: Method = { className: "25NCollection_BaseAllocator", position: 7 };
/** Tells where a surface is at its parameters, and which way it runs. */
export const EVALUATE_SURFACE: Method = { className: "19GeomAdaptor_Surface", position: 48 };

/** Tells where a fillet is at a place along its edge, and whether there is one. */
export const FILLET_AT: Method = { className: "21BRepBlend_AppFuncRoot", position: 5 };

/** Where the library's table has the method, which all calls of it go by. */
export function methodEntry({ buffer }: WebAssembly.Memory, { className, position }: Method): number | undefined {
  const bytes = new Uint8Array(buffer);
  const words = new Int32Array(buffer);
  const characters = new TextEncoder().encode(`${className}\0`);
  const [first = 0] = characters;
  let name = bytes.indexOf(first);
  while (name >= 0 && characters.some((character, index) => bytes[name + index] !== character)) {
    name = bytes.indexOf(first, name + 1);
  }
  if (name < 0) return undefined;
  // The second word of a class points to its name. The list of its methods begins with a zero and a pointer to the class.
  const classAt = (words.indexOf(name) - 1) * Int32Array.BYTES_PER_ELEMENT;
  let methods = words.indexOf(classAt);
  while (methods > 0 && words[methods - 1] !== 0) methods = words.indexOf(classAt, methods + 1);
  return methods > 0 ? words[methods + position] : undefined;
}
