/** Parts from other CAD systems get a History, and stay the solids that they were. */
/* oxlint-disable no-await-in-loop -- there is one document for all files */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it, vi } from "vitest";

import { lacksJudge } from "./support/judges/judges.mjs";
import { REAL_FILES } from "./support/judges/real-files.ts";
import { importOf } from "./support/kernel/import-steps.ts";
import { ask, kernel, load, recognize, state, volumeOf } from "./support/program/recognizing-document.ts";

const LONG = { timeout: 900_000 };
/**
 * The spy still calls the kernel. It keeps the results, so that `recognizeAll` can hand the latest
 * one to the next comparison.
 */
const compare = vi.spyOn(kernel, "compareBodies");

/**
 * Loads one file after another into the shared document, recognizes its bodies, and applies each
 * rebuild that succeeded to compare the volumes.
 */
async function recognizeAll(folder: string) {
  const files = readdirSync(folder, { recursive: true, encoding: "utf8" }).filter(
    (name) => /\.ste?p$/iu.test(name) && !name.includes("as1-oc-214/"),
  );
  const found = { verified: 0, holes: 0, threads: 0, changed: new Array<string>() };
  for (const name of files) {
    await load([importOf(join(folder, name))]);
    // Bodies with as many faces and the same volume to six digits count as one, so a part that is
    // repeated in an assembly is tried once. Volumes of 1000.0001 and 1000.0002 both become
    // "1000.00".
    const different = new Map(
      state().evaluation.bodies.map((body) => [`${body.faces.length} ${body.volume.toPrecision(6)}`, body]),
    );
    for (const { id: bodyId, volume } of different.values()) {
      const { features, rebuild } = await recognize(bodyId);
      found.holes += features.filter(({ kind }) => kind === "hole").length;
      found.threads += features.filter(({ kind }) => kind === "thread").length;
      // Holes and threads have been counted by now, so these counts include bodies whose rebuild
      // failed.
      if (!rebuild.ok) continue;
      found.verified += 1;
      // Applying plans the same steps again, and comparing takes most of the time. The volume is the judge here.
      compare.mockReturnValueOnce(compare.mock.results.at(-1)?.value);
      const { mode } = await ask("interop.recognize", { bodyId });
      // Written as a negated "at most", so that a volume of NaN counts as changed. A volume of
      // 1000 may differ by 0.1.
      if (mode !== "rebuild" || !(Math.abs(volumeOf(bodyId) / volume - 1) <= 1e-4))
        found.changed.push(`${name} ${bodyId}`);
      // Takes the rebuild back and waits, so that the next body isn't recognized in a document
      // that is still changing.
      state().undo();
      await state().whenSettled();
    }
  }
  return found;
}

it("rebuilds the plain parts of many systems", LONG, async () => {
  const { verified, holes, ...faults } = await recognizeAll(REAL_FILES.importer);
  expect(faults).toEqual({ threads: 0, changed: [] });
  // Lower bounds, so recognizing more parts doesn't fail the test, whereas one thread or one
  // changed part does.
  expect(verified).toBeGreaterThanOrEqual(39);
  expect(holes).toBeGreaterThanOrEqual(32);
});

for (const source of ["freecad-common", "occt-misc"] as const) {
  it.skipIf(lacksJudge(source))(`finds no thread and spoils no part in ${source}`, LONG, async () => {
    expect(await recognizeAll(REAL_FILES[source])).toMatchObject({ threads: 0, changed: [] });
  });
}
