import * as pdf from "pdfjs-dist/legacy/build/pdf.mjs";
import workerUrl from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";

import type { FirstPage } from "../convert-picture.ts";
import { drawToPng } from "../draw-to-png.ts";

import { MaskFilters } from "./mask-filters.ts";

/** Of the longer side, unless the page would have to grow too much. */
const RENDERED_PIXELS = 3000;
const MOST_SCALE = 8;

const filesIn = (folder: string): string => new URL(`pdf/${folder}/`, document.baseURI).href;

/** On white. A single pattern of the page can keep its thread busy for minutes. */
export async function drawFirstPage(bytes: Uint8Array): Promise<FirstPage> {
  pdf.GlobalWorkerOptions.workerPort = new Worker(workerUrl, { type: "module" });
  const file = await pdf
    .getDocument({
      data: bytes,
      // The page's policy allows no compiled code.
      useWasm: false,
      wasmUrl: filesIn("wasm"),
      standardFontDataUrl: filesIn("standard_fonts"),
      cMapUrl: filesIn("cmaps"),
      FilterFactory: MaskFilters,
    })
    .promise.catch((error: unknown) => {
      const isLocked = error instanceof Error && error.name === "PasswordException";
      throw isLocked ? new Error("The PDF is protected by a password", { cause: error }) : error;
    });
  const page = await file.getPage(1);
  const { width, height } = page.getViewport({ scale: 1 });
  const scale = Math.min(RENDERED_PIXELS / Math.max(width, height), MOST_SCALE);
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  // For the screen it would wait for frames, of which a thread has none.
  await page.render({ canvas, viewport: page.getViewport({ scale }), intent: "print" }).promise;
  return { png: await drawToPng(canvas, canvas.width, canvas.height), pages: file.numPages };
}
