import { dirname } from "node:path";

import type { BridgeHandlers } from "../contract/bridge-kinds.ts";
import type { OpenedProject } from "../contract/desktop-bridge.ts";
import type { DesktopShell } from "../shell/desktop-shell.ts";

import { createAuthorizedPaths } from "./authorized-paths.ts";
import { readOrvkFile } from "./orvk-file.ts";
import { projectFileHandlers } from "./project-files.ts";
import { createRecentFiles } from "./recent-files/recent-calls.ts";
import { recoveryFileHandlers } from "./recovery-file.ts";
import { createWriteQueue } from "./write-queue.ts";

type FileKind = Exclude<
  Extract<keyof BridgeHandlers, `project.${string}` | `recentFiles.${string}`>,
  "project.takeLaunchFile" | "project.respondClose"
>;

interface FileServices {
  readonly handlers: Pick<BridgeHandlers, FileKind>;
  /** Reads a project that the user named when they started the program. */
  readonly readProject: (path: string) => Promise<OpenedProject | null>;
  /** The program must not end before this has resolved. */
  readonly whenWritten: () => Promise<void>;
}

/** All that the page can do with the user's files. */
export function createFileServices({
  dataFolder,
  chooseFile,
}: Pick<DesktopShell, "dataFolder" | "chooseFile">): FileServices {
  const paths = createAuthorizedPaths();
  const queue = createWriteQueue();
  // A copy of a project, or an export, mostly goes beside it.
  let openedIn: string | null = null;
  const chooseBeside: typeof chooseFile = (dialog) => {
    const folder = openedIn;
    openedIn = null;
    return chooseFile(folder === null ? dialog : { ...dialog, folder });
  };
  const recentFiles = createRecentFiles({
    dataFolder,
    chooseFile: chooseBeside,
    paths,
    queue,
    onOpened(path) {
      openedIn = dirname(path);
    },
  });
  return {
    handlers: {
      ...projectFileHandlers({ chooseFile: chooseBeside, paths, queue, onSaved: recentFiles.remember }),
      ...recentFiles.handlers,
      ...recoveryFileHandlers(dataFolder, queue),
    },
    readProject: (path) => readOrvkFile(path, paths),
    whenWritten: () => queue.whenEmpty(),
  };
}
