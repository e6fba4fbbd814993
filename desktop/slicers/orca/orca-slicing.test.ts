/*
 * Exercises OrcaSlicing on an installation laid out on disk, mostly through the functions that
 * answer requests. Tests change the user's process preset "Mine" to steer what the slicer is given
 * and how its run ends. The lists and the refused choices come first and need no working slicer;
 * the real runs are grouped below them and skipped where the judge is lacking. Many of these slice
 * again after a failure, to show that neither the lock nor old presets stay behind.
 */
import { chmodSync, existsSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { describe, expect, it, vi } from "vitest";

import { write3mf } from "#foundation/formats/3mf/write-3mf.ts";

import { lacksJudge } from "../../../test/support/judges/judges.mjs";
import { CHOICE, installOrca, isRunning, PRINTER } from "../../../test/support/slicers/installed-orca.ts";
import { boxBody } from "../../../test/support/view/box-body.ts";
import { killRunningProcesses } from "../../processes/run-process.ts";

import { parseGcodeSummary } from "./gcode-summary.ts";
import { answerBambuLink, answerPresets, answerSlice } from "./orca-answers.ts";
import { OrcaSlicing } from "./orca-slicing.ts";

// The spies still call the real functions, so files are really written until a test replaces a
// single call.
vi.mock("node:fs/promises", { spy: true });

const CUBE = write3mf([boxBody("cube", [0, 0, 0], [10, 10, 10])]);
const PATIENT = { timeout: 60_000 };

/**
 * Gives each test its own OrcaSlicing, with no presets read yet and no slice running.
 * `saveProcess` writes "Mine" anew each time: fields of an earlier call are gone, and a given
 * `inherits` replaces the usual parent.
 */
function setUp() {
  const installed = installOrca();
  const { folder, orcaPath, appData, saveUserPreset } = installed;
  const orca = new OrcaSlicing(orcaPath, { appData }, folder);
  const saveProcess = (fields: object) => saveUserPreset("process", "Mine", { inherits: CHOICE.process, ...fields });
  saveProcess({});
  const slice = (choice = {}, name = "Cube") =>
    answerSlice(orca, CUBE, name, { ...CHOICE, process: "Mine", ...choice });
  return { ...installed, orca, saveProcess, slice };
}

const namesOf = (presets: readonly { readonly name: string }[]) => presets.map(({ name }) => name);

it("offers a printer what its vendor, the library and the user made for it", () => {
  const { orca, saveUserPreset } = setUp();
  saveUserPreset("machine", "Workshop", { inherits: PRINTER });
  saveUserPreset("filament", "Only here", { compatible_printers: ["Workshop"] });
  saveUserPreset("filament", "Elsewhere", { compatible_printers: ["Aardvark 2"] });
  // A preset that is its own parent and one that isn't JSON must drop out of the lists without
  // spoiling them for the others.
  saveUserPreset("process", "Circle", { inherits: "Circle" });
  saveUserPreset("process", "Damaged", "{");

  // The user's printer stands before the vendor's, and 2 before 10, which plain text order would
  // turn round.
  expect(namesOf(Object(orca.presets(null)).printers)).toEqual(["Workshop", "Aardvark 2", "Aardvark 10", PRINTER]);
  const { printerSystem, processes, filaments } = Object(orca.presets("Workshop"));
  expect([printerSystem, namesOf(processes), namesOf(filaments)]).toEqual([
    PRINTER,
    ["Mine", CHOICE.process],
    ["Only here", "Generic PETG"],
  ]);
  expect(answerPresets(orca, "New")).toEqual({ ok: false, error: "OrcaSlicer has no printer preset named “New”." });
  saveUserPreset("machine", "New", {});
  // Seen at once, although the index may be used for 30 s: the failed request before it made
  // OrcaSlicing forget what it had read.
  expect(answerPresets(orca, "New")).toMatchObject({ ok: true, printerSystem: "New" });
});

// The first three lie just outside the limits: no filament, 17 where 16 may be, and 201 characters
// where 200 may be. The last has a valid form and fails only once the presets are compared with
// the printer.
it.each([
  [{ filaments: [] }, "Choose a printer, a process and a filament."],
  [{ filaments: Array.from({ length: 17 }, () => "Generic PETG") }, "Choose a printer, a process and a filament."],
  [{ printer: "x".repeat(201) }, "Choose a printer, a process and a filament."],
  [
    { process: "0.40mm for Acme Two" },
    `The process “0.40mm for Acme Two” is not made for “${PRINTER}”: choose one of its processes.`,
  ],
])("refuses the choice %j", async (choice, error) => {
  expect(await setUp().slice(choice)).toEqual({ ok: false, error });
});

describe.skipIf(lacksJudge("prusa-slicer"))("with a slicer that works", () => {
  it("slices with the completed presets, one model at a time, and keeps only the results", async () => {
    const { orca, slice } = setUp();
    // Both calls start before either is awaited. The first takes the lock without a pause, so the
    // second always finds it taken.
    const [sliced, second] = await Promise.all([slice({}, "A;B & C"), slice()]);
    expect(second).toEqual({ ok: false, error: "A slice is already running." });
    if (!sliced.ok) throw new Error(`${sliced.error} ${sliced.log}`);
    expect(sliced.summary).toMatchObject({
      printerModel: "Acme One",
      processPreset: "Mine",
      filamentPreset: "Generic PETG",
      nozzleDiameterMm: 0.4,
      layerHeightMm: 0.2,
      nozzleTemperatureC: 250,
      bedTemperatureC: 80,
      filamentGrams: expect.closeTo(1.24, 1),
    });
    // The semicolon of the project's name has become "_", and no settings files are left beside
    // the model and the results.
    expect(readdirSync(dirname(sliced.slicedPath))).toEqual(["A_B & C.3mf", "A_B & C.gcode.3mf", "plate_1.gcode"]);
    expect(await answerBambuLink(orca, sliced.sliceId)).toEqual({
      ok: true,
      url: `bambu-connect://import-file?path=${encodeURIComponent(sliced.slicedPath)}&name=A_B%20%26%20C&version=1.0.0`,
    });
    // This path would lead to the very same folder, but an id with dots and slashes is no plain
    // name.
    expect(await answerBambuLink(orca, `../slices/${sliced.sliceId}`)).toMatchObject({ ok: false });
  });

  it("sees a preset that was just changed, and adds up all plates", async () => {
    const { slice, saveProcess } = setUp();
    expect(await slice()).toMatchObject({ summary: { layerHeightMm: 0.2 } });
    // The lists may be 30 s old, but a slice reads the presets afresh, so this change has to show
    // in the next one.
    saveProcess({ stand_in: "two plates", layer_height: "0.12" });
    const { summary, slicedPath } = Object(await slice());
    // Both plates hold the same here, so the sums must be twice the figures of the second, while
    // the layer height stays that of one.
    const plate = parseGcodeSummary(readFileSync(join(dirname(slicedPath), "plate_2.gcode"), "utf8"));
    expect(summary).toMatchObject({
      layerHeightMm: 0.12,
      printSeconds: 2 * Number(plate.printSeconds),
      filamentGrams: 2 * Number(plate.filamentGrams),
    });
  });

  it("slices for a printer of the user's with a version that looks for its parent", async () => {
    const { slice, saveProcess, saveUserPreset } = setUp();
    saveProcess({ stand_in: "development" });
    saveUserPreset("machine", "Workshop", { inherits: PRINTER, default_bed_type: "4" });
    // The same filament gave 80 on the vendor's printer. The 70 shows that the bed type set in the
    // user's own printer preset reached the slicer.
    expect(await slice({ printer: "Workshop" })).toMatchObject({ summary: { bedTemperatureC: 70 } });
  });

  // An exit code of 0 isn't enough: without a first plate file the slice has failed too. A preset
  // that inherits itself is followed until the limit on ancestors ends the circle, while "Gone"
  // fails at the first step.
  it.each([
    [{ stand_in: "crash" }, "OrcaSlicer could not slice the model (exit code 137)."],
    [{ stand_in: "nothing" }, "OrcaSlicer could not slice the model (exit code 0)."],
    [{ inherits: "Mine" }, "Cannot resolve the parent “Mine” of the process preset “Mine”."],
    [{ inherits: "Gone" }, "Cannot resolve the parent “Gone” of the process preset “Mine”."],
  ])("tells of a process with %j, and slices once that is mended", async (fields, error) => {
    const { slice, saveProcess } = setUp();
    saveProcess(fields);
    expect(await slice()).toMatchObject({ ok: false, error });
    saveProcess({});
    expect(await slice()).toMatchObject({ ok: true });
  });

  it("tells of a missing program, a damaged preset and a full disk, and slices afterwards", async () => {
    const { slice, orcaPath, folder } = setUp();
    renameSync(orcaPath, `${orcaPath}.away`);
    expect(await slice()).toEqual({ ok: false, error: `OrcaSlicer was not found at ${orcaPath}.` });
    renameSync(`${orcaPath}.away`, orcaPath);
    // The file is still there but may not be executed, so this gets past the check for a missing
    // program and meets the next one.
    chmodSync(orcaPath, 0o644);
    expect(await slice()).toMatchObject({ error: expect.stringContaining("may not be run as a program") });
    chmodSync(orcaPath, 0o755);

    const parent = join(folder, "orca/resources/profiles/Acme/process/fdm_process_common.json");
    const whole = readFileSync(parent);
    // Twenty bytes are no complete JSON. The damage is in an ancestor of "Mine", and the message
    // has to name that file, not the chosen preset.
    writeFileSync(parent, whole.subarray(0, 20));
    expect(await slice()).toEqual({ ok: false, error: `Not a preset file: ${parent}` });
    writeFileSync(parent, whole);

    // Writing to /dev/full fails on Linux with the error of a full disk, so the code meets a real
    // one. Only the next call is replaced, which is the writing of the model; the last slice
    // writes normally.
    vi.mocked(writeFile).mockImplementationOnce(async () => writeFileSync("/dev/full", "x"));
    expect(await slice()).toEqual({
      ok: false,
      error: "The disk with the temporary folder is full: make room and try again.",
    });
    expect(await slice()).toMatchObject({ ok: true });
  });

  it.each([
    ["the time limit", () => vi.advanceTimersByTime(300_000), "OrcaSlicer did not finish within 300 s."],
    ["the program's end", killRunningProcesses, "OrcaSlicer could not slice the model (exit code none)."],
  ])("ends a launcher and its hanging child at %s", async (_, stop, error) => {
    const { slice, saveProcess, folder } = setUp();
    saveProcess({ stand_in: "hang" });
    // Has to come before the slice starts, or its time limit would be set on the real clock and
    // advancing the fake one would not reach it.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    try {
      const hanging = slice();
      const slices = join(folder, "VovaroVAD-Korvath", "slices");
      // Until the slice has made its folder, the path is "pid" directly in `slices`, where there
      // is none. A file that is still empty reads as 0, which also keeps the wait going.
      const pid = await vi.waitUntil(() => {
        const file = join(slices, ...readdirSync(slices), "pid");
        return existsSync(file) && Number(readFileSync(file, "utf8"));
      }, PATIENT);
      stop();
      expect(await hanging).toMatchObject({ ok: false, error });
      // The answer alone doesn't prove that the child is gone, since it could outlive its
      // launcher.
      await vi.waitUntil(() => !isRunning(pid), PATIENT);
    } finally {
      // Also after a failed expectation, as later tests would otherwise run with a clock that
      // stands still.
      vi.useRealTimers();
    }
    saveProcess({});
    expect(await slice()).toMatchObject({ ok: true });
  });
});
