import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";

declare module "vitest" {
  interface ProvidedContext {
    /** Where this run's build of the program lies. */
    appFolder: string;
  }
}

/** Each run of the tests has a build of its own, so that nothing changes beneath it. */
export default function buildApp(project: TestProject): () => void {
  const appFolder = mkdtempSync(join(tmpdir(), "korvath-build-"));
  const { NODE_ENV: _, ...env } = process.env;
  execFileSync(process.execPath, ["scripts/build.mjs", appFolder], { env, stdio: "inherit" });
  project.provide("appFolder", appFolder);
  return () => rmSync(appFolder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
}
