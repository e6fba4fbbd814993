import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { basename, delimiter, dirname, extname, join } from "node:path";
import { text } from "node:stream/consumers";
import { finished } from "node:stream/promises";
import { setTimeout as delay } from "node:timers/promises";

import type { FileDialog } from "../desktop-shell.ts";

import { DIALOG_COMMANDS, type DialogProgram, type PlacedDialog } from "./file-dialog-command.ts";

type ChooseFile = (dialog: FileDialog) => Promise<string | null>;

/**
 * Shows the system's own dialogs, over the window with the number that `parent` answers. That window may still take
 * keys: whatever asks for a second dialog meanwhile is cancelled. A dialog goes with the program.
 */
export function createFileChooser(parent: () => number | null, quitting?: AbortSignal): ChooseFile {
  const choose = dialogShower(parent, quitting);
  let isOpen = false;
  return async (dialog) => {
    if (isOpen) return null;
    isOpen = true;
    try {
      return await choose(dialog);
    } finally {
      isOpen = false;
    }
  };
}

function dialogShower(parent: () => number | null, quitting?: AbortSignal): ChooseFile {
  let lastFolder = homedir();
  return async ({ suggested = "", folder = lastFolder, ...dialog }) => {
    let name = basename(suggested);
    lastFolder = folder;
    for (;;) {
      const chosen = await askForFile({ ...dialog, folder: lastFolder, name, parent: parent() }, quitting);
      if (chosen === null) return null;
      lastFolder = dirname(chosen);
      const path = dialog.kind === "save" ? withExtension(chosen, dialog) : chosen;
      // Without its extension, nobody has asked the user whether to replace the file.
      if (path === chosen || !existsSync(path)) return path;
      name = basename(path);
    }
  };
}

/** Without a display the programs of Linux end as if the user had cancelled; only their words tell the difference. */
const NO_DISPLAY = /(open|connect to) display/i;
/** Services that a dialog starts may keep its error output open for long. */
const LONGEST_LAST_WORDS_MS = 500;

async function askForFile(dialog: PlacedDialog, quitting?: AbortSignal): Promise<string | null> {
  const program = dialogProgram();
  const { args, env, cancelStatus } = DIALOG_COMMANDS[program](dialog);
  const child = spawn(program, args, {
    env: { ...process.env, ...env },
    stdio: ["ignore", "pipe", "pipe"],
    ...(quitting && { signal: quitting }),
  });
  let said = "";
  child.stderr.setEncoding("utf8").on("data", (words: string) => (said += words));
  const [printed, [status, signal]] = await Promise.all([text(child.stdout), once(child, "exit")]);
  if (status === 0) return printed.replace(/\r?\n$/, "") || null;
  await Promise.race([finished(child.stderr), delay(LONGEST_LAST_WORDS_MS)]);
  if (status === cancelStatus && !NO_DISPLAY.test(said)) return null;
  const reason = said.trim().split("\n").at(-1) || (signal ?? `status ${status}`);
  throw new Error(`The file dialog (${program}) failed: ${reason}`);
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
