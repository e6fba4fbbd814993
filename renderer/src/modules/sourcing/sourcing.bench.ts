/*
 * Measures how much memory the headless program takes while it refuses a part download that does
 * not end. The program talks to a catalogue server started for the test and first makes a box and
 * runs a search. Its resident memory at that point is then subtracted from its peak after the
 * refusal.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";

import { lacksJudge } from "#test/support/judges/judges.mjs";
import { serveCatalogue } from "#test/support/program/catalogue-server.ts";
import { buildHeadless, HeadlessClient } from "#test/support/program/headless-program.ts";

const LIMIT_MB = 150;

// Skipped where /proc/self/status is missing, since the memory figures are read from /proc.
it.skipIf(lacksJudge("openssl") || !existsSync("/proc/self/status"))(
  "refuses an endless download in little memory",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "korvath-catalogue-"));
    const build = buildHeadless();
    const server = await serveCatalogue(folder, {});
    const client = new HeadlessClient(build.program, [], folder, server.variables);
    // Runs after a failed expectation too. The client ends first, since it was given the server's
    // variables and the folder.
    onTestFinished(async () => {
      await client.end();
      server.close();
      build.remove();
      rmSync(folder, { recursive: true });
    });
    const megabytes = (field: "VmRSS" | "VmHWM"): number => {
      const status = readFileSync(`/proc/${client.processId}/status`, "utf8");
      // The kernel counts these fields in units of 1024 bytes, so 146484 becomes about 150 MB. A
      // field that is not found gives NaN, which fails the comparison with the limit.
      return (Number(new RegExp(`${field}:\\s*(\\d+)`, "u").exec(status)?.[1]) * 1024) / 1e6;
    };

    // The kernel and the HTTP client are loaded by now.
    await client.ask("feature.create", { kind: "primitive", params: { shape: "box", width: 1, depth: 1, height: 1 } });
    await client.ask("parts.search", { q: "Part" });
    const before = megabytes("VmRSS");
    expect(await client.ask("parts.insert", { id: "endless" })).toMatchObject({ details: { reason: "tooLarge" } });
    // VmHWM is the highest resident size so far, so a short peak counts even if the memory has
    // been given back by now.
    const taken = megabytes("VmHWM") - before;
    console.log(`refusing an endless download: ${Math.round(taken)} MB at its peak, limit ${LIMIT_MB} MB`);
    expect(taken).toBeLessThan(LIMIT_MB);
  },
);
