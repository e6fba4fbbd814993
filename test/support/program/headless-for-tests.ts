import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll } from "vitest";

import { buildHeadless, HeadlessClient, type HeadlessBuild } from "./headless-program.ts";

const BUILDING_LIMIT_MS = 180_000;

/** Builds and starts the program before the tests of a file, in an empty folder, and removes both after them. */
export function headlessForTests() {
  const folder = mkdtempSync(join(tmpdir(), "korvath-headless-tests-"));
  let build: HeadlessBuild;
  let program: HeadlessClient;
  beforeAll(() => {
    build = buildHeadless();
    program = new HeadlessClient(build.program, [], folder);
  }, BUILDING_LIMIT_MS);
  afterAll(async () => {
    await program.end();
    build.remove();
    rmSync(folder, { recursive: true });
  });
  const client = { ask: (method: string, params?: unknown) => program.ask(method, params) };
  return {
    folder,
    client,
    /** With fields that can be read without a test of what they are. */
    ask: async (method: string, params: object = {}) => Object(await client.ask(method, params)),
  };
}
