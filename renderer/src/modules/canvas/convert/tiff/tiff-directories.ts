import { dataViewOf } from "#foundation/basics/bytes/data-view-of.ts";

/** Numbers by tag; texts and whatever no picture needs are left out. */
export type TiffTags = ReadonlyMap<number, readonly number[]>;

export const TAG = {
  width: 256,
  height: 257,
  bits: 258,
  compression: 259,
  colours: 262,
  fillOrder: 266,
  stripPlaces: 273,
  samples: 277,
  stripRows: 278,
  stripSizes: 279,
  xResolution: 282,
  yResolution: 283,
  planes: 284,
  faxOptions: 292,
  fax4Options: 293,
  predictor: 317,
  palette: 320,
  tileWidth: 322,
  tileHeight: 323,
  tilePlaces: 324,
  tileSizes: 325,
  extraSamples: 338,
  sampleFormat: 339,
  jpegTables: 347,
  chromaSampling: 530,
} as const;

const WANTED: ReadonlySet<number> = new Set(Object.values(TAG));

/** The bytes that one value takes, by type. */
const VALUE_SIZES = new Map([
  [1, 1],
  [3, 2],
  [4, 4],
  [5, 8],
  [7, 1],
]);

/**
 * The tags of each directory that holds a picture. Damaged files can chain directories to a ring and claim more values
 * than they have bytes: only the first picture's lists are read whole, the others are merely counted.
 */
export function tiffPictures(bytes: Uint8Array): readonly TiffTags[] {
  const view = dataViewOf(bytes);
  const isLittle = bytes[0] === 0x49;
  const seen = new Set<number>();
  const pictures: TiffTags[] = [];
  let at = bytes.length >= 8 ? view.getUint32(4, isLittle) : 0;
  while (at !== 0 && !seen.has(at) && at + 2 <= bytes.length) {
    seen.add(at);
    const end = at + 2 + 12 * view.getUint16(at, isLittle);
    if (end > bytes.length) break;
    const tags = readDirectory(view, at + 2, end, isLittle, pictures.length > 0);
    if (first(tags, TAG.width) > 0 && first(tags, TAG.height) > 0) pictures.push(tags);
    at = end + 4 <= bytes.length ? view.getUint32(end, isLittle) : 0;
  }
  return pictures;
}

/** The tag's first value. */
export const first = (tags: TiffTags, tag: number, otherwise = 0): number => tags.get(tag)?.[0] ?? otherwise;

function readDirectory(view: DataView, start: number, end: number, isLittle: boolean, isBrief: boolean): TiffTags {
  const tags = new Map<number, readonly number[]>();
  for (let entry = start; entry < end; entry += 12) {
    const tag = view.getUint16(entry, isLittle);
    if (!WANTED.has(tag) || tags.has(tag)) continue;
    const type = view.getUint16(entry + 2, isLittle);
    const size = VALUE_SIZES.get(type);
    const count = isBrief ? 1 : view.getUint32(entry + 4, isLittle);
    if (size === undefined) continue;
    const place = count * size > 4 ? view.getUint32(entry + 8, isLittle) : entry + 8;
    if (place + count * size > view.byteLength) continue;
    tags.set(
      tag,
      Array.from({ length: count }, (_, index) => readValue(view, place + index * size, type, isLittle)),
    );
  }
  return tags;
}

function readValue(view: DataView, at: number, type: number, isLittle: boolean): number {
  if (type === 3) return view.getUint16(at, isLittle);
  if (type === 4) return view.getUint32(at, isLittle);
  return type === 5 ? view.getUint32(at, isLittle) / view.getUint32(at + 4, isLittle) : view.getUint8(at);
}
