/** How long the browser may take to begin the download. */
const ADDRESS_LIFE_MS = 30_000;

/** Offers the data as a download; does nothing where there is no page. */
export function downloadBlob(blob: Blob, fileName: string): void {
  if (!("document" in globalThis)) return;
  const link = document.createElement("a");
  link.href = URL.createObjectURL(blob);
  link.download = fileName;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(link.href), ADDRESS_LIFE_MS);
}
