/*
 * Describes the project file's list of pictures and validates it on reading. Each entry is rebuilt
 * from its three known fields, so others are dropped, and the first wrong one fails with its place
 * in the list.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import type { ValidationContext } from "#foundation/model/document/validation-context.ts";

import type { PictureMimeType } from "./sniff-picture.ts";

/** A picture as project files hold it. */
export interface ImageFileRecord {
  readonly id: string;
  readonly mime: PictureMimeType;
  /** The PNG or JPEG file in Base64. */
  readonly data: string;
}

export const IMAGES_FIELD: ProjectFileField<readonly ImageFileRecord[]> = {
  key: "images",
  module: "canvas",
  order: 110,
  validate(value, context: ValidationContext) {
    if (!Array.isArray(value)) context.fail("images", "expected an array");
    const seen = new Set<string>();
    return value.map((entry: unknown, index): ImageFileRecord => {
      // Never returns, which lets the checks below narrow the types. A wrong type in the third
      // entry is reported at `images[2].mime`.
      const refuse = (at: string, message: string): never => context.fail(`images[${index}]${at}`, message);
      const { id, mime, data } = isRecord(entry) ? entry : refuse("", "expected an object");
      if (!isString(id) || id === "") return refuse(".id", "expected a non-empty string");
      // Steps name pictures by id, so a second one with the same id would be ambiguous.
      if (seen.has(id)) return refuse(".id", `duplicate image id "${id}"`);
      seen.add(id);
      if (mime !== "image/png" && mime !== "image/jpeg") {
        return refuse(".mime", 'expected "image/png" or "image/jpeg"');
      }
      return isString(data) && isBase64(data) ? { id, mime, data } : refuse(".data", "expected base64 data");
    });
  },
  include: (images) => images.length > 0,
};

/**
 * Looks at the characters only and refuses empty text; whether the bytes are a picture is found
 * out on loading.
 */
const isBase64 = (text: string): boolean => /^[A-Za-z0-9+/]+=*$/u.test(text);
