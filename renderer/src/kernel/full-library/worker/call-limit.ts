import { CrashUndone, undoCrash } from "#kernel/library/repairs/undo-crash.ts";

import type { FullOc } from "./full-oc.ts";

const calls = { left: Infinity };

function count(): void {
  calls.left -= 1;
  // As if it had crashed, so that its memory can be put back.
  if (calls.left < 0) throw new WebAssembly.RuntimeError("the library made as many calls as it may");
}

/**
 * Counts the calls that the library makes by way of these two functions: whatever it does, they are most of all calls,
 * 10 million a second on an idle machine.
 */
export function countCalls(imports: WebAssembly.Imports): void {
  for (const namespace of Object.values(imports)) {
    for (const [key, invoke] of Object.entries(namespace)) {
      if (typeof invoke !== "function") continue;
      // One function for both, with a parameter too many, would be slower.
      if (invoke.name === "invoke_vi") {
        namespace[key] = (index: number, parameter: number): void => {
          count();
          invoke(index, parameter);
        };
      }
      if (invoke.name === "invoke_iii") {
        namespace[key] = (index: number, first: number, second: number): unknown => {
          count();
          return invoke(index, first, second);
        };
      }
    }
  }
}

interface CountedWork<Result> {
  /** Null when it would have taken more calls. */
  readonly result: Result | null;
  readonly calls: number;
}

/** Like `isDoneWithinCalls`, for work that may go on elsewhere without the result. */
export function countedWithinCalls<Result>(limit: number, work: () => Result): CountedWork<Result> {
  calls.left = limit;
  try {
    const result = work();
    return { result, calls: limit - calls.left };
  } catch (error) {
    if (calls.left >= 0) throw error;
    return { result: null, calls: limit };
  } finally {
    calls.left = Infinity;
  }
}

/**
 * Ends work that may never come to an end by itself. Unlike a limit of time, one of calls gives the same answer on every
 * machine. False when the work ended so, or crashed; the library is as before then, and the work must not make objects.
 */
export function isDoneWithinCalls(oc: FullOc, limit: number, work: () => void): boolean {
  const stack = oc.stackSave();
  calls.left = limit;
  try {
    undoCrash(oc, work);
    return true;
  } catch (error) {
    if (!(error instanceof CrashUndone)) throw error;
    oc.stackRestore(stack);
    return false;
  } finally {
    calls.left = Infinity;
  }
}
