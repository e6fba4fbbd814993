/*
 * Provokes failures of the runtime, the bindings and the library, and checks for each how much it
 * ends and how it reads in words. Each row holds a function, not an error, so nothing fails until
 * the test body calls it, by which time `beforeAll` has filled `oc`.
 */
import { beforeAll, expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { describeKernelError, endsAttempts, isFatalKernelError } from "./describe-error.ts";
import { FeatureError, KernelFailure } from "./kernel-errors.ts";
import type { Oc } from "./oc.ts";

let oc: Oc;
beforeAll(async () => {
  oc = await loadKernelLibrary();
});

/**
 * The addition waits for the inner call, so each level keeps its stack frame until the engine
 * throws a RangeError.
 */
const overflow = (): number => 1 + overflow();
/** A module whose one function is `unreachable`. */
const trap = (): unknown => {
  const code = [
    0, 97, 115, 109, 1, 0, 0, 0, 1, 4, 1, 96, 0, 0, 3, 2, 1, 0, 7, 5, 1, 1, 102, 0, 0, 10, 5, 1, 3, 0, 0, 11,
  ];
  const run = new WebAssembly.Instance(new WebAssembly.Module(new Uint8Array(code))).exports.f;
  return typeof run === "function" ? run() : undefined;
};
/**
 * The JavaScript handle outlives the library's object, so the binding refuses the call on it.
 */
const deleted = (): unknown => {
  const point = new oc.gp_Pnt(0, 0, 0);
  point.delete();
  return point.X();
};
const raise = (error: unknown) => () => {
  throw error;
};

/**
 * From widest to narrowest: the library is beyond use, the step is over though the library lives
 * on, or just this one way of doing it failed and another may be tried.
 */
type End = "kernel" | "step" | "attempt";

// Both the oversized buffer and `repeat(-1)` throw a RangeError, so the message alone parts
// "kernel" from "step".
it.each<[string, () => unknown, End, string | RegExp]>([
  ["a trap", trap, "kernel", "unreachable"],
  ["an overflown stack", overflow, "kernel", "Maximum call stack size exceeded"],
  ["exhausted memory", () => new ArrayBuffer(2 ** 52), "kernel", /allocation/],
  ["a failure of the kernel", raise(new KernelFailure("CAD kernel failure: x")), "kernel", "CAD kernel failure: x"],
  ["a step on a body with an unlucky name", raise(new FeatureError('Cut of "Out of memory"')), "attempt", /Out of/],
  ["a number out of range", () => "x".repeat(-1), "step", /count/],
  ["a mistake of its own code", raise(new TypeError("x is undefined")), "step", "x is undefined"],
  ["a call with an object that is gone", deleted, "step", /./],
  ["an ordinary error", raise(new Error("Aborted(by the user)")), "attempt", "Aborted(by the user)"],
  [
    "an exception of the library",
    () => new oc.BRepPrimAPI_MakeBox(0, 1, 1).Shape(),
    "attempt",
    /^the kernel could not build this geometry \(OCCT Standard_DomainError/,
  ],
  [
    "work of the library that is not done",
    () => new oc.BRepBuilderAPI_MakeWire().Wire(),
    "attempt",
    /^the kernel could not build this geometry$/,
  ],
])("tells what %s ends, and puts it into words", (_case, run, end, words) => {
  // Stays undefined if nothing is thrown, which then fails the row.
  let thrown: unknown;
  try {
    run();
  } catch (error) {
    thrown = error;
  }
  // A fatal error also ends attempts, so "kernel" expects true from both checks, "step" from the
  // second alone and "attempt" from neither.
  expect(isFatalKernelError(oc, thrown)).toBe(end === "kernel");
  expect(endsAttempts(oc, thrown)).toBe(end !== "attempt");
  // Twice, since the library gives the text of an exception only once.
  for (let i = 0; i < 2; i++) expect(describeKernelError(oc, thrown)).toMatch(words);
});
