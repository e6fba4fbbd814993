/*
 * Fetches a release's package into a file, with size and hash checked while the bytes stream
 * through. An existing file is first read with the same check, and the network is asked only if
 * that fails. The progress count sits behind the check, so it covers just the pieces that were
 * passed on.
 */
import { createReadStream } from "node:fs";
import { rm, writeFile } from "node:fs/promises";

import { type ReleasePackage, requestUpdate } from "./feed.ts";
import { checkedContent } from "./package-content.ts";

/** Puts the whole, genuine package into the file, unless an earlier run of the program has. */
export async function downloadPackage(
  release: ReleasePackage,
  file: string,
  onProgress: (transferred: number) => void,
): Promise<void> {
  if (await isDownloaded(release, file)) return;
  const { body } = await requestUpdate(release.address);
  if (!body) throw new Error("The update's package is empty");
  try {
    await writeFile(file, counted(checkedContent(body, release), onProgress));
  } catch (error) {
    // A failed write leaves a partial file; `force` covers the case that none was created.
    await rm(file, { force: true });
    throw error;
  }
}

async function isDownloaded(release: ReleasePackage, file: string): Promise<boolean> {
  try {
    // The loop needs no body: reading to the end makes `checkedContent` throw on a mismatch.
    for await (const _ of checkedContent(createReadStream(file), release));
    return true;
  } catch {
    return false;
  }
}

async function* counted(
  content: AsyncIterable<Uint8Array>,
  onProgress: (transferred: number) => void,
): AsyncGenerator<Uint8Array, void, undefined> {
  let transferred = 0;
  for await (const piece of content) {
    transferred += piece.length;
    onProgress(transferred);
    yield piece;
  }
}
