/** What other programs make of the files: a red block with a green top, and a pin of glass beside it. */
import { validateBytes } from "gltf-validator";
import { Box3, Mesh, MeshStandardMaterial, type Object3D } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { USDLoader } from "three/addons/loaders/USDLoader.js";
import { expect, it, vi } from "vitest";

import { readZipDirectory, readZipEntry } from "#foundation/basics/bytes/zip/read-zip.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { blockStep, primitiveStep, showModel } from "#test/support/kernel/shown-model.ts";
import { near } from "#test/support/values/near.ts";

import { exportMeshFile } from "./export-mesh-file.ts";
import type { MeshExportRequest } from "./export-request.ts";

// three's loaders are written for browsers, where the global object is also called `self`, so that
// name is set before a test runs one of them.
vi.stubGlobal("self", globalThis);

/**
 * The block measures 25.4 × 50.8 × 10 mm, one by two inches across, and stands on z = 5. The pin
 * reaches from -25 to -15 in x and from 0 to 30 in z. Together they span [-25, 20, 0] to [35.4,
 * 70.8, 30], from which the expected places below follow.
 */
const model = await showModel(
  blockStep("block", [10, 20, 5], [35.4, 70.8, 15]),
  primitiveStep("pin", "cylinder", { center: [-20, 30, 0], radius: 5, height: 30 }),
);
const [block, pin] = [model.body("block"), model.body("pin")];
const top = block.faces.find(({ normal }) => normal?.[2] === 1)?.key ?? "";
const NAME = 'Gehäuse & "Deckel"';
/**
 * Two triangles for each of the block's six sides; the pin's number depends on how finely it was
 * meshed, so it is taken from its mesh.
 */
const TRIANGLES = 12 + pin.mesh.indices.length / 3;

/**
 * The names and the title hold what formats have to escape or replace: markup characters, an
 * umlaut, a control character and line breaks. The pin has both a colour of its own and a glass
 * material, so the tests can tell which of the two a format writes.
 */
const request: MeshExportRequest = {
  format: "stl",
  title: "Maß <1>",
  bodies: [
    { ...block, name: NAME, color: "#ff0000", faceStyles: { [top]: { color: "#008000" } } },
    { ...pin, name: "2 mm\u0001\npin", color: "#0000FF" },
  ],
  features: [
    stepOf("setAppearance", "look", { bodyId: pin.id, material: "glass-clear" }),
    stepOf("importStep", "pin", {
      provenance: { origin: "user", title: "Pin\nv2", author: "Jörg", spdx: "CC-BY-4.0" },
    }),
  ],
  referenceMeshes: [],
};
const bytesOf = (changes: Partial<MeshExportRequest>) => exportMeshFile({ ...request, ...changes });
const fileOf = (changes: Pick<MeshExportRequest, "format" | "unit">) =>
  judgedFile(`model.${changes.format}`, bytesOf(changes));
/**
 * The label is put into the pattern as it is, so it may hold classes like `[xyz]`, but no
 * capturing group, since the first group has to be the numbers. "Minimum point (-25.0 20.0 0.0)"
 * gives -25, 20 and 0; the numbers of all matching lines end up in one list, in the order of the
 * text.
 */
const numbersAfter = (label: string, text: string): number[] =>
  [...text.matchAll(new RegExp(`^${label}[ =:(]+([-\\d. e]+)`, "gmu"))].flatMap(([, numbers = ""]) =>
    numbers.trim().split(" ").map(Number),
  );

it.skipIf(lacksJudge("prusa-slicer")).each(["mm", "in", "m"] as const)(
  "slices as two closed objects from a 3MF in %s",
  (unit) => {
    const info = runJudge("prusa-slicer", "--info", fileOf({ format: "3mf", unit }));
    expect(info.match(/manifold = \w+/gu)).toEqual(["manifold = yes", "manifold = yes"]);
    // The sizes are the same millimetres for each unit, so this fails if the declared unit and the
    // written numbers disagree.
    expect(numbersAfter("size_[xyz]", info)).toEqual(near([25.4, 50.8, 10, 10, 10, 30], 1));
    expect(numbersAfter("volume", info).map((volume, at) => volume / ([block, pin][at]?.volume ?? 0))).toEqual(
      near([1, 1], 1),
    );
  },
);

it.skipIf(lacksJudge("prusa-slicer"))("is closed in an OBJ", () => {
  expect(runJudge("prusa-slicer", "--info", fileOf({ format: "obj", unit: "mm" }))).toMatch(/manifold = yes/u);
});

// The factor turns the numbers that assimp reports, which stay in the unit of the file, back into
// millimetres: 35.4 mm is written as about 1.394 in, and times 25.4 is 35.4 again.
it.skipIf(lacksJudge("assimp-utils")).each([
  ["3mf", "mm", 1],
  ["3mf", "in", 25.4],
  ["obj", "mm", 1],
  ["obj", "in", 25.4],
] as const)("has its names, triangles and places in %s in %s", (format, unit, factor) => {
  const info = runJudge("assimp", "info", fileOf({ format, unit }));
  expect(numbersAfter("Faces", info)).toEqual([TRIANGLES]);
  expect(numbersAfter("M(?:in|ax)imum point", info).map((value) => value * factor)).toEqual(
    near([-25, 20, 0, 35.4, 70.8, 30], 1),
  );
  expect(info).toContain(format === "obj" ? "Gehäuse" : NAME);
  expect(numbersAfter("Materials", info)).toEqual([format === "3mf" ? 2 : 1]);
});

