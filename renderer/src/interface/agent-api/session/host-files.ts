import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { ApiError } from "../errors/api-error.ts";

import type { ApiParams } from "./handler-context.ts";
import { requireCapability } from "./session-checks.ts";
import type { ApiSessionHost } from "./session-host.ts";

export function readHostFile(host: ApiSessionHost, path: string): Promise<Uint8Array> {
  requireCapability(host, "filesystem.read", "Reading a file");
  if (host.readFile) return host.readFile(path);
  throw new ApiError("unsupported", "This server reads no files");
}

/** Answers where the file was written. */
export function writeHostFile(host: ApiSessionHost, path: string, bytes: Uint8Array): Promise<string> {
  requireCapability(host, "filesystem.write", "Writing a file");
  if (host.writeFile) return host.writeFile(path, bytes);
  throw new ApiError("unsupported", "This server writes no files");
}

interface InputFile {
  readonly bytes: Uint8Array;
  readonly fileName: string;
}

/** The file that a client names by `path`, or sends as `data` together with `fileName`. */
export async function readInputFile(
  host: ApiSessionHost,
  { path, data, fileName }: ApiParams,
  defaultFileName: string,
): Promise<InputFile> {
  const givenName = isString(fileName) ? fileName : undefined;
  if (!isString(path)) return { bytes: sentBytes(String(data)), fileName: givenName ?? defaultFileName };
  const bytes = await readHostFile(host, path);
  const ownName = path.split(/[/\\]/u).at(-1) ?? "";
  return { bytes, fileName: givenName ?? (ownName || defaultFileName) };
}

function sentBytes(data: string): Uint8Array {
  try {
    return base64ToBytes(data);
  } catch (error) {
    throw new ApiError("invalidParams", `data: ${errorText(error)}`);
  }
}
