import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";

import type { LibraryInternals } from "./library-internals.ts";

// Where a fillet or chamfer uses up an edge, the library takes it out of a wire that it is walking along, and then reads
// where to go on from the entry that it has just freed. It went on anywhere in its memory, and mostly crashed. Lists
// therefore keep a freed entry until the next one is freed.

/** What the class that frees the entries of lists is called in the library's memory. */
const ALLOCATOR = new TextEncoder().encode("25NCollection_BaseAllocator\0");
/** The place of its method for that, counted from where the list of its methods names the class. */
const FREE = 7;

/**
 * (module
 *   (import "" "free" (func $free (param i32 i32)))
 *   (import "" "kept" (global $kept (mut i32)))
 *   (func (export "") (param $allocator i32) (param $entry i32)
 *     (local.get $allocator) (global.get $kept)
 *     (global.set $kept (local.get $entry))
 *     (call $free)))
 */
const FREE_LATER = "AGFzbQEAAAABBgFgAn9/AAISAgAEZnJlZQAAAARrZXB0A38BAwIBAAcEAQAAAQoOAQwAIAAjACABJAAQAAs=";

/** Where the entry is that each library keeps at present. */
export const keptEntries = new WeakMap<WebAssembly.Memory, WebAssembly.Global<"i32">>();

export function mendLists({ table, memory }: LibraryInternals): void {
  const entry = tableEntryOfFree(memory.buffer);
  if (entry === undefined) return;
  const free: unknown = table.get(entry);
  if (typeof free !== "function") return;
  const kept = new WebAssembly.Global({ value: "i32", mutable: true }, 0);
  keptEntries.set(memory, kept);
  const module = new WebAssembly.Module(base64ToBytes(FREE_LATER));
  table.set(entry, new WebAssembly.Instance(module, { "": { free, kept } }).exports[""]);
}

function tableEntryOfFree(memory: ArrayBuffer): number | undefined {
  const bytes = new Uint8Array(memory);
  const words = new Int32Array(memory);
  const [first = 0] = ALLOCATOR;
  let name = bytes.indexOf(first);
  while (name >= 0 && ALLOCATOR.some((character, index) => bytes[name + index] !== character)) {
    name = bytes.indexOf(first, name + 1);
  }
  if (name < 0) return undefined;
  // The second word of a class points to its name. The list of its methods begins with a zero and a pointer to the class.
  const classAt = (words.indexOf(name) - 1) * Int32Array.BYTES_PER_ELEMENT;
  let methods = words.indexOf(classAt);
  while (methods > 0 && words[methods - 1] !== 0) methods = words.indexOf(classAt, methods + 1);
  return methods > 0 ? words[methods + FREE] : undefined;
}
