import { mkdir, readlink, rm, symlink } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";

import { errorCode } from "../../files/error-code.ts";

/**
 * What stays the user's own: the login, which Codex renews in place; the lock by which two of them don't renew it at
 * once; and variables, such as the key of a provider.
 */
const SHARED_FILES = ["auth.json", "auth.lock", ".env"];
/** The conversations too, since a part of them may have begun in the user's home. */
const SHARED_FOLDER = "sessions";

/**
 * Codex sends the instructions in its home to the model, whatever its options say. So it gets a home without any.
 * Answers the variable that names it.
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
    await mkdir(join(usersOwn, SHARED_FOLDER), { recursive: true });
    await Promise.all([
      ...SHARED_FILES.map((name) => link(join(usersOwn, name), join(folder, name), "file")),
      link(join(usersOwn, SHARED_FOLDER), join(folder, SHARED_FOLDER), "dir"),
    ]);
    return { CODEX_HOME: folder };
  } catch {
    // Windows lets only developers make links. A copy of the login would soon be void, so the user's home has to do.
    return {};
  }
}

async function link(target: string, path: string, type: "file" | "dir"): Promise<void> {
  if ((await readlink(path).catch(() => null)) === target) return;
  await rm(path, { force: true });
  await symlink(target, path, type).catch((error: unknown) => {
    // The turn of another conversation was quicker.
    if (errorCode(error) !== "EEXIST") throw error;
  });
}
