import * as pdf from "pdfjs-dist/legacy/build/pdf.mjs";
import workerUrl from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";

import { nextTask } from "#foundation/basics/bytes/next-task.ts";

import type { FirstPage } from "../convert-picture.ts";
import { DECODER_TIMEOUT_MS } from "../decoder-timeout.ts";
import { drawToPng } from "../draw-to-png.ts";

/** Of the longer side, unless the page would have to grow too much. */
const RENDERED_PIXELS = 3000;
const MOST_SCALE = 8;

/** The build puts the library's own files there. */
const filesIn = (folder: string): string => new URL(`pdf/${folder}/`, document.baseURI).href;

/** Draws the first page on white. Whatever the file does, it ends within the time limit. */
export async function pdfFirstPage(bytes: Uint8Array): Promise<FirstPage> {
  // The library would go on in the page when a worker of its own fails, and wait for ever for one that hangs.
  const thread = new Worker(workerUrl, { type: "module" });
  let isOver = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const failure = new Promise<never>((_, reject) => {
    const fail = (): void => reject(new Error("The PDF could not be rendered"));
    thread.addEventListener("error", fail);
    timer = setTimeout(fail, DECODER_TIMEOUT_MS);
  });
  try {
    return await Promise.race([drawFirstPage(bytes, thread, () => isOver), failure]);
  } catch (error) {
    if (error instanceof Error && error.name === "PasswordException") {
      throw new Error("The PDF is protected by a password", { cause: error });
    }
    throw error;
  } finally {
    isOver = true;
    clearTimeout(timer);
    thread.terminate();
  }
}

async function drawFirstPage(bytes: Uint8Array, thread: Worker, isOver: () => boolean): Promise<FirstPage> {
  pdf.GlobalWorkerOptions.workerPort = thread;
  const file = await pdf.getDocument({
    data: new Uint8Array(bytes),
    // The page's policy allows no compiled code.
    useWasm: false,
    wasmUrl: filesIn("wasm"),
    standardFontDataUrl: filesIn("standard_fonts"),
    cMapUrl: filesIn("cmaps"),
  }).promise;
  const page = await file.getPage(1);
  const { width, height } = page.getViewport({ scale: 1 });
  const scale = Math.min(RENDERED_PIXELS / Math.max(width, height), MOST_SCALE);
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const canvasContext = canvas.getContext("2d");
  if (!canvasContext) throw new Error("The PDF could not be rendered (no 2D canvas)");

  // For the screen it would wait for frames, of which a hidden window has none.
  const drawing = page.render({ canvas: null, canvasContext, viewport: page.getViewport({ scale }), intent: "print" });
  // Between the parts of a large drawing the user's input gets its turn.
  drawing.onContinue = (goOn: () => void) => void nextTask().then(() => !isOver() && goOn());
  await drawing.promise;
  return { png: await drawToPng(canvas, canvas.width, canvas.height), pages: file.numPages };
}
