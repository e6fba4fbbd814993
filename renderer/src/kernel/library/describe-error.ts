import { FeatureError } from "./kernel-errors.ts";
import type { Oc } from "./oc.ts";

const LIBRARY_FATAL =
  /bad_alloc|OutOfMemory|out of memory|Cannot enlarge memory|memory access out of bounds|Aborted\(/iu;
const RUNTIME_FATAL = /memory|allocation|call stack/iu;

/** What the library's bindings throw at objects that are gone or of another class. */
const BINDING_ERRORS = new Set(["BindingError", "UnboundTypeError"]);

/** An exception's text can be read once only, since reading it ends with letting the library free it. */
const exceptionTexts = new WeakMap<object, string>();

function exceptionText(oc: Oc, exception: WebAssembly.Exception): string {
  const known = exceptionTexts.get(exception);
  if (known !== undefined) return known;
  let text = "";
  try {
    text = oc.getExceptionMessage(exception).filter(Boolean).join(": ");
    oc.decrementExceptionRefcount(exception);
  } catch {
    // Not one of the library's own exceptions, or the library is beyond answering.
  }
  exceptionTexts.set(exception, text);
  return text;
}

/** What the library throws when it is asked for the result of work that failed, whatever the reason. */
const SAYS_NOTHING = /^StdFail_NotDone/u;

/** The error in words for the user. */
export function describeKernelError(oc: Oc, error: unknown): string {
  if (error instanceof Error) return error.message;
  if (!(error instanceof WebAssembly.Exception)) return String(error);
  const text = exceptionText(oc, error);
  const sentence = "the kernel could not build this geometry";
  return text && !SAYS_NOTHING.test(text) ? `${sentence} (OCCT ${text})` : sentence;
}

/**
 * Whether the library is beyond use after this error. Only what the library or the runtime threw is searched for
 * telling words: messages of the kernel itself quote the names of bodies, which may say anything.
 */
export function isFatalKernelError(oc: Oc, error: unknown): boolean {
  if (error instanceof FeatureError) return false;
  if (typeof error === "object" && error !== null && "fatal" in error && error.fatal === true) return true;
  if (error instanceof WebAssembly.RuntimeError) return true;
  if (error instanceof RangeError) return RUNTIME_FATAL.test(error.message);
  if (error instanceof WebAssembly.Exception) return LIBRARY_FATAL.test(exceptionText(oc, error));
  return typeof error === "string" && LIBRARY_FATAL.test(error);
}

/**
 * Whether an error is a mistake in the kernel's own code: the engine or the library's bindings refused a call, whatever
 * the geometry.
 */
export function isKernelBug(error: unknown): error is Error {
  if (error instanceof RangeError) return !RUNTIME_FATAL.test(error.message);
  return (
    error instanceof TypeError ||
    error instanceof ReferenceError ||
    (error instanceof Error && BINDING_ERRORS.has(error.name))
  );
}

/** Whether no other way may be tried after this error: only what the library or a step refuses says that one is closed. */
export const endsAttempts = (oc: Oc, error: unknown): boolean => isFatalKernelError(oc, error) || isKernelBug(error);
