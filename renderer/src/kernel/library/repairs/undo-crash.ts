import { withinWork } from "./count-work.ts";
import { keptEntries } from "./mend-lists.ts";

/** An ordinary failure: the library can be used as before. */
export class CrashUndone extends Error {}

interface LibraryMemory {
  readonly wasmMemory: WebAssembly.Memory;
}

/** Used again where calls follow each other: new memory takes several times as long to fill. */
let lastCopy: WeakRef<Int32Array> | undefined;

/**
 * Runs a call of the library that it may crash over. If it does, its memory is put back, and it goes on as if it had
 * never been called; so the call must not hand out new objects. To copy the memory takes some hundredths of a second,
 * too long for every call.
 */
export function undoCrash<Result>(
  { wasmMemory }: LibraryMemory,
  call: () => Result,
  /** Ends a call that may go on for minutes; see `withinWork`. */
  mostWork = Infinity,
): Result {
  const memory = new Int32Array(wasmMemory.buffer);
  let used = memory.length;
  while (used > 0 && memory[used - 1] === 0) used -= 1;
  const last = lastCopy?.deref();
  const copy = last && last.length >= used ? last : new Int32Array(used);
  lastCopy = new WeakRef(copy);
  copy.set(memory.subarray(0, used));
  const kept = keptEntries.get(wasmMemory);
  const keptBefore = kept?.value;
  try {
    return mostWork < Infinity ? withinWork(wasmMemory, mostWork, call) : call();
  } catch (error) {
    if (!(error instanceof WebAssembly.RuntimeError)) throw error;
    // It may have grown meanwhile.
    const crashed = new Int32Array(wasmMemory.buffer);
    crashed.set(copy.subarray(0, used));
    // The library takes for granted that memory which it has not used yet is empty.
    crashed.fill(0, used);
    if (kept && keptBefore !== undefined) kept.value = keptBefore;
    throw new CrashUndone("The CAD library can't do this", { cause: error });
  }
}
