/*
 * Hands a finished file to the client, either by path through the session's host or as base64 in
 * the answer. Both forms tell the media type and the size in bytes.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { ApiError } from "../errors/api-error.ts";
import { refuseOtherEnding } from "../session/file-endings.ts";
import { writeHostFile } from "../session/host-files.ts";
import type { ApiSessionHost } from "../session/session-host.ts";

/**
 * Compared with the raw bytes; base64 adds a third, so a file of 64 MiB becomes about 85 MiB of
 * text.
 */
const MAX_INLINE_BYTES = 64 * 1024 * 1024;

export type Delivery = { readonly mediaType: string; readonly byteLength: number } & (
  | { readonly data: string }
  | { readonly path: string }
);

/** Writes a file where the client wants it, or else makes it part of the answer. */
export async function deliver(
  host: ApiSessionHost,
  bytes: Uint8Array,
  mediaType: string,
  path?: unknown,
): Promise<Delivery> {
  const file = { mediaType, byteLength: bytes.length };
  if (isString(path)) {
    // Checked before the write, so a refused ending leaves no file behind.
    refuseOtherEnding(path, mediaType);
    return { ...file, path: await writeHostFile(host, path, bytes) };
  }
  if (bytes.length > MAX_INLINE_BYTES) {
    throw new ApiError("invalidParams", `Export is ${bytes.length} bytes; too large inline`, {
      hint: 'Use the headless CLI with "path".',
    });
  }
  return { ...file, data: bytesToBase64(bytes) };
}
