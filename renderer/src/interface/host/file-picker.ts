import type { BinaryFile } from "./host.ts";

/** Lets the user choose a file. Answers null when they cancel, when it can't be read, and where there is no page. */
function pickFile<Result>(accept: string, read: (file: File) => Promise<Result>): Promise<Result | null> {
  if (!("document" in globalThis)) return Promise.resolve(null);
  return new Promise((resolve) => {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = accept;
    input.hidden = true;
    input.addEventListener("change", () => {
      const file = input.files?.[0];
      input.remove();
      resolve(file ? read(file).catch(() => null) : null);
    });
    input.addEventListener("cancel", () => {
      input.remove();
      resolve(null);
    });
    document.body.append(input);
    input.click();
  });
}

export const openProjectText = (accept: string): Promise<{ readonly path: null; readonly text: string } | null> =>
  pickFile(accept, async (file) => ({ path: null, text: await file.text() }));

export const openBinaryFile = (accept: string): Promise<BinaryFile | null> =>
  pickFile(accept, async (file) => ({ fileName: file.name, bytes: new Uint8Array(await file.arrayBuffer()) }));
