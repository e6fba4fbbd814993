import { constants } from "node:fs";
import { copyFile, link, rename, rm } from "node:fs/promises";

import { errorCode } from "./error-code.ts";

/**
 * Has a file replaced, and keeps what it held before as its newest backup: "<path>.bak1", while older ones move on to
 * ".bak2" and ".bak3". Nothing moves unless the file was replaced. A backup that can't be kept is no reason to fail.
 */
export async function keepBackup(path: string, replace: () => Promise<void>): Promise<void> {
  const former = `${path}.bak0`;
  const isHeld = await hold(path, former);
  try {
    await replace();
    if (isHeld) await rotateBackups(path, former);
  } finally {
    await rm(former, { force: true }).catch(() => {});
  }
}

async function hold(path: string, name: string): Promise<boolean> {
  try {
    await rm(name, { force: true });
    // A second name costs neither time nor space, but not every file system has them.
    await link(path, name).catch(() => copyFile(path, name, constants.COPYFILE_FICLONE));
    return true;
  } catch {
    return false;
  }
}

async function rotateBackups(path: string, former: string): Promise<void> {
  try {
    await rm(`${path}.bak3`, { force: true });
    await renameIfThere(`${path}.bak2`, `${path}.bak3`);
    await renameIfThere(`${path}.bak1`, `${path}.bak2`);
    await rename(former, `${path}.bak1`);
  } catch {
    // Whatever has not moved stays where it is.
  }
}

async function renameIfThere(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if (errorCode(error) !== "ENOENT") throw error;
  }
}
