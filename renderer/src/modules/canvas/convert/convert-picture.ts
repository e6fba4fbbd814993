/*
 * Turns a chosen file into a PNG or JPEG, with a note for the user on what was done.
 * `convertPicture` picks the path by the format that `pictureFormat` finds, and leaves the
 * decoding to a converter for each kind. PDF pages go through a reader that has to be registered
 * with `setPdfReader` beforehand.
 */
import { pictureFormat } from "./picture-format.ts";
import { rawPreview } from "./raw-preview.ts";
import { redrawPicture } from "./redraw-picture.ts";
import { tiffFirstPage } from "./tiff/tiff-first-page.ts";

/** A picture that the project can keep. */
interface ConvertedPicture {
  /** A PNG or JPEG file. */
  readonly bytes: Uint8Array;
  /** What was done to it, for the user. */
  readonly note: string | null;
}

/** A picture of the first page of several. */
export interface FirstPage {
  readonly png: Uint8Array;
  readonly pages: number;
}

/**
 * Shared by the whole module and null until `setPdfReader` is called; until then, each PDF is
 * refused with a message. A later call replaces the reader.
 */
let readPdf: ((bytes: Uint8Array) => Promise<FirstPage>) | null = null;

/** Pages are drawn by the window. */
export function setPdfReader(firstPage: (bytes: Uint8Array) => Promise<FirstPage>): void {
  readPdf = firstPage;
}

/** Fails with a message for people. */
export async function convertPicture(fileName: string, bytes: Uint8Array): Promise<ConvertedPicture> {
  const format = pictureFormat(fileName, bytes);
  switch (format) {
    case "png":
    case "jpeg":
      // The very array that came in, not a copy.
      return { bytes, note: null };
    case "tiff": {
      const { png, pages } = await tiffFirstPage(bytes);
      const note = pages > 1 ? `TIFF page 1 of ${pages} inserted (as PNG).` : "TIFF inserted as PNG.";
      return { bytes: png, note };
    }
    case "raw": {
      // Null when no usable JPEG lies inside; the sensor's data isn't developed instead.
      const preview = rawPreview(bytes);
      if (preview) return { bytes: preview, note: "Camera RAW: its embedded full-size JPEG preview was inserted." };
      throw new Error("This RAW file has no embedded JPEG preview; export it as JPEG or PNG from a photo program");
    }
    case "pdf": {
      if (!readPdf) throw new Error("PDF pages are rendered by the app (desktop or web); insert a PNG or JPEG here");
      const { png, pages } = await readPdf(bytes);
      const note = pages > 1 ? `PDF page 1 of ${pages} inserted (as a picture).` : "PDF inserted as a picture.";
      return { bytes: png, note };
    }
    case null:
      throw new Error("Not a picture the canvas takes: PNG, JPEG, TIFF, BMP, GIF, ICO, WebP, camera RAW or PDF");
    case "bmp":
    case "gif":
    case "ico":
    case "webp": {
      // Only a GIF gets this addition: "GIF inserted as PNG (first frame)." against "BMP inserted
      // as PNG."
      const frame = format === "gif" ? " (first frame)" : "";
      return { bytes: await redrawPicture(bytes, format), note: `${format.toUpperCase()} inserted as PNG${frame}.` };
    }
  }
}
