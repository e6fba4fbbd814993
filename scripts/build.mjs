/** Builds the program's page and main process into `dist`, or the folder that is given, unless they are up to date. */
import { readdirSync, statSync, utimesSync } from "node:fs";
import { join, resolve } from "node:path";
import { fileURLToPath } from "node:url";

import { build, createBuilder } from "vite";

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

/** @param {string} path */
const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** @param {string} source */
const filesOf = (source) =>
  statSync(source).isDirectory()
    ? readdirSync(source, { recursive: true, encoding: "utf8" }).map((name) => join(source, name))
    : [source];

const newestSource = Math.max(...SOURCES.flatMap(filesOf).map(changedAt));

if (newestSource >= Math.min(...results.map(changedAt))) {
  const start = new Date();
  const options = /** @type {const} */ ({ logLevel: "error" });
  await build({ ...options, configFile: "vite.config.ts", build: { outDir: join(folder, "renderer") } });
  const desktop = { ...options, configFile: "vite.desktop.config.ts", build: { outDir: join(folder, "desktop") } };
  await (await createBuilder(desktop)).buildApp();
  // What was edited meanwhile may be missing.
  for (const file of results) utimesSync(file, start, start);
}
