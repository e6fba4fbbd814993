/*
 * Checks the parts list from the grouping of bodies to the written text. Most tests build a scene
 * from plain boxes and hand-made steps, so no kernel is needed and each count or mass can be
 * worked out by hand. The last one goes through the document store's state instead, to see that
 * the rollback bar is heeded.
 */
import { expect, it } from "vitest";

import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { MATERIALS } from "#foundation/model/materials/catalogue.ts";
import { documentStore } from "#store/document/document-store.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { buildBom, type BomBody } from "./bom-rows.ts";
import { bomCsv, bomMarkdown } from "./bom-text.ts";
import { currentBom } from "./current-bom.ts";

// Comes before the tests because the list looks up feature kinds, which have to be registered by
// then.
registerDocumentModel();

/**
 * A volume of 10 × 10 × 10 = 1000 makes the mass in grams equal to the density.
 */
const cube = (id: string, fields: Partial<BomBody> = {}) => ({ ...boxBody(id, [0, 0, 0], [10, 10, 10]), ...fields });

/** The bodies "a" and "motor" belong to the component "a". */
function bomOf(bodies: readonly ReturnType<typeof cube>[], features: readonly FeatureRecord[] = []) {
  const parent = { "body:a": "a", "body:motor": "a" };
  return buildBom(buildAssemblyScene(assemblyOf([]), features, { bodies, sketches: [] }, { parent }), bodies, features);
}

it("gives a catalogue part in a component a row of its own, and weighs by the material", () => {
  // Any density above 7 is far from the 1.24 that is taken without a material, so a mix-up would
  // show.
  const material = MATERIALS.find(({ density }) => density !== undefined && density > 7);
  const provenance = {
    origin: "file",
    catalog: "parts",
    partId: "17",
    title: "Stepper",
    sourceUrl: "https://a.example/17",
    license: "CC0",
  } as const;
  const rows = bomOf(
    [
      cube("motor", { provenance }),
      cube("a"),
      cube("scan", { name: "A|B\r\nC", provenance: { origin: "user", author: "Ada" } }),
    ],
    [stepOf("setAppearance", "look", { bodyId: "a", material: material?.id })],
  );
  expect(rows).toMatchObject([
    { name: "a", material: material?.name, mass: material?.density, source: "modelled", bodyIds: ["a"] },
    { designation: "parts 17", description: "Stepper", source: "catalog", componentId: "a", line: "motor × 1" },
    { source: "import", provenance: { author: "Ada" }, componentId: null, mass: 1.24 },
  ]);
  expect(bomCsv(rows).split("\n")[2]).toBe("2,1,motor,parts 17,Stepper,,1.24,https://a.example/17,CC0");
  expect(bomMarkdown(rows).split("\n").slice(-2)).toEqual([
    String.raw`| 3 | 1 | A\|B C |  |  | 1.24 | import |  |`,
    "",
  ]);
});

/**
 * Only the number of placements matters here, so the entries stay undefined.
 */
const copying = (id: string, bodyId: string, copies: number) =>
  stepOf("componentInstance", id, {
    source: { kind: "bodies", bodyIds: [bodyId] },
    placements: Array.from({ length: copies }),
  });

it("counts copies of copies for the original, and no copy that was not made", () => {
  const copy = (featureId: string, index: number, sourceBodyId: string) =>
    cube(`body:${featureId}:${index}`, {
      createdBy: featureId,
      instance: { featureId, index, sourceBodyId, placement: [] },
    });
  const bodies = [cube("peg"), copy("row", 0, "peg"), copy("row", 1, "peg"), copy("again", 0, "body:row:1")];
  const steps = [copying("row", "peg", 2), copying("again", "body:row:1", 1), copying("failed", "peg", 5)];
  // The peg itself, two copies in the row and one copy of a copy make 4. The failed step has five
  // placements but no body, so it adds nothing.
  expect(bomOf(bodies, steps).map(({ line }) => line)).toEqual(["peg × 4"]);
});

it("lists copies of screws as screws too, but no scaled ones", () => {
  const screw = partStep("fastener", { id: "screw", part: "screw", size: "M3", length: 12 });
  const copy = { bodyId: "body:screw", copy: true };
  // The mirrored one copies the moved copy, so its screw is found over two steps. Scaling is no
  // copying kind, which leaves the large one without a designation.
  const steps = [
    screw,
    stepOf("transform", "moved", copy),
    stepOf("mirror", "mirrored", { bodyIds: ["body:moved"], keepOriginal: true }),
    stepOf("scale", "large", { bodyIds: ["body:screw"], copy: true }),
  ];
  const bodies = ["screw", "moved", "mirrored:0", "large:0"].map((id) => cube(`body:${id}`));
  const M3 = "M3×12 ISO 4762";
  expect(bomOf(bodies, steps).map(({ designation }) => designation)).toEqual([M3, M3, M3, null]);
});

it("weighs no body by a material that it gets only after the rollback bar", () => {
  const state = documentStore.getState();
  const features = [stepOf("setAppearance", "look", { bodyId: "a", material: "steel" })];
  const evaluation = { ...state.evaluation, bodies: [cube("a")] };
  // The bar stands before the step that gives the steel, so the default density applies: 1000 ×
  // 1.24 / 1000.
  expect(currentBom({ ...state, features, evaluation, rollbackBefore: "look" })).toMatchObject([
    { material: null, mass: 1.24 },
  ]);
});
