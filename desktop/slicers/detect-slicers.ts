/*
 * Finds installed slicers in two steps: slicerCandidates lists the paths where they may be, and
 * detectSlicers keeps the first path of each kind that exists. The order of the list therefore
 * decides which installation wins. Listing folders and checking files are passed in as functions,
 * so the choice itself doesn't touch the disk.
 */
import { win32 } from "node:path";

import type { SlicerEntry } from "../contract/desktop-bridge.ts";

import { validateSlicerPath } from "./slicer-paths.ts";

type SlicerCandidate = Pick<SlicerEntry, "kind" | "name" | "path">;
type WindowsFolders = { readonly [Name in "programFiles" | "programFilesX86" | "localAppData"]?: string | undefined };

const FIXED_LOCATIONS: readonly SlicerCandidate[] = [
  { kind: "bambu", name: "Bambu Studio", path: "Bambu Studio\\bambu-studio.exe" },
  { kind: "orca", name: "OrcaSlicer", path: "OrcaSlicer\\orca-slicer.exe" },
  { kind: "prusa", name: "PrusaSlicer", path: "Prusa3D\\PrusaSlicer\\prusa-slicer.exe" },
];
/**
 * Cura's folder may carry its version, so it is searched for by pattern instead of having a fixed
 * location.
 */
const CURA_DIR = /^ultimaker cura(?: [\d.]+)?$/iu;
const CURA_EXES = ["UltiMaker-Cura.exe", "Ultimaker-Cura.exe", "Cura.exe"];

/** Where slicers may be installed on Windows, the better places first. */
export function slicerCandidates(
  { programFiles, programFilesX86, localAppData }: WindowsFolders,
  listDir: (folder: string) => readonly string[],
): readonly SlicerCandidate[] {
  // Folders that are unset or empty drop out here, before win32.join could throw on undefined.
  const roots = [programFiles, programFilesX86, localAppData && win32.join(localAppData, "Programs")].flatMap((root) =>
    root ? [root] : [],
  );
  // Newest version first; a name without a version sorts after those with one. A root that can't
  // be listed counts as having no Cura.
  const curaFolders = (root: string): readonly string[] => {
    try {
      return listDir(root)
        .filter((name) => CURA_DIR.test(name))
        .toSorted((a, b) => b.localeCompare(a, "en", { numeric: true }));
    } catch {
      return [];
    }
  };
  const curas = (root: string): readonly SlicerCandidate[] =>
    curaFolders(root).flatMap((folder) => {
      // Evens out the spelling for display only; the path keeps the folder's own name.
      const name = folder.replace(/^ultimaker /iu, "UltiMaker ");
      return CURA_EXES.map((program) => ({ kind: "cura", name, path: win32.join(root, folder, program) }));
    });
  return [
    ...FIXED_LOCATIONS.flatMap(({ kind, name, path }) =>
      roots.map((root) => ({ kind, name, path: win32.join(root, path) })),
    ),
    ...roots.flatMap(curas),
  ];
}

/** The first of each kind that is there. */
export function detectSlicers(
  candidates: readonly SlicerCandidate[],
  isFile: (path: string) => boolean,
): readonly SlicerEntry[] {
  const found = new Map<string, SlicerEntry>();
  for (const { kind, name, path } of candidates) {
    // The file check comes last, so it is skipped for kinds already found and for paths that fail
    // validation.
    if (found.has(kind) || validateSlicerPath(path, "win32") !== null || !isFile(path)) continue;
    found.set(kind, { id: `detected:${kind}`, name, kind, path, source: "detected" });
  }
  return [...found.values()];
}
