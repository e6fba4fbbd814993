import { open } from "node:fs/promises";

import type { RecentFileEntry } from "../../contract/desktop-bridge.ts";

/**
 * A project carries its picture near its start, so that finding it takes no reading of the whole model. Mostly the first
 * of these numbers of bytes is enough, and the list may be long.
 */
const THUMBNAIL_SCAN_BYTES = [64 * 1024, 512 * 1024];
const THUMBNAIL = /"thumbnail"\s*:\s*"(data:image\/png;base64,[A-Za-z0-9+/]+={0,2})"/;

export type RecentDetails = Pick<RecentFileEntry, "modifiedAt" | "thumbnail">;

/** Null for a file that is gone or can't be read. */
export async function readRecentDetails(path: string): Promise<RecentDetails | null> {
  const file = await open(path).catch(() => null);
  if (!file) return null;
  try {
    const { size, mtime } = await file.stat();
    let thumbnail: string | null = null;
    for (const bytes of THUMBNAIL_SCAN_BYTES) {
      const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(Math.min(size, bytes)), { position: 0 });
      // What is looked for is plain ASCII, and the encoding that takes every byte for a character is the fastest.
      thumbnail = extractThumbnail(buffer.toString("latin1", 0, bytesRead));
      if (thumbnail !== null || size <= bytes) break;
    }
    return { modifiedAt: mtime.toISOString(), thumbnail };
  } catch {
    return null;
  } finally {
    await file.close();
  }
}

const extractThumbnail = (head: string): string | null => THUMBNAIL.exec(head)?.[1] ?? null;
