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

interface FileInFolder {
  /** Relative, with "/" between folders. */
  readonly path: string;
  readonly bytes: Uint8Array;
}

/** Writes files into a folder, which need not be there yet. Answers where each was written. */
export async function writeHostFolder(
  host: ApiSessionHost,
  folder: string,
  files: readonly FileInFolder[],
): Promise<readonly string[]> {
  requireCapability(host, "filesystem.write", "Writing a file");
  const targets = files.map(({ path, bytes }) => ({ path: `${folder.replace(/[/\\]+$/u, "")}/${path}`, bytes }));
  const folders = new Set(targets.map(({ path }) => path.slice(0, path.lastIndexOf("/") + 1)));
  for (const needed of folders) {
    // oxlint-disable-next-line no-await-in-loop -- each may lie in the one before
    await host.makeFolder?.(needed);
  }
  const written: string[] = [];
  for (const { path, bytes } of targets) {
    // oxlint-disable-next-line no-await-in-loop -- one file on its way at a time
    written.push(await writeHostFile(host, path, bytes));
  }
  return written;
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
