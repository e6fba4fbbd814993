/*
 * Draws the requested page inside the thread and posts back either the page, its pixels' buffer
 * transferred rather than copied, or the error's text.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";

import { drawFirstPage } from "./draw-first-page.ts";
import type { PdfReply, PdfRequest } from "./pdf-messages.ts";
import { provideDocument } from "./worker-document.ts";

const answer = (reply: PdfReply): void =>
  self.postMessage(reply, { transfer: "page" in reply ? [reply.page.png.buffer] : [] });

self.addEventListener("message", ({ data: { bytes, baseUrl } }: MessageEvent<PdfRequest>) => {
  // Has to come first: `drawFirstPage` reads `document.baseURI`.
  provideDocument(baseUrl);
  drawFirstPage(bytes).then(
    (page) => answer({ page }),
    (error: unknown) => answer({ problem: errorText(error) }),
  );
});
