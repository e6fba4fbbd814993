import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";

import { EVALUATE_SURFACE, FREE_ENTRY, methodEntry, type LibraryInternals } from "./library-internals.ts";

// Some calls of the library go on for minutes and then fail. A limit of time would refuse on a busy machine what works on
// an idle one, so its work is counted. Whatever it does, it makes lists of it or asks where surfaces are.

/**
 * (module
 *   (import "" "free" (func $free (param i32 i32)))
 *   (import "" "evaluate" (func $evaluate (param i32 i32 f64 f64)))
 *   (import "" "done" (global $done (mut i64)))
 *   (import "" "most" (global $most (mut i64)))
 *   (func $count
 *     (if (i64.ge_s (global.get $done) (global.get $most)) (then (unreachable)))
 *     (global.set $done (i64.add (global.get $done) (i64.const 1))))
 *   (func (export "free") (param i32 i32)
 *     (call $count) (call $free (local.get 0) (local.get 1)))
 *   (func (export "evaluate") (param i32 i32 f64 f64)
 *     (call $count) (call $evaluate (local.get 0) (local.get 1) (local.get 2) (local.get 3))))
 */
const COUNT =
  "AGFzbQEAAAABEANgAn9/AGAEf398fABgAAACJwQABGZyZWUAAAAIZXZhbHVhdGUAAQAEZG9uZQN+AQAEbW9zdAN+AQMEAwIAAQcTAgRmcmVlAAMIZXZhbHVhdGUABAouAxIAIwAjAVkEQAALIwBCAXwkAAsKABACIAAgARAACw4AEAIgACABIAIgAxABCw==";

interface Work {
  /** Some hundred thousand in a second. */
  readonly done: WebAssembly.Global<"i64">;
  /** The library crashes when it is about to do more. */
  readonly most: WebAssembly.Global<"i64">;
}

const NO_LIMIT = 2n ** 63n - 1n;

const works = new WeakMap<WebAssembly.Memory, Work>();

export function countWork({ table, memory }: LibraryInternals): void {
  const [freeEntry, evaluateEntry] = [methodEntry(memory, FREE_ENTRY), methodEntry(memory, EVALUATE_SURFACE)];
  if (freeEntry === undefined || evaluateEntry === undefined) return;
  const [free, evaluate]: readonly unknown[] = [table.get(freeEntry), table.get(evaluateEntry)];
  if (typeof free !== "function" || typeof evaluate !== "function") return;
  const work: Work = {
    done: new WebAssembly.Global({ value: "i64", mutable: true }, 0n),
    most: new WebAssembly.Global({ value: "i64", mutable: true }, NO_LIMIT),
  };
  works.set(memory, work);
  const counting = new WebAssembly.Instance(new WebAssembly.Module(base64ToBytes(COUNT)), {
    "": { free, evaluate, ...work },
  });
  table.set(freeEntry, counting.exports.free);
  table.set(evaluateEntry, counting.exports.evaluate);
}

/** Crashes the library over a call that does more. Unlike a time, that much work is the same on every machine. */
export function withinWork<Result>(memory: WebAssembly.Memory, mostWork: number, call: () => Result): Result {
  const work = works.get(memory);
  if (!work) return call();
  work.most.value = work.done.value + BigInt(mostWork);
  try {
    return call();
  } finally {
    work.most.value = NO_LIMIT;
  }
}
