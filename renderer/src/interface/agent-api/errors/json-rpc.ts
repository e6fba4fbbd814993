/*
 * Takes the text of one JSON-RPC 2.0 request, has the target run it and shapes the outcome as a
 * response. Parsing comes first, then the check of the request's form, then the call; a failure at
 * any of these becomes an error response instead of a rejection. The error's `data` carries the
 * API's own payload, from whose code the number is looked up.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { ApiError, apiErrorPayload, type ApiErrorCode, type ApiErrorPayload } from "./api-error.ts";

/** Whatever runs the methods that requests name. */
interface RequestTarget {
  handle(method: string, params: unknown): Promise<unknown>;
}

export type JsonRpcResponse = { readonly jsonrpc: "2.0"; readonly id: unknown } & (
  | { readonly result: unknown }
  | { readonly error: { readonly code: number; readonly message: string; readonly data: ApiErrorPayload } }
);

/**
 * The record type demands a number for each `ApiErrorCode`, so a code added to the list does not
 * compile until it has one here.
 */
const jsonRpcErrorCodes: Readonly<Record<ApiErrorCode, number>> = {
  invalidRequest: -32600,
  methodNotFound: -32601,
  invalidParams: -32602,
  internal: -32603,
  notFound: -32004,
  referenceNotFound: -32005,
  featureFailed: -32010,
  sketchConflict: -32015,
  conflict: -32009,
  busy: -32011,
  transactionState: -32012,
  permissionDenied: -32003,
  confirmationRequired: -32013,
  unsupported: -32014,
  kernelTimeout: -32016,
  cancelled: -32800,
};
const PARSE_ERROR = -32700;

export function jsonRpcErrorResponse(id: unknown, error: unknown): JsonRpcResponse {
  const data = apiErrorPayload(error);
  return { jsonrpc: "2.0", id, error: { code: jsonRpcErrorCodes[data.code], message: data.message, data } };
}

/**
 * Runs the one request in the text; null when nobody waits for an answer. Never rejects. `onMethod` also hears of
 * requests that are refused.
 */
export async function handleJsonRpcText(
  target: RequestTarget,
  text: string,
  onMethod?: (method: string) => void,
): Promise<JsonRpcResponse | null> {
  let request: unknown;
  try {
    // JSON.parse refuses a byte order mark, so one at the start is taken off.
    request = JSON.parse(text.replace(/^\uFEFF/u, ""));
  } catch (error) {
    // Built by hand, because `jsonRpcErrorResponse` would look up "invalidRequest" and send -32600
    // in place of the parse error's number.
    const data = { code: "invalidRequest", message: `Invalid JSON: ${errorText(error)}` } as const;
    return { jsonrpc: "2.0", id: null, error: { code: PARSE_ERROR, message: "Parse error", data } };
  }
  // Stands before the check of the form, so that a refused request with a readable method is heard
  // of too.
  if (isRecord(request) && isString(request.method)) onMethod?.(request.method);
  return handleJsonRpcRequest(target, request);
}

async function handleJsonRpcRequest(target: RequestTarget, request: unknown): Promise<JsonRpcResponse | null> {
  if (!isRecord(request)) {
    const hint = "Batches are not supported; use transaction.begin/commit to group commands.";
    const error = new ApiError("invalidRequest", "Expected one JSON-RPC 2.0 request object", { hint });
    return jsonRpcErrorResponse(null, error);
  }
  // A missing id becomes null here, so a malformed request is answered even if it has none.
  const { jsonrpc, method, params, id = null } = request;
  if (jsonrpc !== "2.0" || !isString(method)) {
    const error = new ApiError("invalidRequest", 'Expected {"jsonrpc":"2.0","method":string,"id":…}');
    return jsonRpcErrorResponse(id, error);
  }
  // A method that resolves to undefined gets the result null; JSON.stringify would drop undefined
  // and leave a response with neither result nor error.
  const response = await target.handle(method, params).then(
    (result = null): JsonRpcResponse => ({ jsonrpc: "2.0", id, result }),
    (error: unknown) => jsonRpcErrorResponse(id, error),
  );
  // A request without an id is a notification; one whose id is null is not.
  return Object.hasOwn(request, "id") ? response : null;
}
