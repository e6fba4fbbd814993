import UTIF from "utif2";

import { encodePng } from "#foundation/formats/pictures/encode-png.ts";

import { hasTooManyPixels, tooManyPixels, type PictureSize } from "../../pictures/picture-limits.ts";

import { first, TAG, tiffPictures, type TiffTags } from "./tiff-directories.ts";
import { tiffLayout, type TiffLayout } from "./tiff-layout.ts";
import { TIFF_NOT_DECODED, type TiffPage } from "./tiff-messages.ts";
import { tiffToRgba } from "./tiff-to-rgba.ts";

/** The first picture in the file. Damaged files can keep it busy for ever: see `tiffFirstPage`. */
export async function readTiff(bytes: Uint8Array<ArrayBuffer>): Promise<TiffPage> {
  const pictures = tiffPictures(bytes);
  const [tags] = pictures;
  if (!tags) throw new Error("The TIFF file has no image");
  const shown = shownSize(tags);
  if (hasTooManyPixels(shown)) throw tooManyPixels(shown);
  const rgba = pixelsOf(bytes, tags, shown);
  return { png: await encodePng(rgba, shown.width, shown.height), pages: pictures.length };
}

function pixelsOf(bytes: Uint8Array<ArrayBuffer>, tags: TiffTags, shown: PictureSize): Uint8Array {
  const layout = tiffLayout(tags, bytes.length);
  if (!layout) throw new Error(TIFF_NOT_DECODED);
  try {
    return tiffToRgba(decode(bytes, tags, layout), layout, tags.get(TAG.palette) ?? [], shown);
  } catch (error) {
    throw new Error(TIFF_NOT_DECODED, { cause: error });
  }
}

/** The samples as they stand in the file, without their packing. The library's own reader of tags never ends for some files. */
function decode(bytes: Uint8Array<ArrayBuffer>, tags: TiffTags, { codedHeight }: TiffLayout): Uint8Array {
  const page = { data: new Uint8Array(), width: 0, height: 0 };
  // It takes a page with data for one that is decoded already.
  Reflect.deleteProperty(page, "data");
  const entries = [...tags].map(([tag, values]) => [`t${tag}`, [...values]]);
  UTIF.decodeImage(
    bytes.buffer,
    Object.assign(page, Object.fromEntries(entries), { [`t${TAG.height}`]: [codedHeight] }),
  );
  return page.data;
}

/** Beyond it the resolutions are more likely wrong than the pixels so long. */
const LONGEST_PIXEL = 4;

/** The picture with square pixels: those of a fax are twice as high as wide. */
function shownSize(tags: TiffTags): PictureSize {
  const [width, height] = [first(tags, TAG.width), first(tags, TAG.height)];
  const ratio = first(tags, TAG.xResolution) / first(tags, TAG.yResolution);
  if (!(ratio > 1 / LONGEST_PIXEL && ratio < LONGEST_PIXEL)) return { width, height };
  return ratio > 1 ? { width, height: Math.round(height * ratio) } : { width: Math.round(width / ratio), height };
}
