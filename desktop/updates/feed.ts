/*
 * Fetches the update feed with its signature, verifies the raw bytes and only then parses them
 * into a `Release`. Each request goes through `requestUpdate`, which the package download uses
 * too, so the rule about https holds for both. An address taken from the feed is therefore checked
 * when it is fetched, not when it is parsed.
 */
import { verify } from "node:crypto";

import type { FeedSettings } from "./feed-settings.ts";

const FEED_FILE = "latest-linux.json";
const LONGEST_ANSWER_MS = 30_000;

/** The newest version on offer. */
export interface Release {
  readonly version: string;
  readonly date: string;
  readonly package: ReleasePackage;
}

export interface ReleasePackage {
  readonly address: URL;
  /** In bytes. */
  readonly size: number;
  /** In Base64. */
  readonly sha512: string;
}

/** Reads nothing from the feed before its signature has proved right. */
export async function readFeed({ address, publicKey }: FeedSettings): Promise<Release> {
  // One signal serves both files, bodies included, so the 30 seconds are the limit for the pair.
  const signal = AbortSignal.timeout(LONGEST_ANSWER_MS);
  const read = async (name: string): Promise<Buffer> => {
    const response = await requestUpdate(new URL(name, address), signal);
    return Buffer.from(await response.arrayBuffer());
  };
  const [feed, signature] = await Promise.all([read(FEED_FILE), read(`${FEED_FILE}.sig`)]);
  // With `null` the key's own type determines the digest, as Ed25519 requires. The signature file
  // holds Base64 text.
  if (!verify(null, feed, publicKey, Buffer.from(signature.toString("latin1"), "base64"))) {
    throw new Error("The update feed has a wrong signature");
  }
  return parseFeed(JSON.parse(feed.toString("utf8")), address);
}

/** What is fetched is checked, but nobody on the way should know or hold back what the program asks for. */
export async function requestUpdate(address: URL, signal: AbortSignal | null = null): Promise<Response> {
  const isLoopback = ["localhost", "127.0.0.1", "[::1]"].includes(address.hostname);
  if (address.protocol !== "https:" && !isLoopback) throw new Error(`Updates need https, not ${address.href}`);
  const response = await fetch(address, { signal }).catch((error: unknown) => {
    throw new Error("The update feed can't be reached", { cause: error });
  });
  // `fetch` resolves for a 404 as well, so the status needs its own test.
  if (!response.ok) throw new Error(`The update feed answers ${response.status} for ${address.href}`);
  return response;
}

function parseFeed(feed: Partial<Record<string, unknown>>, address: URL): Release {
  const { version, date, files } = feed;
  // Only the first file counts. `Object(undefined)` is an empty object, so an empty list ends in
  // the error below.
  const { url, size, sha512 }: Partial<Record<string, unknown>> = Array.isArray(files) ? Object(files[0]) : {};
  const isComplete =
    typeof version === "string" &&
    typeof date === "string" &&
    typeof url === "string" &&
    typeof size === "number" &&
    typeof sha512 === "string";
  if (!isComplete) throw new Error("The update feed offers no package");
  return { version, date, package: { address: new URL(url, address), size, sha512 } };
}
