import { first, TAG, type TiffTags } from "./tiff-directories.ts";

/** What the samples of a pixel mean. */
export type TiffColours = "whiteIsZero" | "blackIsZero" | "rgb" | "palette" | "cmyk";

export interface TiffLayout {
  readonly width: number;
  readonly height: number;
  readonly colours: TiffColours;
  /** Of one sample. */
  readonly bits: number;
  /** Of one pixel. */
  readonly samples: number;
  readonly alpha: "none" | "straight" | "premultiplied";
  /** The rows that are coded together; the last of them may reach past the picture. */
  readonly codedHeight: number;
}

const COLOURS: readonly (readonly [colours: TiffColours, samples: number, bits: readonly number[]])[] = [
  ["whiteIsZero", 1, [1, 2, 4, 8, 16]],
  ["blackIsZero", 1, [1, 2, 4, 8, 16]],
  ["rgb", 3, [8, 16]],
  ["palette", 1, [1, 2, 4, 8]],
  // A mask for another picture.
  ["blackIsZero", 0, []],
  ["cmyk", 4, [8, 16]],
];
const JPEG = 7;
const YCBCR = 6;
const FAXES: ReadonlySet<number> = new Set([3, 4]);
/** None, fax, LZW, JPEG, Deflate and PackBits. */
const COMPRESSIONS: ReadonlySet<number> = new Set([1, 3, 4, 5, JPEG, 8, 32_773, 32_946]);

/** Null for pictures that the decoder would get wrong without saying so, such as parts of them missing from the file. */
export function tiffLayout(tags: TiffTags, fileSize: number): TiffLayout | null {
  const compression = first(tags, TAG.compression, 1);
  const isJpeg = compression === JPEG;
  const photometric = first(tags, TAG.colours, first(tags, TAG.samples, 1) >= 3 ? 2 : 0);
  // The decoder makes RGB of these.
  const [colours, needed, depths] = COLOURS[isJpeg && photometric === YCBCR ? 2 : photometric] ?? [];
  if (colours === undefined || needed === undefined) return null;

  const [width, height] = [first(tags, TAG.width), first(tags, TAG.height)];
  const samples = first(tags, TAG.samples, 1);
  const bits = first(tags, TAG.bits, 1);
  const isPlain =
    COMPRESSIONS.has(compression) &&
    depths?.includes(bits) === true &&
    (tags.get(TAG.bits) ?? []).every((depth) => depth === bits) &&
    (tags.get(TAG.sampleFormat) ?? []).every((format) => format === 1) &&
    (samples === 1 || first(tags, TAG.planes, 1) === 1) &&
    (isJpeg ? samples === needed && samples <= 3 && bits === 8 : samples >= needed) &&
    first(tags, TAG.predictor, 1) <= 2 &&
    (first(tags, TAG.fillOrder, 1) === 1 || FAXES.has(compression)) &&
    (colours !== "palette" || tags.get(TAG.palette)?.length === 3 * 2 ** bits);
  const codedHeight = codedRows(tags, width, height, fileSize);
  if (!isPlain || codedHeight === null) return null;

  const extra = samples > needed ? first(tags, TAG.extraSamples) : 0;
  const alpha = extra === 1 ? "premultiplied" : extra === 2 ? "straight" : "none";
  return { width, height, colours, bits, samples, alpha, codedHeight };
}

/** Null unless the strips or tiles cover the picture and lie in the file. */
function codedRows(tags: TiffTags, width: number, height: number, fileSize: number): number | null {
  const isTiled = tags.has(TAG.tileWidth);
  const places = tags.get(isTiled ? TAG.tilePlaces : TAG.stripPlaces) ?? [];
  const sizes = tags.get(isTiled ? TAG.tileSizes : TAG.stripSizes);
  const rows = isTiled ? first(tags, TAG.tileHeight) : Math.min(height, first(tags, TAG.stripRows, height));
  const columns = isTiled ? Math.ceil(width / first(tags, TAG.tileWidth)) : 1;
  const needed = Math.ceil(height / rows) * columns;
  const isThere = places
    .slice(0, needed)
    .every((place, index) => place > 0 && place + (sizes?.[index] ?? Infinity) <= fileSize);
  if (!Number.isFinite(needed) || places.length < needed || !isThere) return null;
  return isTiled ? height : Math.ceil(height / rows) * rows;
}
