import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { imageStore, type StoredImage } from "./image-store.ts";
import { IMAGES_FIELD, type ImageFileRecord } from "./images-field.ts";
import { sniffPicture } from "./sniff-picture.ts";

/** Writes the pictures that steps use, also suppressed ones. A picture comes and goes with its steps, which mark the project as changed. */
export const imagesSaver = fieldSaver({
  id: "canvas.images",
  order: 140,
  field: IMAGES_FIELD,
  save() {
    const used = new Set(documentStore.getState().features.map(({ imageId }) => imageId));
    return [...imageStore.getState().images.values()]
      .filter(({ id }) => used.has(id))
      .map(({ id, mime, text }) => ({ id, mime, data: text }));
  },
  load: (records = []) =>
    imageStore.setState({ images: new Map(records.flatMap(readRecord).map((picture) => [picture.id, picture])) }),
});

/** Nothing for what is no picture after all: its steps then say that it is missing. */
function readRecord({ id, data }: ImageFileRecord): readonly StoredImage[] {
  try {
    const bytes = base64ToBytes(data);
    const header = sniffPicture(bytes);
    return header ? [{ id, mime: header.mime, width: header.width, height: header.height, bytes, text: data }] : [];
  } catch {
    return [];
  }
}
