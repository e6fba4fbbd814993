import { existsSync } from "node:fs";

export interface Installation {
  /** Runs from an installed build rather than from a checkout. */
  readonly isInstalled: boolean;
  readonly platform: NodeJS.Platform;
  readonly env: Readonly<NodeJS.ProcessEnv>;
  /** Where the build says whence its updates come. */
  readonly feedSettings: string;
}

/** Why the program can't update itself; null when it can. */
export function unsupportedPackageReason({ isInstalled, platform, env, feedSettings }: Installation): string | null {
  if (!isInstalled) return "Updates are off in a development build.";
  if (platform === "linux" && !env["APPIMAGE"]) return "Updates need the AppImage package.";
  if (platform === "win32" && (env["PORTABLE_EXECUTABLE_FILE"] || env["PORTABLE_EXECUTABLE_DIR"])) {
    return "Updates need the installed version (setup), not the portable one.";
  }
  if (platform !== "linux" && platform !== "win32") return `There is no update feed for ${platform}.`;
  return existsSync(feedSettings) ? null : "This build has no update feed (app-update.yml is missing).";
}
