import { errorText } from "#foundation/basics/text/error-text.ts";

/** In the order in which clients find them listed. */
export const apiErrorCodes = [
  "invalidRequest",
  "methodNotFound",
  "invalidParams",
  "notFound",
  "referenceNotFound",
  "featureFailed",
  "sketchConflict",
  "conflict",
  "busy",
  "transactionState",
  "permissionDenied",
  "confirmationRequired",
  "unsupported",
  "kernelTimeout",
  "cancelled",
  "internal",
] as const;
export type ApiErrorCode = (typeof apiErrorCodes)[number];

interface ApiErrorOptions {
  /** What the caller should do next. */
  readonly hint?: string;
  /** For programs, such as what else the caller could have named. */
  readonly details?: Readonly<Record<string, unknown>>;
}

/** What a client learns of a failure. */
export interface ApiErrorPayload extends ApiErrorOptions {
  readonly code: ApiErrorCode;
  /** One sentence for people. */
  readonly message: string;
}

/** A failure that the client is to know about; all others reach it as "internal". */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly code: ApiErrorCode;
  readonly hint: string | undefined;
  readonly details: ApiErrorOptions["details"] | undefined;

  constructor(code: ApiErrorCode, message: string, { hint, details }: ApiErrorOptions = {}) {
    super(message);
    this.code = code;
    this.hint = hint;
    this.details = details;
  }

  toPayload(): ApiErrorPayload {
    const { code, message, hint, details } = this;
    return { code, message, ...(hint !== undefined && { hint }), ...(details && { details }) };
  }
}

export const apiErrorPayload = (error: unknown): ApiErrorPayload =>
  error instanceof ApiError ? error.toPayload() : { code: "internal", message: errorText(error) };
