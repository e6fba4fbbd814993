import { errorText } from "#foundation/basics/text/error-text.ts";

import { errorCode } from "../files/error-code.ts";

export const refusal = (error: string) => ({ ok: false, error }) as const;

/** A failure of work in the temporary folder, for the user. */
export const failureText = (error: unknown): string =>
  errorCode(error) === "ENOSPC" || errorCode(error) === "EDQUOT"
    ? "The disk with the temporary folder is full: make room and try again."
    : errorText(error);