it("keeps colours and credits in a 3MF, and credits and the unit in an OBJ", async () => {
  const zip = bytesOf({ format: "3mf" });
  // The model is taken to be the last entry of the archive; another part written after it would be
  // read in its place.
  const entry = [...readZipDirectory(zip).values()].at(-1);
  const text = entry ? new TextDecoder().decode(await readZipEntry(zip, entry)) : "";
  expect(text.match(/(?<=color=")#\w+/gu)).toEqual(["#FF0000FF", "#0000FFFF", "#008000FF"]);
  // Corner numbers count within their own object, while this list runs through the whole file.
  // They agree for the painted triangles because the block is written first.
  const heights = [...text.matchAll(/ z="(.*?)"/gu)].map(([, z]) => z);
  const painted = [...text.matchAll(/v1="(\d+)" v2="(\d+)" v3="(\d+)" pid="2" p1="0"/gu)];
  // Two triangles of three corners each, all on the top. 10 is the block's height above its own
  // base, not the 15 at which its top lies in the model.
  expect(painted.flatMap((corners) => corners.slice(1).map((corner) => heights[Number(corner)])).join()).toBe(
    "10,10,10,10,10,10",
  );
  expect(text).toContain("Contains remixed models: &quot;Pin\nv2&quot; by Jörg (CC-BY-4.0)</metadata>");
  expect(text.match(/(?<=orvk:)\w+/gu)).toEqual(["bodyId", "bodyId", "sourceTitle", "sourceAuthor", "sourceLicense"]);

  // A line break would end a comment in an OBJ, so the one in the title has become a space here,
  // whereas the 3MF keeps it.
  expect(new TextDecoder().decode(bytesOf({ format: "obj", unit: "in" })).split("\n", 5)).toEqual([
    "# VovaroVAD Korvath",
    "# Units: inches",
    "# Contains remixed models:",
    "# “Pin v2” by Jörg (CC-BY-4.0)",
    `o ${NAME}`,
  ]);
});

/** The colour of each group of triangles, with their number. */
function looksIn(scene: Object3D): string[] {
  const looks: string[] = [];
  scene.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    const { groups, index, attributes } = node.geometry;
    for (const [at, material] of [node.material].flat().entries()) {
      // A mesh with one material may have no groups, and then all its corners count: those of the
      // index, or the positions themselves where there is no index.
      const corners = groups[at]?.count ?? (index ?? attributes.position).count;
      if (material instanceof MeshStandardMaterial) looks.push(`${material.color.getHexString()} × ${corners / 3}`);
    }
  });
  return looks.toSorted();
}
/**
 * Sorted as `looksIn` sorts them. The top has 2 of the block's 12 triangles and the other sides
 * 10; the pin shows the tint of its glass, not its own blue.
 */
const LOOKS = ["008000 × 2", `f4f8f9 × ${TRIANGLES - 12}`, "ff0000 × 10"];

/**
 * A point (x, y, z) in millimetres comes out as (x, z, -y) / 1000: the model's y from 20 to 70.8
 * becomes z from -0.0708 to -0.02, and its height of 30 becomes y = 0.03.
 */
function expectMetresWithYUp(scene: Object3D): void {
  const { min, max } = new Box3().setFromObject(scene);
  expect([...min, ...max]).toEqual(near([-0.025, 0, -0.0708, 0.0354, 0.03, -0.02], 4));
}

it("passes the glTF validator, and shows with its colours", async () => {
  const bytes = bytesOf({ format: "glb", unit: "in" });
  expect((await validateBytes(bytes)).issues.messages).toEqual([]);
  // The loader gets the whole buffer behind the bytes, so the export has to begin at the first
  // byte of its buffer.
  const { scene, parser } = await new GLTFLoader().parseAsync(bytes.buffer, "");
  expect(looksIn(scene)).toEqual(LOOKS);
  expectMetresWithYUp(scene);
  expect(parser.json).toMatchObject({
    scenes: [{ name: "Maß <1>" }],
    nodes: [{ name: NAME }, {}],
    extensionsUsed: expect.arrayContaining(["KHR_materials_transmission"]),
  });
});

it("makes a valid GLB of meshes without normals or without triangles", async () => {
  const bodies = [
    { ...block, mesh: { ...block.mesh, normals: new Float32Array(block.mesh.normals.length) } },
    { ...pin, mesh: { ...pin.mesh, indices: new Uint32Array() } },
  ];
  const { messages } = (await validateBytes(bytesOf({ format: "glb", bodies }))).issues;
  // Severity 0 is an error; warnings and hints are let through for such meshes.
  expect(messages.filter(({ severity }) => severity === 0)).toEqual([]);
});

it.each(["mm", "in"] as const)("shows with its colours from a USDZ in %s", (unit) => {
  const bytes = bytesOf({ format: "usdz", unit });
  const scene = new USDLoader().parse(bytes.buffer);
  expect(looksIn(scene)).toEqual(LOOKS);
  expectMetresWithYUp(scene);
  // USDZ wants the data of its files to start at multiples of 64 bytes, so the first file's text
  // begins here, behind its padded ZIP header.
  const text = new TextDecoder().decode(bytes.subarray(64));
  expect(text).toMatch(/^#usda 1.0\n/u);
  // Each character that can't stand in a USD name becomes an underscore, and a leading digit gets
  // one before it. Only the block has subsets, as it has two looks.
  expect(text.match(/(?<=def \w+ ")\w+(?=" \(\s+prepend apiSchemas = \["MaterialBindingAPI"\])/gu)).toEqual([
    "Geh_use____Deckel_",
    "material_0",
    "material_1",
    "_2_mm__pin",
  ]);
});
