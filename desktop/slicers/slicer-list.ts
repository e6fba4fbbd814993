/*
 * Keeps the slicers that the user added, together with the chosen default, in a state file, and
 * joins them with the programs detected on the system. Each listing reads the settings and checks
 * the files again. Adding, removing and choosing a default finish their change first and then
 * answer with a new list.
 */
import { readdirSync } from "node:fs";
import { join } from "node:path";

import type { SlicerEntry, SlicerList } from "../contract/desktop-bridge.ts";
import { createStateFile } from "../files/state-file.ts";
import type { WriteQueue } from "../files/write-queue.ts";
import type { DesktopShell } from "../shell/desktop-shell.ts";

import { detectSlicers, slicerCandidates } from "./detect-slicers.ts";
import { isFile, validateSlicerPath } from "./slicer-paths.ts";
import { hasSlicerAt, mergeSlicers, parseSlicerSettings, withoutSlicer, withSlicer } from "./slicer-settings.ts";

const SETTINGS_FILE = "korvath-slicers.json";

const { env, platform } = process;

/** The slicers that were found or added. Nothing is remembered: programs come and go. */
export function createSlicerList(
  { dataFolder, chooseFile }: Pick<DesktopShell, "dataFolder" | "chooseFile">,
  queue: WriteQueue,
) {
  const file = createStateFile(join(dataFolder, SETTINGS_FILE), (raw) => parseSlicerSettings(raw, platform), queue);

  const list = async (): Promise<SlicerList> => {
    const settings = await file.read();
    const slicers = mergeSlicers(detected(), settings).map(withAvailability);
    // The stored default stays even while its program is missing. Only without a match does the
    // first available slicer stand in, and null if there is none.
    const chosen = slicers.find(({ id }) => id === settings.defaultId) ?? slicers.find(({ available }) => available);
    return { slicers, defaultId: chosen?.id ?? null, platform };
  };
  /** Answers why the program is refused. */
  const register = async (path: string): Promise<string | null> => {
    // The text is judged first; the disk is asked only about a path that passed.
    const problem = validateSlicerPath(path, platform) ?? (isFile(path) ? null : "Not a file.");
    // A program added before keeps its entry and id, and nothing is written.
    if (problem === null && !hasSlicerAt((await file.read()).user, path)) {
      await file.change((settings) => withSlicer(settings, path));
    }
    return problem;
  };

  return {
    list,
    add: async () => {
      const filter =
        platform === "win32" ? { name: "Programs", extensions: ["exe"] } : { name: "All files", extensions: ["*"] };
      const path = await chooseFile({ kind: "open", title: "Choose the slicer program", filters: [filter] });
      // A cancelled dialog gives null, which is no error: the list comes back unchanged.
      const error = path === null ? null : await register(path);
      return { ...(await list()), error };
    },
    remove: async (id: unknown) => {
      const removed = textId(id);
      await file.change((settings) => withoutSlicer(settings, removed));
      return list();
    },
    setDefault: async (id: unknown) => {
      const defaultId = textId(id);
      // Tested against the joined list, so a detected slicer can be the default too. An unknown id
      // fails before anything is written.
      if (!(await list()).slicers.some((slicer) => slicer.id === defaultId)) throw new Error("Unknown slicer");
      await file.change((settings) => ({ ...settings, defaultId }));
      return list();
    },
  };
}

const withAvailability = (slicer: SlicerEntry) => ({ ...slicer, available: isFile(slicer.path) });

/**
 * Only Windows is searched; elsewhere the list holds just what the user added.
 */
function detected(): readonly SlicerEntry[] {
  if (platform !== "win32") return [];
  const folders = {
    programFiles: env["ProgramFiles"],
    programFilesX86: env["ProgramFiles(x86)"],
    localAppData: env["LOCALAPPDATA"],
  };
  return detectSlicers(
    slicerCandidates(folders, (folder) => readdirSync(folder)),
    isFile,
  );
}

/**
 * Ids arrive from the page untyped; a wrong one fails before the settings are touched.
 */
function textId(id: unknown): string {
  if (typeof id === "string") return id;
  throw new Error("Invalid slicer id");
}
