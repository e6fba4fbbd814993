import { readdirSync, statSync, utimesSync } from "node:fs";
import { join } from "node:path";

/** @param {string} path */
const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** @param {string} source */
const filesOf = (source) =>
  statSync(source).isDirectory()
    ? readdirSync(source, { recursive: true, encoding: "utf8" }).map((name) => join(source, name))
    : [source];

/**
 * Runs the build unless its results are newer than every file and folder that they are made of.
 *
 * @param {readonly string[]} sources
 * @param {readonly string[]} results
 * @param {() => Promise<unknown>} build
 */
export async function buildWhenOutdated(sources, results, build) {
  const newestSource = Math.max(...sources.flatMap(filesOf).map(changedAt));
  if (newestSource < Math.min(...results.map(changedAt))) return;
  const start = new Date();
  await build();
  // What was edited meanwhile may be missing.
  for (const file of results) utimesSync(file, start, start);
}
