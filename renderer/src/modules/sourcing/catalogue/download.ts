/*
 * Fetches the STEP file of a part, checks it and packs it as Base64 with a file name and its
 * digest. Size is checked before and during the download, the digest after it, and any failure
 * throws, so a PartDownload never holds a file that contradicts its record's digest.
 */
import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { sha256Hex } from "#foundation/basics/bytes/sha256.ts";
import { CATALOGUE_DOMAIN, CATALOGUE_FILES } from "#interface/host/catalogue-addresses.ts";

import { CatalogueError } from "./catalogue-error.ts";
import type { CataloguePart } from "./parse-part.ts";
import { requestBytes } from "./request.ts";

/**
 * 40 MiB, which is 41,943,040 bytes.
 */
const CATALOGUE_MAX_BYTES = 40 * 2 ** 20;

export interface PartDownload {
  readonly part: CataloguePart;
  /** The STEP file in Base64. */
  readonly data: string;
  readonly fileName: string;
  readonly sha256: string;
  /** The record stated a digest, and it is this one. */
  readonly verified: boolean;
}

export async function downloadPartStep(part: CataloguePart, cancel?: AbortSignal): Promise<PartDownload> {
  const { id, name, stepUrl: url, byteSize, sha256: stated } = part;
  if (url === null) throw new CatalogueError("invalid", `“${name}” has no STEP file on ${CATALOGUE_DOMAIN}.`);
  const tooLarge = new CatalogueError("tooLarge", `“${name}” is too large to insert.`);
  // A record without a size counts as 0 and passes here; the limit given to requestBytes still
  // applies to it.
  if ((byteSize ?? 0) > CATALOGUE_MAX_BYTES) throw tooLarge;
  const request = { url, origins: CATALOGUE_FILES, mostBytes: CATALOGUE_MAX_BYTES, tooLarge, refusal };
  const bytes = await requestBytes(request, cancel);
  const sha256 = await sha256Hex(bytes);
  // Without a stated digest there is nothing to compare: the file is accepted, and verified is
  // false.
  if (stated !== null && stated !== sha256) {
    const digests = `expected ${stated.slice(0, 12)}…, got ${sha256.slice(0, 12)}…`;
    throw new CatalogueError(
      "checksum",
      `The download of “${name}” does not match its checksum (${digests}): not inserted.`,
    );
  }
  return {
    part,
    data: bytesToBase64(bytes),
    fileName: stepFileName(url) ?? `${id}.step`,
    sha256,
    verified: stated !== null,
  };
}

const refusal = (status: number) => new CatalogueError("http", `The STEP download answered HTTP ${status}.`);

/**
 * Decoded before matching, so "a%20b.step" gives "a b.step".
 */
function stepFileName(url: string): string | undefined {
  try {
    // An encoded slash is no part of a name.
    return /[^/\\]+\.(?:step|stp)$/iu.exec(decodeURIComponent(new URL(url).pathname))?.[0];
  } catch {
    // Malformed percent signs make decodeURIComponent throw; the caller then names the file after
    // the part's id.
    return undefined;
  }
}
