/*
 * Answers requests once the library has loaded, by looking up the operation and running it in an
 * arena of its own. Each request, and the start itself, leads to a posted answer or failure. If
 * loading fails, every later request gets that failure too, because all of them await the same
 * promise.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { withArena } from "#kernel/library/arena.ts";
import { isKernelBug } from "#kernel/library/describe-error.ts";

import type { AnswerOf, FullLibraryRequest, FullLibraryResponse, InputOf, OperationName } from "../messages.ts";

import { isLibraryException, type FullOc } from "./full-oc.ts";
import { OPERATIONS } from "./operations.ts";

/** Runs the complete library in a worker of any kind, which passes on its messages to the function that this answers. */
export function serveFullLibrary(
  loading: Promise<FullOc>,
  post: (response: FullLibraryResponse<unknown>) => void,
): (request: FullLibraryRequest) => void {
  const respond = async (work: (oc: FullOc) => unknown): Promise<void> => {
    let oc: FullOc;
    try {
      oc = await loading;
    } catch (error) {
      return post({ type: "failure", message: `the second CAD library failed to load (${errorText(error)})` });
    }
    try {
      // The arena closes before the answer is posted, so an answer must be plain data; the heap is
      // measured after the freeing.
      post({ type: "answer", answer: withArena(() => work(oc)), heapBytes: oc.HEAP8.byteLength });
    } catch (error) {
      post({ type: "failure", message: describeError(oc, error), isBug: isKernelBug(error) });
    }
  };
  // Without a request: a null answer tells the other side that the library is ready, a failure
  // that it isn't.
  void respond(() => null);
  return (request) => void respond((oc) => perform(oc, request));
}

function perform<Name extends OperationName>(oc: FullOc, { name, input }: FullLibraryRequest<Name>): AnswerOf<Name> {
  const operations: { [Each in OperationName]: (oc: FullOc, ...input: InputOf<Each>) => AnswerOf<Each> } = OPERATIONS;
  return operations[name](oc, ...input);
}

function describeError(oc: FullOc, error: unknown): string {
  const sentence = "the kernel could not build this geometry";
  // Plain errors speak for themselves; others, such as a `TypeError`, get the general sentence
  // around their text.
  if (error instanceof Error && error.name === "Error") return error.message;
  try {
    const text = isLibraryException(error)
      ? oc.OCJS.getStandard_FailureData(error).GetMessageString()
      : errorText(error);
    return text ? `${sentence} (OCCT ${text})` : sentence;
  } catch {
    return sentence;
  }
}
