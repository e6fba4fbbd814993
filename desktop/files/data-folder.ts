import { mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { isAbsolute, join } from "node:path";

/** Answers the program's own folder, which is closed to other users. */
export function makeDataFolder(appName: string): string {
  const folder = join(settingsFolder(), appName);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  return folder;
}

/** Where programs keep what belongs to the user. */
export function settingsFolder(): string {
  const { APPDATA, XDG_CONFIG_HOME = "" } = process.env;
  if (process.platform === "win32") return APPDATA ?? join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return isAbsolute(XDG_CONFIG_HOME) ? XDG_CONFIG_HOME : join(homedir(), ".config");
}
