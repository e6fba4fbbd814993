import { accessSync, constants, statSync } from "node:fs";
import { resolve } from "node:path";

import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { OpenedProject } from "../contract/desktop-bridge.ts";
import { errorCode } from "../files/error-code.ts";
import type { ProgramStart } from "../shell/desktop-shell.ts";

/** The first project file among a program's arguments, as an absolute path. */
export function projectPathOf({ args, folder }: ProgramStart): string | null {
  const argument = args.find((arg) => !arg.startsWith("-") && arg.toLowerCase().endsWith(".orvk"));
  return argument === undefined ? null : resolve(folder, argument);
}

/** Why the file that was named can't be opened; null when it can, or none was named. */
export function launchProblem(start: ProgramStart): string | null {
  const path = projectPathOf(start);
  if (path === null) {
    const other = start.args.find((arg) => !arg.startsWith("-"));
    return other === undefined ? null : `Could not open ${other}: the name of a project ends with .orvk`;
  }
  try {
    accessSync(path, constants.R_OK);
    return statSync(path).isFile() ? null : `Could not open ${path}: it is not a file`;
  } catch (error) {
    return `Could not open ${path}: ${errorCode(error) === "ENOENT" ? "there is no such file" : "it can't be read"}`;
  }
}

export interface LaunchFile {
  readonly handlers: Pick<BridgeHandlers, "project.takeLaunchFile">;
  /** Opens the file of a later start in the window that is there already. */
  open(start: ProgramStart): Promise<void>;
}

/** The file that the program was started with waits until the page is ready for it. */
export function createLaunchFile(
  start: ProgramStart,
  read: (path: string) => Promise<OpenedProject | null>,
  notify: NotifyPage,
): LaunchFile {
  let waiting = projectPathOf(start);
  return {
    handlers: {
      "project.takeLaunchFile"() {
        const path = waiting;
        waiting = null;
        return path === null ? null : read(path);
      },
    },
    async open(laterStart) {
      const path = projectPathOf(laterStart);
      const file = path === null ? null : await read(path);
      if (!file) return;
      // A page that is still loading doesn't hear of it, but asks for it later.
      waiting = path;
      if (await notify("project.onOpenRequested", file.path, file.text)) waiting = null;
    },
  };
}
