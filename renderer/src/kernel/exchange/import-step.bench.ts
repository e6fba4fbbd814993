/*
 * Times the import of STEP files through a kernel session against the bare library's reading and
 * meshing of the same file. Both sides take turns within each run, and the fastest run of each is
 * reported.
 */
import { readFileSync } from "node:fs";
import { test } from "vitest";

import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { readAsFile } from "#kernel/library/memory-files.ts";
import { meshTolerance, TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import { report } from "#test/support/bench/report.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";

const RUNS = 7;

test("reading a part", () => compareReading("io1-tu-203.stp"));

test("reading an assembly", () => compareReading("as1-oc-214.stp"));

async function compareReading(name: string): Promise<void> {
  const [oc, kernel] = await Promise.all([loadKernelLibrary(), openKernelSession()]);
  const path = `${REAL_FILES.importer}/cax-if/${name}`;
  const [file, step] = [readFileSync(path), importOf(path)];
  // This untimed evaluation supplies the body sizes from which the bare library's mesh tolerance
  // is derived.
  const { bodies } = await kernel.evaluate([step]);
  // The coarsest that any of the bodies gets.
  const largest = Math.max(...bodies.map(({ min, max }) => vecDistance(max, min)));
  const { linear, angular } = meshTolerance(largest, TESSELLATION_QUALITY.final);
  const bare = () =>
    withArena(() => {
      const reader = new oc.STEPControl_Reader();
      readAsFile(oc.FS, file, (at) => reader.ReadFile(at));
      reader.TransferRoots(new oc.Message_ProgressRange());
      oc.ReplicadMeshExtractor.extract(reader.OneShape(), linear, angular, false);
    });

  // Infinity lets the first run set both values. The minimum is kept because other load on the
  // machine can only lengthen a run.
  let [ours, reference] = [Infinity, Infinity];
  for (let run = 0; run < RUNS; run++) {
    // Clearing the cache is part of the measured time. Without it, later runs could be answered
    // from the first evaluation.
    const start = performance.now();
    // oxlint-disable-next-line no-await-in-loop -- in turn, so that both meet the same load
    await kernel.clearCache().then(() => kernel.evaluate([step]));
    const between = performance.now();
    bare();
    [ours, reference] = [Math.min(ours, between - start), Math.min(reference, performance.now() - between)];
  }
  report({
    what: `importing ${name}`,
    ours,
    reference,
    referenceIs: "the bare library's reading and meshing",
    limit: 1.5,
  });
}
