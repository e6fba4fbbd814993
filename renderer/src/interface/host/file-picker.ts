import type { BinaryFile } from "./host.ts";

/** Lets the user choose files. Answers none when they cancel, and where there is no page. */
export function pickFiles(accept: string, multiple: boolean): Promise<readonly File[]> {
  if (!("document" in globalThis)) return Promise.resolve([]);
  return new Promise((resolve) => {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = accept;
    input.multiple = multiple;
    input.hidden = true;
    const end = (): void => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener("change", end);
    input.addEventListener("cancel", end);
    document.body.append(input);
    input.click();
  });
}

/** Null also for a file that can't be read. */
async function pickFile<Result>(accept: string, read: (file: File) => Promise<Result>): Promise<Result | null> {
  const [file] = await pickFiles(accept, false);
  return file ? read(file).catch(() => null) : null;
}

export const openProjectText = (accept: string): Promise<{ readonly path: null; readonly text: string } | null> =>
  pickFile(accept, async (file) => ({ path: null, text: await file.text() }));

export const openBinaryFile = (accept: string): Promise<BinaryFile | null> =>
  pickFile(accept, async (file) => ({ fileName: file.name, bytes: new Uint8Array(await file.arrayBuffer()) }));
