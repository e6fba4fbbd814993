import { drawsMasks } from "./mask-filters.ts";

function createElement(name: string): OffscreenCanvas {
  if (name !== "canvas") throw new Error(`A thread has no ${name}`);
  const canvas = new OffscreenCanvas(1, 1);
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("The PDF could not be rendered (no 2D canvas)");
  const drawing = drawsMasks(context);
  return Object.assign(canvas, { getContext: () => drawing });
}

/** What the PDF library asks of a page's document, for a thread that has none. */
export function provideDocument(baseURI: string): void {
  const fonts: unknown = Reflect.get(self, "fonts");
  Object.assign(self, { document: { baseURI, fonts, createElement } });
}
