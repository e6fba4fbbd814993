import { imageStore, type StoredImage } from "../pictures/image-store.ts";
import { hasTooManyPixels, type PictureSize } from "../pictures/picture-limits.ts";

/** Graphics cards take no larger picture, or hardly any. */
const LONGEST_SIDE = 8192;

const decoded = new Map<StoredImage, ImageBitmap | "loading" | "failed">();
const listeners = new Set<() => void>();

/** Calls back when a picture is decoded, or turns out to be damaged. */
export function subscribePictureBitmaps(onChange: () => void): () => void {
  listeners.add(onChange);
  return () => void listeners.delete(onChange);
}

/** The picture for drawing; null until it is decoded, and for ever when it can't be. */
export function pictureBitmap(picture: StoredImage): ImageBitmap | null {
  const known = decoded.get(picture);
  if (known === undefined) void decode(picture);
  return known instanceof ImageBitmap ? known : null;
}

async function decode(picture: StoredImage): Promise<void> {
  decoded.set(picture, "loading");
  const bitmap = hasTooManyPixels(picture)
    ? null
    : await createImageBitmap(new Blob([picture.bytes], { type: picture.mime }), drawnSize(picture)).catch(() => null);
  // Another project may have been opened meanwhile.
  if (decoded.has(picture)) decoded.set(picture, bitmap ?? "failed");
  else bitmap?.close();
  for (const listener of listeners) listener();
}

function drawnSize({ width, height }: PictureSize): ImageBitmapOptions {
  const scale = LONGEST_SIDE / Math.max(width, height);
  if (scale >= 1) return {};
  const sideOf = (size: number): number => Math.max(1, Math.round(size * scale));
  return { resizeWidth: sideOf(width), resizeHeight: sideOf(height), resizeQuality: "high" };
}

imageStore.subscribe(({ images }) => {
  for (const [picture, bitmap] of decoded) {
    if (images.get(picture.id) === picture) continue;
    decoded.delete(picture);
    if (bitmap instanceof ImageBitmap) bitmap.close();
  }
});
