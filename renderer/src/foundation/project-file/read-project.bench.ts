/*
 * Measures how long `parseProjectFile` takes on a large project against `JSON.parse` on the same
 * text, and fails when its median reaches twice that of the bare parse. The project holds copies
 * of one sketch, written to text by `serializeProject`, so both timings read identical input. The
 * document model is registered before anything is built or read.
 */
import { expect, it } from "vitest";

import { compare } from "#test/measure.ts";
import { registerDocumentModel } from "../document-model.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { addCircle, addRectangle } from "../sketch/shapes.ts";
import type { Sketch } from "../sketch/sketch.ts";
import { EMPTY_SKETCH } from "../sketch/sketch.ts";

import { parseProjectFile } from "./read-project.ts";
import { serializeProject } from "./write-project.ts";

/** A perforated plate, with coordinates as a solver leaves them. */
function plate(): Sketch {
  // Thirds have no finite decimal form, so 200 / 3 is written as 66.66666666666667; round
  // coordinates would make the text shorter and cheaper to parse.
  let sketch = addRectangle(EMPTY_SKETCH, [0, 0], [200 / 3, 100 / 3], { position: true, size: true }).sketch;
  for (let hole = 1; hole <= 40; hole += 1) {
    sketch = addCircle(sketch, [hole / 0.7, hole / 1.3], hole / 30, { position: true, size: true }).sketch;
    sketch = addRectangle(sketch, [hole / 0.9, hole / 1.7], [hole / 0.3, hole / 1.1], { size: true }).sketch;
  }
  return sketch;
}

it("reads a project of sketches in at most twice the time of parsing its JSON", () => {
  registerDocumentModel();
  const sketch = plate();
  // 26 MB: what is parsed from much less just fits V8's young generation, and looks cheaper than it is to keep.
  const features = Array.from({ length: 230 }, (_, index): FeatureRecord => {
    const plane = { kind: "plane", plane: "XY", offset: index / 7 };
    return { id: `feature-sketch-${index}`, name: "Plate", kind: "sketch", suppressed: false, plane, ...sketch };
  });
  const text = serializeProject({ appVersion: "1", projectName: "Plates", features, createdAt: "2026-01-01" });
  // Keeps the comparison meaningful: should the records shrink, this fails instead of letting a
  // small text be timed.
  expect(text.length).toBeGreaterThan(20e6);

  const [json, project] = compare(
    () => JSON.parse(text),
    () => parseProjectFile(text),
  );
  console.info(`${(text.length / 1e6).toFixed(1)} MB: JSON alone`, json, "the whole project", project);
  expect(project.median).toBeLessThan(2 * json.median);
});
