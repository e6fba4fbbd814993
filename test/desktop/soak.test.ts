/** Kills programs that are saving: 200 by `npm run soak`, and a few whenever the tests run. */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, watch, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as delay } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { build } from "vite";
import { afterAll, beforeAll, expect, it } from "vitest";

import { versionOf, versionText } from "./saved-versions.ts";

const KILLS = process.env["npm_lifecycle_event"] === "soak" ? 200 : 5;
/** So many must be killed before they renamed the new file, for the test to try what it is about. */
const TELLING_KILLS = KILLS / 2;
/** On a busy machine, fewer of them are. */
const MOST_KILLS = 20 * KILLS;
/** About as long as a program takes for a few saves. */
const LONGEST_LIFE_MS = 300;

let folder = "";
const program = (): string => join(folder, "program", "saving-program.js");
const projects = (): string => join(folder, "projects");
const project = (): string => join(projects(), "part.orvk");

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "korvath-soak-"));
  mkdirSync(projects());
  await build({
    configFile: false,
    logLevel: "error",
    build: {
      ssr: fileURLToPath(new URL("saving-program.ts", import.meta.url)),
      outDir: join(folder, "program"),
      target: "node20",
    },
  });
});
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 }));

/** Answers how many versions the program has saved. */
async function killWhileSaving(firstVersion: number): Promise<number> {
  const watcher = watch(projects());
  const saving = spawn(process.execPath, [program(), project(), String(firstVersion)], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  const output = text(saving.stdout);
  await once(watcher, "change");
  watcher.close();
  await delay(Math.random() * LONGEST_LIFE_MS);
  saving.kill("SIGKILL");
  return (await output).length;
}

it("always leaves a whole version, no matter when the program is killed", async () => {
  let saved = 0;
  let killsBeforeRenaming = 0;
  writeFileSync(project(), versionText(saved));
  let kills = 0;
  for (; kills < KILLS || (killsBeforeRenaming < TELLING_KILLS && kills < MOST_KILLS); kills += 1) {
    const newest = saved + (await killWhileSaving(saved + 1));
    const files = readdirSync(projects()).toSorted();
    const versions = files.filter((name) => /^part\.orvk(?:\.bak[123])?$/.test(name)).map(readVersion);
    [saved = -1] = versions;
    expect([newest, newest + 1]).toContain(saved);
    expect(versions).toEqual([...new Set(versions)].toSorted((a, b) => b - a));

    const unfinished = files.filter((name) => name.includes(".tmp-"));
    killsBeforeRenaming += unfinished.length;
    for (const name of unfinished) rmSync(join(projects(), name));
  }
  console.log(`${killsBeforeRenaming} of ${kills} programs were killed before they renamed the new file`);
  expect(killsBeforeRenaming).toBeGreaterThanOrEqual(TELLING_KILLS);
}, 600_000);

const readVersion = (name: string): number => versionOf(readFileSync(join(projects(), name)));
