/*
 * Measures how much longer reading a large project takes than parsing its JSON alone. It bundles
 * the reader into a temporary folder, writes a generated project and a timing script beside it,
 * runs that script in a separate Node process and reports both medians against a limit of 2.
 */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { expect, it, onTestFinished } from "vitest";

import { report } from "#test/support/bench/report.ts";

import { registerDocumentModel } from "../document-model.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { addCircle, addRectangle } from "../sketch/shapes.ts";
import type { Sketch } from "../sketch/sketch.ts";
import { EMPTY_SKETCH } from "../sketch/sketch.ts";

import { serializeProject } from "./write-project.ts";

/** A perforated plate, with coordinates as a solver leaves them. */
function plate(): Sketch {
  let sketch = addRectangle(EMPTY_SKETCH, [0, 0], [200 / 3, 100 / 3], { position: true, size: true }).sketch;
  for (let hole = 1; hole <= 40; hole += 1) {
    // Such divisions seldom come out even: the first hole lies at 1 / 0.7 = 1.428571… and 1 / 1.3
    // = 0.769230…, so the file is full of long numbers.
    sketch = addCircle(sketch, [hole / 0.7, hole / 1.3], hole / 30, { position: true, size: true }).sketch;
    sketch = addRectangle(sketch, [hole / 0.9, hole / 1.7], [hole / 0.3, hole / 1.1], { size: true }).sketch;
  }
  return sketch;
}

/**
 * Bundled and in a process of its own, as it is shipped: in tests every call from file to file takes a detour, and the
 * memory of other tests has to be tidied too. Prints the median times of parsing and reading, in milliseconds.
 */
const TIMING = `
import { readFileSync } from "node:fs";
import { registerDocumentModel } from "./document-model.js";
import { parseProjectFile } from "./read-project.js";
registerDocumentModel();
const text = readFileSync("project.orvk", "utf8");
const times = [JSON.parse, parseProjectFile].map((read) => ({ read, all: [] }));
for (let run = 0; run < 25; run += 1) {
  for (const { read, all } of times) {
    const start = performance.now();
    read(text);
    all.push(performance.now() - start);
  }
}
console.log(JSON.stringify(times.map(({ all }) => all.toSorted((a, b) => a - b)[12])));
`;

it("reads a project of sketches in at most twice the time of parsing its JSON", async () => {
  const folder = mkdtempSync(join(tmpdir(), "korvath-bench-"));
  // Registered before the build, so that the folder goes even if a later step fails.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const sources = "renderer/src/foundation/model";
  const input = [`${sources}/document-model.ts`, `${sources}/project-file/read-project.ts`];
  // The script imports both files by these plain names. Building them together keeps the modules
  // they share in one copy, so what registerDocumentModel registers reaches the parser.
  const rolldownOptions = { input, output: { entryFileNames: "[name].js" } };
  await build({ configFile: false, logLevel: "error", build: { ssr: true, outDir: folder, rolldownOptions } });

  // Needed for writing the project in this process; the script registers the model again in its
  // own.
  registerDocumentModel();
  const sketch = plate();
  const features = Array.from({ length: 178 }, (_, index): FeatureRecord => {
    const plane = { kind: "plane", plane: "XY", offset: index / 7 };
    return { id: `feature-sketch-${index}`, name: "Plate", kind: "sketch", suppressed: false, plane, ...sketch };
  });
  const text = serializeProject({ appVersion: "1", projectName: "Plates", features, createdAt: "2026-01-01" });
  // Keeps the comparison from shrinking unnoticed: each of the 178 sketches has to take up more
  // than 112,000 characters.
  expect(text.length).toBeGreaterThan(20e6);
  writeFileSync(join(folder, "project.orvk"), text);
  writeFileSync(join(folder, "timing.mjs"), TIMING);

  // The script's output has to be nothing but its JSON line. Each median is the thirteenth of 25
  // sorted times, at index 12.
  const [json = 0, project = 0]: number[] = JSON.parse(
    execFileSync(process.execPath, ["timing.mjs"], { cwd: folder, encoding: "utf8" }),
  );
  report({ what: "reading a project of 20 MB", ours: project, reference: json, referenceIs: "JSON.parse", limit: 2 });
});
