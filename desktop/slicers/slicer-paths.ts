import { accessSync, constants, statSync, type Stats } from "node:fs";
import { posix, win32 } from "node:path";

/** Shells, script hosts and loaders: they would run what the model file says. */
// prettier-ignore
const DENIED_EXECUTABLES = new Set([
  "cmd.exe", "powershell.exe", "pwsh.exe", "wscript.exe", "cscript.exe", "mshta.exe", "rundll32.exe", "regsvr32.exe",
  "bash.exe", "wsl.exe", "conhost.exe", "explorer.exe", "msiexec.exe", "node.exe", "python.exe", "pythonw.exe",
]);
const DENIED_ELSEWHERE = new Set(["sh", "bash", "zsh", "env", "sudo"]);
const ON_A_DRIVE = /^[a-z]:[\\/]/iu;

/** The rules by which a path is written, whatever system this is. */
export const pathOf = (path: string): typeof posix => (ON_A_DRIVE.test(path) ? win32 : posix);
export const isAbsoluteAnywhere = (path: string): boolean => win32.isAbsolute(path) || posix.isAbsolute(path);
export const lastComponent = (path: string): string => path.split(/[\\/]/u).at(-1) ?? "";
export const isSamePath = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();
export const slicerNameFromPath = (path: string): string => lastComponent(path).replace(/\.exe$/iu, "") || "Slicer";

/** Why that text can't be the path of a slicer; null when it can. */
export function validateSlicerPath(path: unknown, platform: string): string | null {
  if (typeof path !== "string" || path.trim() === "") return "No path given.";
  if (path.length > 1024) return "The path is too long.";
  if (hasControlCharacters(path)) return "The path contains control characters.";
  return platform === "win32" ? windowsProblem(path) : posixProblem(path);
}

export const hasControlCharacters = (text: string): boolean => ["\0", "\r", "\n"].some((mark) => text.includes(mark));

function windowsProblem(path: string): string | null {
  if (!ON_A_DRIVE.test(path)) return "Use an absolute path on a drive (e.g. C:\\Program Files\\…).";
  if (!/\.exe$/iu.test(path)) return "Choose the slicer program (.exe), not a script or shortcut.";
  if (/[<>"|?*]/u.test(path)) return "The path contains characters Windows does not allow.";
  const name = win32.basename(path);
  return DENIED_EXECUTABLES.has(name.toLowerCase()) ? `${name} is not a slicer.` : null;
}

function posixProblem(path: string): string | null {
  if (!posix.isAbsolute(path)) return "Use an absolute path.";
  const name = posix.basename(path);
  if (/\.(?:sh|bash|zsh|command|py|pl|rb|js|bat|cmd|ps1)$/iu.test(name)) {
    return "Choose the slicer program, not a script.";
  }
  const lower = name.toLowerCase();
  return DENIED_EXECUTABLES.has(`${lower}.exe`) || DENIED_ELSEWHERE.has(lower) ? `${name} is not a slicer.` : null;
}

/** Why the system won't start the file: a downloaded program often lacks the right to run. Null when it will. */
export function startProblem(path: string): string | null {
  try {
    accessSync(path, constants.X_OK);
    return null;
  } catch {
    return "its file may not be run as a program. Allow that in the file’s properties.";
  }
}

export const isFile = (path: string): boolean => statsOf(path)?.isFile() === true;
export const isDir = (path: string): boolean => statsOf(path)?.isDirectory() === true;

function statsOf(path: string): Stats | undefined {
  try {
    return statSync(path);
  } catch {
    return undefined;
  }
}
