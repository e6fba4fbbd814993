/*
 * Answers the page's calls to open, save and export files. A path comes in through a dialog and is
 * entered in the shared `paths`; a later save or export names that path again and has it checked
 * there. The content is then written as a task of the shared queue, and project saves and exports
 * both end in the same write function.
 */
import type { BridgeHandlers } from "../contract/bridge-kinds.ts";
import type { DesktopShell, FileDialog, FileType } from "../shell/desktop-shell.ts";

import { atomicWrite } from "./atomic-write.ts";
import type { AuthorizedPaths } from "./authorized-paths.ts";
import { ORVK_FILTERS, readProjectFile } from "./orvk-file.ts";
import { writeFailure } from "./write-failure.ts";
import { refuseWriteProtected } from "./write-protection.ts";
import type { WriteQueue } from "./write-queue.ts";

interface ProjectFilesParts extends Pick<DesktopShell, "chooseFile"> {
  readonly paths: AuthorizedPaths;
  readonly queue: WriteQueue;
  readonly onSaved: (path: string) => Promise<void>;
}

type ProjectFileHandlers = Pick<
  BridgeHandlers,
  "project.openDialog" | "project.saveDialog" | "project.save" | "project.exportDialog" | "project.writeBinary"
>;

/** Lets the user choose files for the page, which may then read or write those, and no others. */
export function projectFileHandlers({ chooseFile, paths, queue, onSaved }: ProjectFilesParts): ProjectFileHandlers {
  // Nothing is written here: the place is only authorized, and the page sends the content in a
  // later call.
  const choosePlace = async (dialog: Pick<FileDialog, "title" | "filters" | "suggested">) => {
    const path = await chooseFile({ kind: "save", ...dialog });
    if (path === null) return null;
    paths.authorize(path);
    return { path };
  };

  return {
    async "project.openDialog"() {
      const path = await chooseFile({ kind: "open", title: "Open Project", filters: ORVK_FILTERS });
      if (path === null) return null;
      // Entered before the read; readProjectFile enters it again together with the text, once that
      // is known.
      paths.authorizeOpening(path);
      return readProjectFile(path, paths);
    },
    "project.saveDialog": (name) =>
      choosePlace({
        title: "Save Project",
        filters: ORVK_FILTERS,
        suggested: typeof name === "string" ? name : "Project.orvk",
      }),
    async "project.save"(path, text) {
      const target = paths.check(path);
      if (typeof text !== "string") throw new Error("Invalid project text");
      // The comparison with the file, the write and the record of the new text form one task.
      // Recording the text before the write has worked would leave `paths` with a text that the
      // file doesn't hold.
      await queue.run(target, async () => {
        await paths.refuseForeignChange(target);
        await write(target, text);
        paths.authorize(target, text);
      });
      // Reached only after a write that worked, so a failed save is never reported as saved.
      await onSaved(target);
    },
    "project.exportDialog": (name, filters) =>
      choosePlace({
        title: "Export",
        filters: sanitizeFilters(filters),
        suggested: typeof name === "string" ? name : "export",
      }),
    async "project.writeBinary"(path, bytes) {
      const target = paths.check(path);
      if (!ArrayBuffer.isView(bytes)) throw new Error("Invalid binary payload");
      // A view may cover a part of its buffer: 4 bytes at offset 8 of a 16-byte buffer must give a
      // file of 4 bytes, not 16.
      const content = new Uint8Array(bytes.buffer, bytes.byteOffset, bytes.byteLength);
      await queue.run(target, () => write(target, content));
    },
  };
}

async function write(path: string, content: string | Uint8Array): Promise<void> {
  const suffix = `.tmp-${process.pid}-${Date.now()}`;
  // Stands outside the catch below, so that a refusal reaches the caller unchanged, before
  // anything is written.
  await refuseWriteProtected(path);
  await atomicWrite(path, content, { keepsBackups: true, suffix }).catch((error: unknown) => {
    throw writeFailure(path, error);
  });
}

function sanitizeFilters(filters: unknown): FileType[] {
  if (!Array.isArray(filters)) return [];
  // Drops entries of the wrong shape, such as null or one without extensions, and copies just the
  // two known fields of the others.
  return filters.filter(isFileType).map(({ name, extensions }) => ({ name, extensions }));
}

function isFileType(value: unknown): value is FileType {
  // Object makes an empty object of null and undefined, which can't be destructured themselves.
  const { name, extensions }: Partial<Record<keyof FileType, unknown>> = Object(value);
  return typeof name === "string" && Array.isArray(extensions) && extensions.every((item) => typeof item === "string");
}
