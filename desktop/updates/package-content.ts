import { createHash } from "node:crypto";

import type { ReleasePackage } from "./feed.ts";

/** Passes a package on piece by piece, and fails before its end unless it is the one that the feed announces. */
export async function* checkedContent(
  content: AsyncIterable<Uint8Array>,
  { size, sha512 }: ReleasePackage,
): AsyncGenerator<Uint8Array, void, undefined> {
  const hash = createHash("sha512");
  let length = 0;
  for await (const piece of content) {
    length += piece.length;
    if (length > size) break;
    hash.update(piece);
    yield piece;
  }
  if (length !== size || hash.digest("base64") !== sha512) throw new Error("The update's package is damaged");
}
