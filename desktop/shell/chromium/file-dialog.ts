import { spawn } from "node:child_process";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { basename, delimiter, dirname, extname, isAbsolute, join } from "node:path";
import { text } from "node:stream/consumers";

import type { FileDialog } from "../desktop-shell.ts";

import { DIALOG_ARGUMENTS, type DialogProgram, type PlacedDialog } from "./file-dialog-command.ts";

/** Shows the system's own dialogs, over the window with the number that `parent` answers. */
export function createFileChooser(parent: () => number | null): (dialog: FileDialog) => Promise<string | null> {
  let lastFolder = homedir();
  return async ({ suggested = "", ...dialog }) => {
    let name = basename(suggested);
    if (isAbsolute(suggested)) lastFolder = dirname(suggested);
    for (;;) {
      const chosen = await askForFile({ ...dialog, folder: lastFolder, name, parent: parent() });
      if (chosen === null) return null;
      lastFolder = dirname(chosen);
      const path = dialog.kind === "save" ? withExtension(chosen, dialog) : chosen;
      // Without its extension, nobody has asked the user whether to replace the file.
      if (path === chosen || !existsSync(path)) return path;
      name = basename(path);
    }
  };
}

async function askForFile(dialog: PlacedDialog): Promise<string | null> {
  const program = dialogProgram();
  const child = spawn(program, DIALOG_ARGUMENTS[program](dialog), { stdio: ["ignore", "pipe", "ignore"] });
  const failure = new Promise<never>((_, reject) => child.once("error", reject));
  const path = (await Promise.race([text(child.stdout), failure])).replace(/\r?\n$/, "");
  return path === "" ? null : path;
}

function dialogProgram(): DialogProgram {
  if (process.platform === "darwin") return "osascript";
  if (process.platform === "win32") return "powershell.exe";
  const installed = (["zenity", "kdialog"] as const).filter(isInstalled);
  const isKde = process.env["XDG_CURRENT_DESKTOP"]?.includes("KDE") === true;
  const program = isKde ? installed.at(-1) : installed[0];
  if (program === undefined) throw new Error("Install zenity or kdialog to choose files");
  return program;
}

const isInstalled = (program: string): boolean =>
  (process.env["PATH"] ?? "").split(delimiter).some((folder) => existsSync(join(folder, program)));

function withExtension(path: string, { filters }: Pick<FileDialog, "filters">): string {
  const extensions = filters.flatMap((type) => type.extensions);
  const [first] = extensions;
  const hasExtension = extensions.includes(extname(path).slice(1).toLowerCase()) || extensions.includes("*");
  return first === undefined || hasExtension ? path : `${path}.${first}`;
}
