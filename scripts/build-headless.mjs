/** Builds the program without a window into `dist`, or the folder that is given, unless it is up to date. */
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";

import { buildWhenOutdated } from "./build-when-outdated.mjs";

const SOURCES = [
  "desktop/files",
  "renderer/src",
  "scripts",
  "package.json",
  "package-lock.json",
  "vite.headless.config.ts",
];

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
const outDir = join(resolve(process.argv[2] ?? "dist"), "headless");

await buildWhenOutdated(SOURCES, [join(outDir, "korvath-headless.cjs")], async () => {
  // Standard output belongs to the program.
  console.error("Building korvath-headless…");
  await build({ configFile: "vite.headless.config.ts", logLevel: "error", build: { outDir } });
});
