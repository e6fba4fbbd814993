/** Builds the program's page and main process into `dist`, or the folder that is given, unless they are up to date. */
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";
import { build, createBuilder } from "vite";

import { buildWhenOutdated } from "./build-when-outdated.mjs";

const SOURCES = [
  "desktop",
  "renderer",
  "scripts",
  "package.json",
  "package-lock.json",
  "vite.config.ts",
  "vite.desktop.config.ts",
];

process.chdir(fileURLToPath(new URL("..", import.meta.url)));
const folder = resolve(process.argv[2] ?? "dist");
const results = [join(folder, "renderer", "index.html"), join(folder, "desktop", "main.js")];

await buildWhenOutdated(SOURCES, results, async () => {
  const options = /** @type {const} */ ({ logLevel: "error" });
  await build({ ...options, configFile: "vite.config.ts", build: { outDir: join(folder, "renderer") } });
  const desktop = { ...options, configFile: "vite.desktop.config.ts", build: { outDir: join(folder, "desktop") } };
  await (await createBuilder(desktop)).buildApp();
});
