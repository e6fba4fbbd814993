import { CodedError } from "#foundation/basics/text/coded-error.ts";

/** A video that can't be made as asked for. */
export class VideoPlanError extends CodedError<"notFound" | "unsupported"> {
  override readonly name = "VideoPlanError";
}

/** The browser can't encode it. */
export class VideoEncodeError extends Error {
  override readonly name = "VideoEncodeError";
}
