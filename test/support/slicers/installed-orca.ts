import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { onTestFinished } from "vitest";

type Fields = Readonly<Record<string, unknown>>;
export type VendorPresets = Partial<Record<"machine" | "process" | "filament", Readonly<Record<string, Fields>>>>;

export const PRINTER = "Acme One 0.4 nozzle";
export const CHOICE = { printer: PRINTER, process: "0.20mm Standard", filaments: ["Generic PETG"] } as const;

const BASE = { instantiation: "false" };
const forAcme = { inherits: "fdm_process_common", compatible_printers: [PRINTER] };

const VENDORS: Readonly<Record<string, VendorPresets>> = {
  // First in every list, so its parents are the wrong ones to take for the others.
  Aardvark: {
    machine: { "Aardvark 10": {}, "Aardvark 2": {} },
    process: { fdm_process_common: { ...BASE, layer_height: "0.3" }, Coarse: { inherits: "fdm_process_common" } },
  },
  Acme: {
    machine: {
      fdm_machine_common: { ...BASE, nozzle_diameter: ["0.4"] },
      [PRINTER]: { inherits: "fdm_machine_common", printer_model: "Acme One", default_bed_type: "Textured PEI Plate" },
    },
    process: {
      fdm_process_common: { ...BASE, layer_height: "0.2" },
      [CHOICE.process]: forAcme,
      "0.40mm for Acme Two": { ...forAcme, compatible_printers: ["Acme Two"] },
    },
  },
  OrcaFilamentLibrary: {
    filament: {
      "Generic PETG": {
        filament_type: ["PETG"],
        nozzle_temperature: ["250"],
        cool_plate_temp: ["0"],
        hot_plate_temp: ["70"],
        textured_plate_temp: ["80"],
      },
    },
  },
};

function writeText(path: string, text: string, mode = 0o644): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text, { mode });
  return path;
}

export const writeProgram = (path: string, script: string): string => writeText(path, `#!/bin/sh\n${script}\n`, 0o755);

/** A folder that is gone after the test. */
export function testFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "korvath-slicers-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/** Also false for a process that has ended but was not yet collected. */
export function isRunning(pid: number): boolean {
  try {
    return !readFileSync(`/proc/${pid}/stat`, "utf8").includes(") Z ");
  } catch {
    return false;
  }
}

/** Answers the paths of the presets. */
export function writeVendor(root: string, vendor: string, presets: VendorPresets): readonly string[] {
  const lists = Object.entries(presets).map(([kind, byName]) => [
    `${kind}_list`,
    Object.keys(byName).map((name) => ({ name, sub_path: `${kind}/${name}.json` })),
  ]);
  writeText(join(root, `${vendor}.json`), JSON.stringify(Object.fromEntries(lists), null, 4));
  return Object.entries(presets).flatMap(([type, byName]) =>
    Object.entries(byName).map(([name, fields]) =>
      writeText(
        join(root, vendor, type, `${name}.json`),
        JSON.stringify({ type, name, from: "system", instantiation: "true", ...fields }, null, 4),
      ),
    ),
  );
}

/** The stand-in with its presets, for a user whose home is that folder. */
export function installOrca(folder = testFolder()) {
  const appData = join(folder, ".config");
  for (const [vendor, presets] of Object.entries(VENDORS)) {
    writeVendor(join(folder, "orca", "resources", "profiles"), vendor, presets);
  }
  // A launcher that stays, as that of an AppImage does.
  const script = `"${process.execPath}" "${join(import.meta.dirname, "orca-stand-in.mjs")}" "$@"\nexit $?`;
  return {
    folder,
    appData,
    orcaPath: writeProgram(join(folder, "orca", "orca-slicer"), script),
    /** As OrcaSlicer saves them: without their type. A text is the file's whole content. */
    saveUserPreset: (kind: keyof VendorPresets, name: string, fields: Fields | string): string =>
      writeText(
        join(appData, "OrcaSlicer", "user", "default", kind, `${name}.json`),
        typeof fields === "string" ? fields : JSON.stringify({ name, from: "User", ...fields }),
      ),
  };
}
