import { resolve } from "node:path";

import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { OpenedProject } from "../contract/desktop-bridge.ts";
import type { ProgramStart } from "../shell/desktop-shell.ts";

/** The first project file among a program's arguments, as an absolute path. */
export function projectPathOf({ args, folder }: ProgramStart): string | null {
  const argument = args.find((arg) => !arg.startsWith("-") && arg.toLowerCase().endsWith(".orvk"));
  return argument === undefined ? null : resolve(folder, argument);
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
