import { mkdir, readlink, rm, symlink } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";

import { errorCode } from "../../files/error-code.ts";

/**
 * What stays the user's own: the login, which Codex renews in place; the lock by which two of them don't renew it at
 * once; and variables, such as the key of a provider.
 */
const SHARED_FILES = ["auth.json", "auth.lock", ".env"];

/**
 * Codex sends the instructions in its home to the model, whatever its options say. So it gets a home without any, and
 * keeps our conversations there. Answers the variable that names it.
 */
export async function makeCodexHome(
  folder: string,
  userEnv: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
): Promise<Readonly<Record<string, string>>> {
  const home = userEnv[platform === "win32" ? "USERPROFILE" : "HOME"] || homedir();
  const usersOwn = userEnv["CODEX_HOME"] || join(home, ".codex");
  try {
    await mkdir(folder, { recursive: true, mode: 0o700 });
    // Before the first login the files aren't there yet, but Codex creates a lock through its link.
    await mkdir(usersOwn, { recursive: true });
    await Promise.all(SHARED_FILES.map((name) => link(join(usersOwn, name), join(folder, name))));
    return { CODEX_HOME: folder };
  } catch {
    // Windows lets only developers make links. A copy of the login would soon be void, so the user's home has to do.
    return {};
  }
}

async function link(target: string, path: string): Promise<void> {
  if ((await readlink(path).catch(() => null)) === target) return;
  await rm(path, { force: true });
  await symlink(target, path, "file").catch((error: unknown) => {
    // The turn of another conversation was quicker.
    if (errorCode(error) !== "EEXIST") throw error;
  });
}
