import type { Stats } from "node:fs";
import { type FileHandle, open, readlink, realpath, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";

import { removeAbandonedFiles } from "./abandoned-files.ts";
import { keepBackup } from "./backup-rotation.ts";
import { errorCode } from "./error-code.ts";
import { textPieces } from "./text-pieces.ts";

type Content = Parameters<typeof writeFile>[1];

export interface WriteOptions {
  /** Keeps the versions before, as the user's own files deserve. */
  readonly keepsBackups?: boolean;
  /** Ends the name of the file in which the content waits until it is whole. */
  readonly suffix?: string;
  /** Who may use the file, such as 0o600; otherwise whoever could before. */
  readonly mode?: number;
}

/**
 * Replaces a file in one step: whatever happens meanwhile, the whole former version or the whole new one is there. What
 * is new is safe on the disk before anything else is touched, so a full disk costs nothing.
 */
export async function atomicWrite(
  path: string,
  content: Content,
  { keepsBackups = false, suffix = `.tmp-${process.pid}`, mode }: WriteOptions = {},
): Promise<void> {
  const target = await followLinks(path);
  const former = await stat(target).catch(() => null);
  // Renaming would put a file in the place of a pipe or a device, such as /dev/null.
  if (former && !former.isFile()) throw new Error(`${path} is not an ordinary file`);
  await removeAbandonedFiles(target);
  const { handle, name: temporary } = await openBeside(target, suffix, mode ?? former?.mode);
  try {
    try {
      if (former && mode === undefined) await takeOver(former, handle);
      await writeFile(handle, typeof content === "string" ? textPieces(content) : content);
      await handle.sync();
    } finally {
      await handle.close();
    }
    const replace = (): Promise<void> => rename(temporary, target);
    await (keepsBackups && former ? keepBackup(target, replace) : replace());
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
  await flushFolder(dirname(target));
}

/** A link stays one, also where the file that it names is yet to be made. */
async function followLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (errorCode(error) !== "ENOENT") throw error;
  }
  const next = await readlink(path).catch(() => null);
  return next === null ? path : followLinks(resolve(dirname(path), next));
}

async function openBeside(target: string, suffix: string, mode: number | undefined) {
  const openNamed = async (name: string) => ({ name, handle: await open(name, "w", mode) });
  try {
    return await openNamed(target + suffix);
  } catch (error) {
    if (errorCode(error) !== "ENAMETOOLONG") throw error;
    return openNamed(join(dirname(target), suffix));
  }
}

/** So that whoever could use the file before still can. Not every file system knows these. */
async function takeOver({ mode, gid }: Stats, handle: FileHandle): Promise<void> {
  await handle.chown(-1, gid).catch(() => {});
  await handle.chmod(mode).catch(() => {});
}

/** Only then does the new name of a file outlast a power cut. Not every system can, or needs to. */
async function flushFolder(path: string): Promise<void> {
  const folder = await open(path).catch(() => null);
  await folder?.sync().catch(() => {});
  await folder?.close();
}
