import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";

import { FREE_ENTRY, methodEntry, type LibraryInternals } from "./library-internals.ts";

// Where a fillet or chamfer uses up an edge, the library takes it out of a wire that it is walking along, and then reads
// where to go on from the entry that it has just freed. It went on anywhere in its memory, and mostly crashed. Lists
// therefore keep a freed entry until the next one is freed.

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
  const entry = methodEntry(memory, FREE_ENTRY);
  if (entry === undefined) return;
  const free: unknown = table.get(entry);
  if (typeof free !== "function") return;
  const kept = new WebAssembly.Global({ value: "i32", mutable: true }, 0);
  keptEntries.set(memory, kept);
  const module = new WebAssembly.Module(base64ToBytes(FREE_LATER));
  table.set(entry, new WebAssembly.Instance(module, { "": { free, kept } }).exports[""]);
}
