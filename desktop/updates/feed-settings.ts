/*
 * Picks single settings out of app-update.yml with a pattern instead of a YAML parser.
 * `readFeedSettings` throws when the address or key can't be used, while `feedDescription` turns a
 * failed read into text, as it only serves the log.
 */
import { createPublicKey, type KeyObject } from "node:crypto";
import { readFile } from "node:fs/promises";

/** Where the program finds newer versions, and how it knows that they are genuine. */
export interface FeedSettings {
  /** Ends with a slash. */
  readonly address: URL;
  readonly publicKey: KeyObject;
}

/** For the log. */
export async function feedDescription(file: string): Promise<string> {
  try {
    const text = await readFile(file, "utf8");
    const [provider = "?", url] = [settingOf(text, "provider"), settingOf(text, "url")];
    return url === undefined ? provider : `${provider} ${url}`;
  } catch (error) {
    return `app-update.yml unreadable: ${String(error)}`;
  }
}

export async function readFeedSettings(file: string): Promise<FeedSettings> {
  const text = await readFile(file, "utf8");
  const [url, publicKey] = [settingOf(text, "url"), settingOf(text, "publicKey")];
  if (url === undefined || publicKey === undefined) throw new Error("app-update.yml names no feed with a key");
  // Without the final slash, resolving a file name against ".../feed" would replace "feed" instead
  // of going below it.
  return {
    address: new URL(url.endsWith("/") ? url : `${url}/`),
    publicKey: createPublicKey({ key: Buffer.from(publicKey, "base64"), format: "der", type: "spki" }),
  };
}

/**
 * A value ends at the first white space.
 */
const settingOf = (text: string, name: string): string | undefined =>
  new RegExp(`^${name}:\\s*(\\S+)`, "m").exec(text)?.[1];
