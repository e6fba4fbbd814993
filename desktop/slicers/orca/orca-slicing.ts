/*
 * Offers the presets of one OrcaSlicer installation and slices models with it. Lists of presets
 * come from an index that is kept for a short while; a slice reads the index anew, completes the
 * chosen presets, and runs the program in a folder of its own below the temporary folder. The
 * plate files found there become the summary, and the folder's name is the id by which the result
 * is found again. A flag in the object keeps two slices from running at once.
 */
import { randomInt } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { join, resolve } from "node:path";

import type {
  Answer,
  OrcaPresetLists,
  OrcaSlice,
  OrcaSliceChoice,
  SliceSummary,
} from "../../contract/desktop-bridge.ts";
import { safeModelName, timeStamp } from "../model-file.ts";
import { failureText, refusal } from "../refusal.ts";
import { isDir, isFile, startProblem, validateSlicerPath } from "../slicer-paths.ts";
import { sweep, workFolder } from "../work-folder.ts";

import { addPlate, gcodeHeadAndTail, parseGcodeSummary } from "./gcode-summary.ts";
import { cachedPresetFs, nodePresetFs, type PresetFs } from "./preset-files.ts";
import { indexOrcaPresets, type OrcaPresetIndex, orcaProfileRoots, type PresetFolders } from "./preset-index.ts";
import { asSystemPresets, completePresetSet } from "./preset-set.ts";
import { runOrca } from "./run-orca.ts";
import { presetsForPrinter, selectablePresets } from "./selectable-presets.ts";

/**
 * A success has every field of a slice; a failure may bring the end of the program's output.
 */
export type OrcaSliceResult = Answer<Required<OrcaSlice>, { readonly log?: string }>;

/**
 * The index stays together with the file access that it was read through, so both are of one age.
 */
interface ReadPresets {
  readonly index: OrcaPresetIndex;
  readonly fs: PresetFs;
  readonly readAt: number;
}

const SLICE_TIMEOUT_MS = 300_000;
const INDEX_TTL_MS = 30_000;
const KEPT_LOG = 2000;

/** One installed OrcaSlicer, with the user's presets. It slices one model at a time. */
export class OrcaSlicing {
  readonly orcaPath: string;
  readonly #folders: PresetFolders;
  readonly #tempDir: string;
  #presets: ReadPresets | null = null;
  #running = false;

  constructor(orcaPath: string, folders: PresetFolders, tempDir: string) {
    this.orcaPath = orcaPath;
    // The path given to the constructor wins over one that `folders` may hold.
    this.#folders = { ...folders, orcaPath };
    this.#tempDir = resolve(tempDir);
  }

  /** Why the program can't be run; null when it can. */
  problem(): string | null {
    const refused = validateSlicerPath(this.orcaPath, process.platform);
    if (refused !== null) return refused;
    if (!isFile(this.orcaPath)) return `OrcaSlicer was not found at ${this.orcaPath}.`;
    const reason = startProblem(this.orcaPath);
    return reason && `OrcaSlicer could not be started: ${reason}`;
  }

  presets(printer: string | null): OrcaPresetLists {
    const last = this.#presets;
    // An index that is exactly 30 s old still serves. Index and file access are taken from the
    // same reading, never one old and one new.
    const { index, fs } = last && Date.now() - last.readAt <= INDEX_TTL_MS ? last : this.#readPresets();
    try {
      // An empty text counts as no printer, like null.
      return printer
        ? { printer, ...presetsForPrinter(index, fs, printer) }
        : { printers: selectablePresets(index, fs, "machine") };
    } catch (error) {
      // The next try is to see what the user has mended.
      this.#presets = null;
      throw error;
    }
  }

