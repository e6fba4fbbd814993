import { mkdir, readFile, realpath, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

import { atomicWrite } from "#desktop/files/atomic-write.ts";
import { isProjectFile } from "#desktop/files/orvk-file.ts";
import { refuseWriteProtected } from "#desktop/files/write-protection.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiCapability, ApiSessionHost } from "#interface/agent-api/session/session-host.ts";
import { projectFileActions } from "#interface/project-file/project-file-actions.ts";

import { ProjectChanges } from "./project-changes.ts";

/** A client that has the program to itself, and shares only the files with the user. */
export const headlessHost = (
  capabilities: ReadonlySet<ApiCapability>,
  changes = new ProjectChanges(),
): ApiSessionHost => ({
  server: "headless",
  capabilities,
  lease: { kind: "external", label: "Headless client" },
  project: projectFileActions,
  slicing: async (options) => (await import("./headless-slicing.ts")).headlessSlicing(options),
  ffmpeg: async () => (await import("./ffmpeg.ts")).findFfmpeg(),
  async readFile(path) {
    try {
      // A pipe or a device may have no end, and all later requests would wait for it.
      if (!(await stat(path)).isFile()) throw new Error(`${path} is not an ordinary file`);
      const bytes = await readFile(path);
      await changes.remember(path, bytes);
      return bytes;
    } catch (error) {
      throw new ApiError("notFound", `Could not read "${path}": ${errorText(error)}`);
    }
  },
  async writeFile(path, bytes) {
    await changes.refuseReplacing(path);
    try {
      // Behind a linked folder, ".." leads elsewhere than the path reads.
      const file = join(await realpath(dirname(path)), basename(path));
      await refuseWriteProtected(file);
      // The client may never have opened the project that is there.
      await atomicWrite(file, bytes, { keepsBackups: isProjectFile(file) });
      await changes.remember(file, bytes);
      return file;
    } catch (error) {
      throw new ApiError("invalidParams", `Could not write "${path}": ${errorText(error)}`);
    }
  },
  async makeFolder(path) {
    try {
      await mkdir(path, { recursive: true });
    } catch (error) {
      throw new ApiError("invalidParams", `Could not make the folder "${path}": ${errorText(error)}`);
    }
  },
});
