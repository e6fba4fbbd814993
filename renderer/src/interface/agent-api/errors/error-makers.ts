/*
 * Turns failures of the API, the kernel and the exports into `ApiError`s with a code for programs
 * and, for most, a hint on what to do next. Callers that know what went wrong use the maker for
 * that case. `exportFailureError` is for those that have just caught something: it sorts the
 * failure by its type, then by its message, and uses the other makers where they fit. The message
 * tests depend on the wording of texts thrown elsewhere, so a change of wording there changes the
 * code that a client sees.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";
import { isKernelTimeout } from "#kernel/client/kernel-timeout-error.ts";
import { QueryCancelledError } from "#kernel/client/query-cancelled-error.ts";
import { apiMethodSpecs } from "#store/api/api-registry.ts";
import type { EvaluationFailure } from "#store/document/document-state.ts";
import type { EditLease } from "#store/edit-lease.ts";

import { ApiError } from "./api-error.ts";

/** One of `methods` was probably meant: those of the same namespace, or else any. */
export function unknownMethodError(method: string): ApiError {
  // Read at the time of the call, so the list holds whatever methods the registry has by then.
  const methods = Object.keys(apiMethodSpecs());
  const [namespace = ""] = method.split(".");
  // The dot belongs to the prefix: "mesh.foo" finds "mesh.list", but not a method of a namespace
  // such as "meshes". If nothing shares the prefix, the whole list becomes the candidates.
  const related = methods.filter((name) => name.startsWith(`${namespace}.`));
  return new ApiError("methodNotFound", `Unknown method "${method}"`, {
    hint: "api.describe lists every method.",
    details: { candidates: related.length > 0 ? related : methods },
  });
}

/**
 * `committed: false` tells programs that the document did not change. `budgetMs` is left out when
 * it is not known, rather than sent as undefined.
 */
export const kernelTimeoutApiError = (message: string, budgetMs?: number): ApiError =>
  new ApiError("kernelTimeout", message, {
    hint: "The kernel was restarted and the document is unchanged. Change the parameters (e.g. a smaller fillet radius or a different edge set), or split the operation, and retry.",
    details: { committed: false, ...(budgetMs !== undefined && { budgetMs }) },
  });

export const queryCancelledApiError = ({ message }: QueryCancelledError): ApiError =>
  new ApiError("cancelled", message, { hint: "Ask the user before trying the same again." });

/** For an edit that a module refused; `hint` says where to look up what there is. */
export const refusedEditError = (
  { code, message }: { readonly code: ApiError["code"]; readonly message: string },
  hint: string,
): ApiError => new ApiError(code, message, code === "notFound" ? { hint } : {});

/** For a document that is there, while its bodies are not; `what` says what came of it. */
export const evaluationFailedError = (
  what: string,
  { code, message }: EvaluationFailure,
  committed = false,
): ApiError =>
  new ApiError(code === "failed" ? "internal" : code, `${what}: ${message}`, {
    hint: "Undo the last change, or edit, suppress or delete the step that the kernel could not compute.",
    ...(committed && { details: { committed } }),
  });

/** The milliseconds that the kernel had, if the error tells. */
export const timeoutBudget = (error: unknown): number | undefined =>
  isRecord(error) && isFiniteNumber(error.budgetMs) ? error.budgetMs : undefined;

export function busyLeaseError({ holder, label }: Pick<EditLease, "holder" | "label">): ApiError {
  // Only the sentence for people replaces the assistant's label; `details.lease` keeps holder and
  // label as the lease has them.
  const name = holder === "assistant" ? "The assistant in the app" : label;
  return new ApiError("busy", `${name} is working on this document`, {
    hint: "One agent writes at a time. Reads still work; retry the write when lease.get reports the lease free.",
    details: { lease: { holder, label } },
  });
}

/** The first one that fits what the kernel said of a step. */
const FEATURE_HINTS: readonly (readonly [RegExp, string])[] = [
  [/^Missing reference/u, "A face/edge/body reference no longer exists; re-list faces/edges and pass current keys."],
  [/no corner to/u, 'Choose edges at which faces meet at an angle: the rules "convex" and "concave" find them.'],
  [/fillet|chamfer/iu, "Try a smaller radius/distance (it must fit the adjacent faces), or fewer edges."],
  [/shell/iu, "Try a thinner wall or open different faces."],
  [/too small|at least/iu, "Increase the dimension (minimum 0.1 mm)."],
  [/Nothing to cut/u, 'Cut needs an existing body; use operation "new" first.'],
];

/**
 * The order of the list decides, since a message can fit several patterns. "The fillet radius must
 * be at least 0.1 mm" fits both the fillet and the "at least" pattern and gets the hint on a
 * smaller radius, as that comes first. "no corner to" has to stand before the fillet pattern for
 * the same reason.
 */
export const featureFailedHint = (message: string): string =>
  FEATURE_HINTS.find(([pattern]) => pattern.test(message))?.[1] ??
  "Check the parameters against features.list / bodies.list and retry.";

/**
 * Shared by `chooseBodies`, which finds the choice empty before an export, and
 * `exportFailureError`, which learns it from a message, so that clients get the same answer either
 * way.
 */
export const nothingToExportError = (): ApiError =>
  new ApiError("invalidParams", "There are no bodies to export", {
    hint: "Create a body first (e.g. a sketch and an extrude).",
  });

/** `what` is the step of the export that failed, such as "STEP export". */
export function exportFailureError(what: string, error: unknown): ApiError {
  const message = errorText(error);
  // Timeouts and cancellations are known by their type, so they are sorted out before any wording
  // is compared.
  if (isKernelTimeout(error)) return kernelTimeoutApiError(`${what}: ${message}`, timeoutBudget(error));
  if (error instanceof QueryCancelledError) return queryCancelledApiError(error);
  if (message === "Nothing to export") return nothingToExportError();
  // Counts as a timeout, but without `details`: no budget is known here, and the hint is about the
  // mesh resolution instead of the document's parameters.
  if (message.startsWith("Cannot mesh ")) {
    return new ApiError("kernelTimeout", message, { hint: '`resolution` "current" takes the display mesh.' });
  }
  if (message.includes("would be damaged in a STEP file")) {
    return new ApiError("featureFailed", `${what} failed: ${message}`, {
      hint: "Export the other bodies with `bodyIds`, change the named ones, or take export.3mf or export.stl.",
    });
  }
  // The `s` flag lets the dot match line breaks, so "Cannot export: Fillet 1\nMissing reference"
  // yields both lines after the colon. Without a match the name stays undefined and the failure is
  // reported as "internal".
  const [, featureError] = /^Cannot export: (.*)$/su.exec(message) ?? [];
  if (featureError === undefined) return new ApiError("internal", `${what} failed: ${message}`);
  return new ApiError("featureFailed", `${what} needs every step to evaluate: ${featureError}`, {
    hint: "Fix, suppress or delete the failing step (features.list shows its error), then export again; export.stl/export.3mf without a resolution use the display meshes.",
    details: { featureError },
  });
}
