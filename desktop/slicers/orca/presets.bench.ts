/*
 * Measures how long a new OrcaSlicing takes to list one printer's presets, compared with merely
 * parsing the files of that printer's vendor. The vendors are generated: one large and sixty small
 * ones, each with families of presets that inherit in three steps. Both times go to the report,
 * with a limit of 2.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { compare } from "../../../test/support/bench/measure.ts";
import { report } from "../../../test/support/bench/report.ts";
import { testFolder, type VendorPresets, writeVendor } from "../../../test/support/slicers/installed-orca.ts";

import { OrcaSlicing } from "./orca-slicing.ts";

const numbered = <Value>(count: number, entry: (at: number) => readonly [string, Value]): Record<string, Value> =>
  Object.fromEntries(Array.from({ length: count }, (_, at) => entry(at)));
const settings = (count: number) => numbered(count, (at) => [`setting_number_${at}`, [String(at * 7)]]);

/** Every vendor's parents have the same names; their children hold only what differs. */
function vendor(name: string, files: number): VendorPresets {
  // The count includes the five parents, one common and four between, so 200 machines are 195 that
  // can be chosen. It must be at least 5.
  const family = (kind: string, count: number) => ({
    [`fdm_${kind}_common`]: { instantiation: "false", ...settings(120) },
    ...numbered(4, (at) => [`fdm_${kind}_${at}`, { instantiation: "false", inherits: `fdm_${kind}_common` }]),
    ...numbered(count - 5, (at) => [
      `${name} ${kind} ${at}`,
      { inherits: `fdm_${kind}_${at % 4}`, compatible_printers: [`${name} machine ${at % 10}`], ...settings(15) },
    ]),
  });
  // Of 2,000 files 200 are machines, 600 processes and 1,200 filaments; of 100 they are 10, 30 and
  // 60.
  return {
    machine: family("machine", files / 10),
    process: family("process", (files * 3) / 10),
    filament: family("filament", (files * 6) / 10),
  };
}

test("listing a printer's presets among 8,000 files", () => {
  const folder = testFolder();
  const root = join(folder, "resources", "profiles");
  const files = writeVendor(root, "Large", vendor("Large", 2000));
  for (let at = 0; at < 60; at++) writeVendor(root, `Small ${at}`, vendor(`Small ${at}`, 100));

  const [ours, reference] = compare(
    () => {
      // Nothing is known yet, so the index is part of it.
      const presets = new OrcaSlicing(join(folder, "orca-slicer"), {}, folder).presets("Large machine 3");
      // The large vendor has 1,195 filaments besides the parents, numbered from 0. Every tenth is
      // for machine 3: 3, 13 and so on to 1193, which makes 120.
      expect(Object(presets).filaments).toHaveLength(120);
    },
    () => files.map((path): unknown => JSON.parse(readFileSync(path, "utf8"))),
  );
  const referenceIs = "parsing the vendor's 2,000 files";
  report({ what: "list a printer's presets", ours: ours.best, reference: reference.best, referenceIs, limit: 2 });
});