  /** Null once it is gone, and for whatever is more than a name. */
  sliceFolder(id: string): string | null {
    // Without dots and slashes an id can't lead out of the slices folder. Those made below, such
    // as "20260314-093005-k3x9", have 20 characters.
    if (!/^[\w-]{1,80}$/u.test(id)) return null;
    const folder = join(workFolder(this.#tempDir, "slices"), id);
    return isDir(folder) ? folder : null;
  }

  /** Slices a 3MF. Never fails. */
  async slice(model: Uint8Array, modelName: unknown, choice: OrcaSliceChoice): Promise<OrcaSliceResult> {
    const problem = this.#running ? "A slice is already running." : this.problem();
    if (problem !== null) return refusal(problem);
    // Nothing is awaited between the test of the flag and this line, so two calls can't both get
    // through.
    this.#running = true;
    try {
      // On OrcaSlicer's command line a semicolon parts paths.
      return await this.#slice(model, safeModelName(modelName, ";"), choice);
    } catch (error) {
      return refusal(failureText(error));
    } finally {
      this.#running = false;
    }
  }

  #readPresets(): ReadPresets {
    // A new cache for each reading: going on with the old one could hide files that have changed
    // since.
    const fs = cachedPresetFs(nodePresetFs);
    return (this.#presets = {
      index: indexOrcaPresets(orcaProfileRoots(this.#folders, fs), fs),
      fs,
      readAt: Date.now(),
    });
  }

  async #slice(model: Uint8Array, slicedName: string, choice: OrcaSliceChoice): Promise<OrcaSliceResult> {
    const start = Date.now();
    const slices = workFolder(this.#tempDir, "slices");
    await sweep(slices, (_, stats) => stats.isDirectory());
    // Afresh: the user may just have changed a temperature.
    const { index, fs } = this.#readPresets();
    // Done before the folder is made, so presets that can't be completed leave no empty folder
    // behind.
    const presets = completePresetSet(index, fs, choice);

    // The four random characters tell apart slices that start within one second.
    const sliceId = `${timeStamp(new Date())}-${Array.from({ length: 4 }, () => randomInt(36).toString(36)).join("")}`;
    const folder = join(slices, sliceId);
    const modelPath = join(folder, `${slicedName}.3mf`);
    const slicedFile = `${slicedName}.gcode.3mf`;
    // Not recursive, so a folder that exists already is an error and two slices can't mix their
    // files.
    await mkdir(folder);
    await writeFile(modelPath, model);

    const launch = { orcaPath: this.orcaPath, folder, modelPath, slicedFile, timeoutMs: SLICE_TIMEOUT_MS };
    let run = await runOrca(launch, presets);
    // One more try, with the presets marked as the system's own, for a program that looks for a
    // parent and can't find it. Each run is given the full time limit, so both together may take
    // up to 600 s.
    if (run.code !== 0 && !run.timedOut && run.output.includes("can not resolve preset")) {
      run = await runOrca(launch, asSystemPresets(presets, choice.printer));
    }
    // A run that was stopped or failed may have left plate files, which must not pass for a
    // result.
    const summary = run.code === 0 && !run.timedOut ? await readPlates(folder) : null;
    if (summary) {
      return { ok: true, sliceId, slicedName, slicedPath: join(folder, slicedFile), summary, ms: Date.now() - start };
    }
    const error = run.timedOut
      ? `OrcaSlicer did not finish within ${Math.round(SLICE_TIMEOUT_MS / 1000)} s.`
      : `OrcaSlicer could not slice the model (exit code ${run.code ?? "none"}).`;
    // The end of the output is kept, where a program that fails usually says why.
    return { ok: false, error, log: run.output.slice(-KEPT_LOG) };
  }
}

/** What doesn't fit one plate goes to the next. Null when there is none. */
async function readPlates(folder: string): Promise<SliceSummary | null> {
  const plates: SliceSummary[] = [];
  for (;;) {
    // The count of plates read so far gives the next number: plate_1, plate_2 and so on, up to the
    // first that is absent.
    const path = join(folder, `plate_${plates.length + 1}.gcode`);
    if (!isFile(path)) return plates.length > 0 ? plates.reduce((sum, plate) => addPlate(sum, plate)) : null;
    plates.push(parseGcodeSummary(await gcodeHeadAndTail(path)));
  }
}
