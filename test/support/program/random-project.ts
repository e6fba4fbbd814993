/** Projects that random requests begin with, and what they are made of. */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { greyPng } from "../files/grey-png.ts";
import { square } from "../values/reliefs.ts";

import type { RandomRequests } from "./random-requests.ts";

type Ask = (method: string, params?: object) => Promise<unknown>;
type Request = readonly [method: string, params: object];

/** Their requests, in this order, make parts of an empty project and do something with them. */
const SKILLS = [
  ["api-quickstart"],
  ["parametric-part"],
  ["fdm-snap-fit-enclosures"],
  ["assembly-joints", "motion-check"],
  ["assembly-joints", "assembly-instructions"],
  ["maker-parts"],
];
/**
 * Left out of what the skills teach, to keep the beginning of a project short.
 */
const SLOW = /^(?:export\.video|explode\.stepImages|motion\.findLimits)$/u;
const EXAMPLES = ["gearbox-cover", "mechanism", "printed-hardware"];
const BOX = { kind: "primitive", params: { shape: "box", width: 60, depth: 40, height: 10 } };
const RECTANGLE = { kind: "rectangle", x: 5, y: 5, width: 20, height: 12 };
const SKETCH = { kind: "sketch", params: { plane: { kind: "plane", plane: "XY" }, profiles: [RECTANGLE] } };

const PATH = [
  [5, 5],
  [9, 15],
  [15, 15],
];
/**
 * Written down ahead of any answer, so these requests count on their relief being the first of a
 * new project.
 */
const reliefId = "relief-1";
const RELIEF: readonly Request[] = [
  ["relief.create", { outline: square(0, 20), px: 0.5, source: { type: "flat", height: 2 } }],
  ["relief.shape", { reliefId, region: square(2, 8), height: 1 }],
  ["relief.gouge", { reliefId, path: PATH, width: 1, depth: 0.5 }],
  ["relief.denoise", { reliefId }],
  ["relief.limit", { reliefId, minThickness: 1 }],
  ["relief.trim", { reliefId, outline: square(0, 18) }],
];
/**
 * The paths are those that `writeFiles` fills, and `feature-import-1` is the first import of a new
 * project. The last request also names the relief of `RELIEF`, which is there only when both lists
 * are chosen.
 */
const IMPORTS: readonly Request[] = [
  ["import.step", { path: "part.step" }],
  ["interop.recognize", { bodyId: "body:feature-import-1" }],
  ["import.mesh", { path: "part.stl" }],
  ["import.dxf", { path: "part.dxf" }],
  ["image.insert", { path: "picture.png", width: 40 }],
  ["decal.insert", { path: "picture.png", face: { bodyId: "body:feature-import-1", select: "+Z" } }],
  ["mesh.boolean", { add: ["mesh:relief-1", "body:feature-import-1"] }],
];

/** Writes files to import. */
export async function writeFiles(ask: Ask, folder: string): Promise<void> {
  // Exports name relative paths while the picture goes straight into `folder`, so the program has
  // to work in that folder for all of them to lie together.
  await ask("project.new");
  await ask("feature.create", BOX);
  const face = { bodyId: "body:feature-primitive-1", select: "+Z" };
  // Only DXF is given a face; for the other formats the spread of `false` adds nothing.
  for (const format of ["stl", "3mf", "step", "iges", "dxf"]) {
    // oxlint-disable-next-line no-await-in-loop
    await ask(`export.${format}`, { path: `part.${format}`, ...(format === "dxf" && { face }) });
  }
  // Greys rise from 0 to 39 × 6 = 234, within a byte.
  writeFileSync(
    join(folder, "picture.png"),
    greyPng(40, 30, (x) => x * 6),
  );
}

/** The requests that a skill teaches. */
async function requestsOf(ask: Ask, skill: string): Promise<readonly Request[]> {
  const { text } = Object(await ask("skills.read", { id: skill, maxChars: 16_384 }));
  // Each fenced JSON block is one request. The lazy match stops at the nearest closing fence, and
  // the `s` flag lets it span lines. A skill without such blocks gives an empty list.
  const requests = [...String(text).matchAll(/```json\n(.*?)```/gs)].map(([, json = ""]): Request => {
    const { method, params } = JSON.parse(json);
    return [method, params];
  });
  return requests.filter(([method]) => !SLOW.test(method));
}

/** The quickest to rebuild. */
export async function beginWithBox(ask: Ask): Promise<readonly Request[]> {
  await ask("project.new");
  await ask("feature.create", BOX);
  await ask("feature.create", SKETCH);
  // Empty, as these steps are the same each time and no requests are handed on.
  return [];
}

/** Answers requests that fit what is in the project. */
export async function beginProject(ask: Ask, random: RandomRequests): Promise<readonly Request[]> {
  // One draw decides the kind of project: below 0.1 an example, to 0.3 the box, to 0.45 a relief,
  // from 0.4 to 0.55 imports, above that a skill. So 0.42 gives a relief followed by imports, in
  // that order because the last import request joins the two.
  const choice = random.random();
  const example = random.pick(EXAMPLES);
  if (choice < 0.1) {
    // Read relative to the working directory of the tests, not to the folder of the program.
    await ask("project.open", { text: readFileSync(`examples/${example}.orvk`, "utf8") });
    return [];
  }
  await ask("project.new");
  if (choice < 0.3) return beginWithBox(ask);
  const requests: Request[] = [];
  if (choice < 0.45) requests.push(...RELIEF);
  if (choice > 0.4 && choice < 0.55) requests.push(...IMPORTS);
  // oxlint-disable-next-line no-await-in-loop
  if (choice > 0.55) for (const skill of random.pick(SKILLS) ?? []) requests.push(...(await requestsOf(ask, skill)));
  // oxlint-disable-next-line no-await-in-loop -- each builds on the one before
  for (const [method, params] of requests) await ask(method, params);
  // These have been carried out already; they go back to the caller as samples whose ids and
  // values suit this project.
  return requests;
}
