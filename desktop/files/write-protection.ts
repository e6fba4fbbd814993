import { access, constants, stat } from "node:fs/promises";
import { basename } from "node:path";

const WRITABLE_BY_ANYONE = 0o222;

/** Replacing a file asks only its folder for permission, and root is not asked at all. */
export async function refuseWriteProtected(path: string): Promise<void> {
  const file = await stat(path).catch(() => null);
  if (!file) return;
  const isPermitted = await access(path, constants.W_OK).then(
    () => true,
    () => false,
  );
  if (isPermitted && (file.mode & WRITABLE_BY_ANYONE) !== 0) return;
  throw new Error(`“${basename(path)}” is write-protected. Save it under another name.`);
}
