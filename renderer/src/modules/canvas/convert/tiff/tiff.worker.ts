/*
 * Answers each message with one reply, and transfers a page's PNG buffer instead of copying it.
 */
import { answerTiffRequest } from "./answer-tiff-request.ts";
import type { TiffRequest } from "./tiff-messages.ts";

self.addEventListener("message", ({ data }: MessageEvent<TiffRequest>) => {
  void answerTiffRequest(data).then((reply) =>
    self.postMessage(reply, { transfer: reply.type === "page" ? [reply.page.png.buffer] : [] }),
  );
});
