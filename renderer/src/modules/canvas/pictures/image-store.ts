import { bytesToBase64InTurns } from "#foundation/basics/bytes/base64.ts";
import { sha256Hex } from "#foundation/basics/bytes/sha256.ts";
import { createStore } from "#store/observable.ts";

import { hasTooManyPixels, tooManyPixels } from "./picture-limits.ts";
import { sniffPicture, type PictureHeader } from "./sniff-picture.ts";

/** A picture of the project; steps name it by its id. */
export interface StoredImage extends Pick<PictureHeader, "mime" | "width" | "height"> {
  /** The same for the same file. */
  readonly id: string;
  /** The PNG or JPEG file. */
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The file in Base64. Kept, since every recovery copy holds it. */
  readonly text: string;
}

const MEGABYTE = 2 ** 20;
const MOST_MEGABYTES = 24;

/** Pictures that no step uses any more stay, for undo and redo, but aren't saved. */
export const imageStore = createStore<{ readonly images: ReadonlyMap<string, StoredImage> }>(() => ({
  images: new Map(),
}));

/** Checks a picture and gets it ready for the store. Fails with a message for people. */
export async function preparePicture(file: Uint8Array): Promise<StoredImage> {
  if (file.length > MOST_MEGABYTES * MEGABYTE) {
    const size = Math.round(file.length / MEGABYTE);
    throw new Error(`The picture is too large (${size} MB; at most ${MOST_MEGABYTES} MB).`);
  }
  const header = sniffPicture(file);
  if (!header) throw new Error("Only PNG and JPEG pictures can be inserted.");
  if (hasTooManyPixels(header)) throw tooManyPixels(header);
  if (!(await isDecodable(file, header))) throw new Error("The picture is damaged.");

  const bytes = new Uint8Array(file);
  const id = `img-${(await sha256Hex(bytes)).slice(0, 16)}`;
  const known = imageStore.getState().images.get(id);
  const { mime, width, height } = header;
  return known ?? { id, mime, width, height, bytes, text: await bytesToBase64InTurns(bytes) };
}

/** Only a browser can tell; without one the head has to do. */
async function isDecodable(file: Uint8Array, { mime }: PictureHeader): Promise<boolean> {
  if (!("createImageBitmap" in globalThis)) return true;
  const small = { resizeWidth: 1, resizeHeight: 1 };
  const bitmap = await createImageBitmap(new Blob([new Uint8Array(file)], { type: mime }), small).catch(() => null);
  bitmap?.close();
  return bitmap !== null;
}

/** Answers the function that takes the picture out again, unless it was there before. */
export function storePicture(picture: StoredImage): () => void {
  const { images } = imageStore.getState();
  if (images.has(picture.id)) return () => {};
  imageStore.setState({ images: new Map([...images, [picture.id, picture]]) });
  return () =>
    imageStore.setState(({ images: now }) => ({ images: new Map([...now].filter(([id]) => id !== picture.id)) }));
}

export const storedPicture = (id: string): StoredImage | undefined => imageStore.getState().images.get(id);
