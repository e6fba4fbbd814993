import type { FirstPage } from "../convert-picture.ts";
import { DECODER_TIMEOUT_MS } from "../decoder-timeout.ts";

import type { PdfReply, PdfRequest } from "./pdf-messages.ts";

/** Draws the first page in a thread of its own: whatever the file does, the window goes on, and it ends in time. */
export async function pdfFirstPage(bytes: Uint8Array): Promise<FirstPage> {
  const thread = new Worker(new URL("./pdf.worker.ts", import.meta.url), { type: "module" });
  const copy = new Uint8Array(bytes);
  const request: PdfRequest = { bytes: copy, baseUrl: document.baseURI };
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    const reply = await new Promise<PdfReply>((resolve) => {
      const fail = (): void => resolve({ problem: "The PDF could not be rendered" });
      thread.addEventListener("message", ({ data }: MessageEvent<PdfReply>) => resolve(data));
      thread.addEventListener("error", fail);
      timer = setTimeout(fail, DECODER_TIMEOUT_MS);
      thread.postMessage(request, [copy.buffer]);
    });
    if ("problem" in reply) throw new Error(reply.problem);
    return reply.page;
  } finally {
    clearTimeout(timer);
    thread.terminate();
  }
}
