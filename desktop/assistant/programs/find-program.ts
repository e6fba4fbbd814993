import { constants } from "node:fs";
import { access, readFile, realpath, stat } from "node:fs/promises";
import { posix, win32 } from "node:path";

/** How a program is started. No command interpreter ever reads its arguments. */
export interface HarnessLaunch {
  readonly command: string;
  /** Before the arguments of every call. */
  readonly prefixArgs: readonly string[];
  /** The file that tells one version of the program from another. */
  readonly identityFile: string;
  readonly env?: Readonly<Record<string, string>>;
}

/** Looks on the search path for a program with one of the names. */
export async function resolveLaunch(
  names: readonly string[],
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
): Promise<HarnessLaunch | null> {
  const isWindows = platform === "win32";
  const places = names.flatMap((name) => searchFolders(env, platform).map((folder) => ({ name, folder })));
  for (const { name, folder } of places) {
    // oxlint-disable-next-line no-await-in-loop -- the first on the path counts
    const launch = await (isWindows
      ? windowsLaunch(win32.join(folder, name), env)
      : unixLaunch(posix.join(folder, name)));
    if (launch) return launch;
  }
  return null;
}

const pathsOf = (platform: NodeJS.Platform) => (platform === "win32" ? win32 : posix);

/** Relative folders would depend on where this program was started. */
function searchFolders(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): readonly string[] {
  const paths = pathsOf(platform);
  const path = env["PATH"] ?? env["Path"] ?? "";
  return path.split(paths.delimiter).filter((folder) => paths.isAbsolute(folder));
}

const ofFile = (file: string): HarnessLaunch => ({ command: file, prefixArgs: [], identityFile: file });

async function unixLaunch(path: string): Promise<HarnessLaunch | null> {
  const mayRun = await access(path, constants.X_OK).then(
    () => isFile(path),
    () => false,
  );
  return mayRun ? ofFile(await realpath(path)) : null;
}

async function windowsLaunch(path: string, env: NodeJS.ProcessEnv): Promise<HarnessLaunch | null> {
  return (await isFile(`${path}.exe`)) ? ofFile(`${path}.exe`) : launchFromCmdShim(`${path}.cmd`, env, "win32");
}

const SHIM_TARGET = /"%(?:~dp0|dp0)%?\\?([^"%]+\.(?:exe|js|cjs|mjs))"/giu;

/** Package installers put such a file next to the commands that they install; it names the real program last. */
export async function launchFromCmdShim(
  shim: string,
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
): Promise<HarnessLaunch | null> {
  const text = await readFile(shim, "utf8").catch(() => "");
  const named = [...text.matchAll(SHIM_TARGET)].at(-1)?.[1];
  if (named === undefined) return null;
  const paths = pathsOf(platform);
  const folder = paths.dirname(shim);
  const target = paths.resolve(folder, ...named.split("\\"));
  if (!(await isFile(target))) return null;
  if (/\.exe$/iu.test(target)) return ofFile(target);
  const ownRuntime = paths.join(folder, "node.exe");
  const runtime = (await isFile(ownRuntime))
    ? ownRuntime
    : await findOnPath(platform === "win32" ? "node.exe" : "node", env, platform);
  return runtime === null ? null : { command: runtime, prefixArgs: [target], identityFile: target };
}

export async function findOnPath(
  name: string,
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
): Promise<string | null> {
  const files = searchFolders(env, platform).map((folder) => pathsOf(platform).join(folder, name));
  const found = await Promise.all(files.map(isFile));
  return files.find((_, index) => found[index]) ?? null;
}

const isFile = (path: string): Promise<boolean> =>
  stat(path).then(
    (found) => found.isFile(),
    () => false,
  );
