/*
 * Hands requests to a solver and sends the result, or the error as text, back under the same id. A
 * request without a sketch takes that of the message before, so messages must come in order.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import type { SketchSolver } from "./solve-request.ts";
import type { SolverAnswer, SolverMessage } from "./worker-messages.ts";

/** The worker's side of its messages: solves what each one asks. */
export function answerMessages(
  solver: SketchSolver,
  answer: (message: SolverAnswer) => void,
): (message: SolverMessage) => void {
  let lastSketch = EMPTY_SKETCH;
  return ({ id, request }) => {
    const { sketch = lastSketch } = request;
    lastSketch = sketch;
    solver.solve({ ...request, sketch }).then(
      (result) => answer({ id, result }),
      (error: unknown) => answer({ id, error: errorText(error) }),
    );
  };
}
