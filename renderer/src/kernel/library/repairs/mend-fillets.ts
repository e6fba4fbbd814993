import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";

import { FILLET_AT, methodEntry, type LibraryInternals } from "./library-internals.ts";

// To lay a surface along an edge, the library asks where the fillet is at ever more places, until they are close enough
// together. Where the fillet breaks off, as beside a smaller rounding, they never are. It took minutes over that, since it
// searches its list of places from the start each time. Now it is told that there are no more, and gives up. Fillets that
// can be made have 2000 places at most.

/**
 * (module
 *   (import "" "memory" (memory 0))
 *   (import "" "at" (func $at (param i32 f64 f64 f64 i32 i32 i32) (result i32)))
 *   (func (export "") (param $fillet i32) (param f64 f64 f64 i32 i32 i32) (result i32)
 *     ;; The length of its list of places
 *     (if (i32.gt_s (i32.load offset=32 (i32.load offset=8 (local.get $fillet))) (i32.const 10000))
 *       (then (return (i32.const 0))))
 *     (call $at (local.get $fillet) (local.get 1) (local.get 2) (local.get 3) (local.get 4) (local.get 5) (local.get 6))))
 */
const AT_UNLESS_LOST =
  "AGFzbQEAAAABDAFgB398fHx/f38BfwISAgAGbWVtb3J5AgAAAAJhdAAAAwIBAAcEAQAAAQonASUAIAAoAggoAiBBkM4ASgRAQQAPCyAAIAEgAiADIAQgBSAGEAAL";

export function mendFillets({ table, memory }: LibraryInternals): void {
  const entry = methodEntry(memory, FILLET_AT);
  if (entry === undefined) return;
  const at: unknown = table.get(entry);
  if (typeof at !== "function") return;
  const module = new WebAssembly.Module(base64ToBytes(AT_UNLESS_LOST));
  table.set(entry, new WebAssembly.Instance(module, { "": { memory, at } }).exports[""]);
}
