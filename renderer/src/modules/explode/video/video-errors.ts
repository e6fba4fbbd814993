type VideoPlanErrorCode = "invalidParams" | "notFound" | "unsupported";

/** A video that can't be made as asked for: one sentence for the user, and the code that an agent is told. */
export class VideoPlanError extends Error {
  override readonly name = "VideoPlanError";
  readonly code: VideoPlanErrorCode;

  constructor(message: string, code: VideoPlanErrorCode = "invalidParams") {
    super(message);
    this.code = code;
  }
}

/** The browser can't encode it. */
export class VideoEncodeError extends Error {
  override readonly name = "VideoEncodeError";
}
