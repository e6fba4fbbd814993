import { mkdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";

import { type ProcessRun, runProcess } from "../../processes/run-process.ts";

import type { Preset } from "./preset-files.ts";
import type { OrcaPresetSet } from "./preset-set.ts";

interface OrcaRun {
  readonly orcaPath: string;
  /** Absolute; it holds the model and gets the G-code of each plate. */
  readonly folder: string;
  readonly modelPath: string;
  /** A name, not a path. */
  readonly slicedFile: string;
  readonly timeoutMs: number;
}

/** OrcaSlicer gets a data folder for this run alone, so that it never writes to the user's own. */
export async function runOrca(run: OrcaRun, presets: OrcaPresetSet): Promise<ProcessRun> {
  const { orcaPath, folder, modelPath, slicedFile, timeoutMs } = run;
  const presetFolder = join(folder, "presets");
  const dataFolder = join(folder, "orca-data");
  const write = async (name: string, preset: Preset): Promise<string> => {
    const path = join(presetFolder, `${name}.json`);
    await writeFile(path, JSON.stringify(preset, null, 1));
    return path;
  };
  try {
    await mkdir(presetFolder);
    const settings = [await write("process", presets.process), await write("printer", presets.printer)];
    const filaments = [];
    for (const [at, filament] of presets.filaments.entries())
      filaments.push(await write(`filament-${at + 1}`, filament));
    const options = Object.entries({
      "--datadir": dataFolder,
      "--load-settings": settings.join(";"),
      "--load-filaments": filaments.join(";"),
      "--arrange": "1",
      // All plates.
      "--slice": "0",
      "--outputdir": folder,
      "--export-3mf": slicedFile,
    });
    return await runProcess(orcaPath, [modelPath, ...options.flat()], folder, timeoutMs);
  } finally {
    for (const path of [presetFolder, dataFolder]) await rm(path, { recursive: true, force: true, maxRetries: 3 });
  }
}
