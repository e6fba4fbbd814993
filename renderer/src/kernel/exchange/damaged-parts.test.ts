/** Apart from other imports: where a record is missing, the library's reader may go by what they left in its memory. */
import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";

const CUBE = `${REAL_FILES.importer}/rounded-cube/rounded-cube.step`;

const kernel = await openKernelSession();

it.each([
  ["a curve of an edge", "#65 = DEFINITIONAL_REPRESENTATION", "#45 = DEFINITIONAL_REPRESENTATION"],
  ["the border of a flat face", "#19 = EDGE_LOOP", "#9999 = EDGE_LOOP"],
])("shows what is left of a part that has lost %s", async (_what, record, damaged) => {
  const text = readFileSync(CUBE, "latin1").replace(record, damaged);
  const { errors, bodies } = await kernel.evaluate([importOf(CUBE, Buffer.from(text, "latin1"))]);
  expect([errors, bodies.length]).toEqual([{}, 1]);
});
