/*
 * Runs the search over a made-up set of Windows files, where several installations compete for the
 * same kind.
 */
import { expect, it } from "vitest";

import { detectSlicers, slicerCandidates } from "./detect-slicers.ts";

it("finds the best installation of each kind, and the newest Cura", () => {
  const files = new Set([
    "C:\\PF\\UltiMaker Cura 5.9.1\\UltiMaker-Cura.exe",
    "C:\\PF\\Ultimaker Cura 5.10.0\\Cura.exe",
    "C:\\PF\\UltiMaker Cura 6 beta\\Cura.exe",
    "C:\\PF\\UltiMaker Cura\\Cura.exe",
    "C:\\Local\\Programs\\OrcaSlicer\\orca-slicer.exe",
    "C:\\Local\\Programs\\Bambu Studio\\bambu-studio.exe",
    "C:\\PF86\\Bambu Studio\\bambu-studio.exe",
  ]);
  const listDir = (folder: string): string[] => {
    // Stands for a folder that can't be listed, which must not end the search.
    if (folder !== "C:\\PF") throw new Error("Access denied");
    return [...files].filter((path) => path.startsWith("C:\\PF\\")).map((path) => path.split("\\")[2] ?? "");
  };
  const folders = { programFiles: "C:\\PF", programFilesX86: "C:\\PF86", localAppData: "C:\\Local" };
  const found = detectSlicers(slicerCandidates(folders, listDir), (path) => files.has(path));
  // Bambu Studio comes from the second root, which goes before the user's own folder. For Cura,
  // 5.10.0 beats 5.9.1 because numbers are compared as numbers, and "6 beta" is no version that
  // the pattern takes.
  expect(found.map(({ id, name, path }) => [id, name, path])).toEqual([
    ["detected:bambu", "Bambu Studio", "C:\\PF86\\Bambu Studio\\bambu-studio.exe"],
    ["detected:orca", "OrcaSlicer", "C:\\Local\\Programs\\OrcaSlicer\\orca-slicer.exe"],
    ["detected:cura", "UltiMaker Cura 5.10.0", "C:\\PF\\Ultimaker Cura 5.10.0\\Cura.exe"],
  ]);
});
