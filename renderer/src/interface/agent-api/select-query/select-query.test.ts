/*
 * Tests searching in two layers. The tables run queries through schema, matching and ordering
 * against one evaluated plate with a bore, a pin and a cone. The last two tests open a document
 * and call the API by method name, which also covers the limit, renamed bodies and folders.
 */
import { expect, it, test } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { PLATE, plateEvaluation, plateSteps } from "#test/support/kernel/machined-plate.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import { refusalOf } from "#test/support/program/refusal-of.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { describeMatch } from "./describe-match.ts";
import { findMatches } from "./find-matches.ts";
import type { Match } from "./match.ts";
import { applyExtremeAndOrder } from "./order-matches.ts";
import type { QueriedModel } from "./queried-model.ts";
import { readSelectQuery } from "./query-spec.ts";

/**
 * The plate lies in "folder", which is the folder of "Base plate", so that component has one body.
 * No item has "empty" as its parent, which leaves "Lid" without bodies.
 */
const model: QueriedModel = {
  evaluation: plateEvaluation,
  features: plateSteps,
  assembly: {
    ...EMPTY_ASSEMBLY,
    components: [
      { id: "c1", name: "Base plate", folderId: "folder", grounded: true },
      { id: "c2", name: "Lid", folderId: "empty" },
    ],
  },
  items: { ...EMPTY_ITEMS_META, parent: { [bodyItemKey(PLATE)]: "folder" } },
};

/**
 * Reads the parameters through the schema first, so a refusal may come from there or from
 * matching. `limit` is not applied.
 */
function search(params: Readonly<Record<string, unknown>>): readonly Match[] {
  const query = readSelectQuery(params);
  return applyExtremeAndOrder(findMatches(query, model), query);
}

/** Short for the keys of the plate's side faces. */
const sides = ["0", "1", "3", "2"].map((n) => `plate:side:0:line${n}`);
const [bore, pin, cone] = ["bore", "pin", "cone"].map((step) => `${step}:side:0:circle0`);
const tops = ["plate:end:0", "pin:end:0", "cone:end:0"];

const keyOf = (match: Match): string | undefined => {
  if (match.kind === "face") return match.face.key;
  return match.kind === "edge" ? match.edge.key : undefined;
};

// [0, 1, 1] stands at exactly 45 degrees to +Z, so the tops pass right at the limit, together with
// one side face. A `diameter` from 9.99 to 10.01 also finds the two flat faces that the bore's
// circles bound. With `diameter` and `radius` together the radius decides: faces up to 3 are
// found, although a diameter of 10 would ask for at least 5.
test.each<[where: object, keys: readonly (string | undefined)[], rest?: object]>([
  [{ normal: "+Z" }, tops],
  [{ normal: "z", area: { min: 1000 } }, ["plate:start:0", "plate:end:0"]],
  [{ normal: [0, 1, 1], toleranceDeg: 45 }, ["plate:end:0", sides[3], "pin:end:0", "cone:end:0"]],
  [{ parallelTo: "Z", type: ["cylinder", "cone"] }, [bore, pin, cone]],
  [{ parallelTo: "+Z", type: "plane" }, ["plate:start:0", ...tops]],
  [{ perpendicularTo: "Z" }, sides],
  [{ hole: true }, [bore]],
  [{ hole: false }, [pin, cone]],
  [{ diameter: { min: 9.99, max: 10.01 } }, ["plate:start:0", "plate:end:0", bore]],
  [{ diameter: { min: 10 }, radius: { max: 3 } }, [pin, "pin:end:0", "cone:end:0"]],
  [{ createdBy: " pin " }, [pin, "pin:end:0"]],
  [{ adjacentTo: { bodyId: PLATE, key: "pin:end:0" } }, [pin]],
  [{ name: "CONE END" }, ["cone:end:0"]],
  [{ within: { min: [28, 0, 10.5], max: [32, 30, 15] } }, [pin, "pin:end:0"]],
  [{ near: { point: [15, 15, 0], distance: 5 } }, [bore]],
  [{}, ["cone:end:0"], { extreme: { direction: "Z" } }],
  [{}, ["pin:end:0", "cone:end:0"], { extreme: { direction: "+Z", tolerance: 1 } }],
  [{ normal: "+Z" }, ["plate:end:0", "pin:end:0", "cone:end:0"], { orderBy: "area" }],
  [{ normal: "+Z" }, ["cone:end:0", "pin:end:0", "plate:end:0"], { orderBy: "z", descending: true }],
  [{ hole: false }, [cone, pin], { orderBy: "radius" }],
])("finds the faces with %j", (where, keys, rest = {}) => {
  // The order is compared too. Rows without `orderBy` expect the order in which the body lists its
  // faces.
  expect(search({ of: "faces", where, ...rest }).map(keyOf)).toEqual(keys);
});

// The counts follow from the shape: bore, pin and cone have two circles each, which makes 6. The
// plate's top and bottom outlines have four lines each, which makes the 8 across Z. Its top face
// is bounded by four lines and three circles, which makes 7.
test.each<[where: object, count: number]>([
  [{ type: "circle" }, 6],
  [{ radius: { min: 5 } }, 2],
  [{ length: { min: 29, max: 31 }, parallelTo: "+Y" }, 4],
  [{ perpendicularTo: "Z", createdBy: "Plate" }, 8],
  // The corners, and no seams of round faces.
  [{ parallelTo: "Z" }, 4],
  [{ adjacentTo: { bodyId: PLATE, key: "plate:end:0" } }, 7],
  // Nothing is left to which the normal could not apply.
  [{ type: "ellipse", normal: "+Z" }, 0],
])("finds so many edges with %j: %d", (where, count) => {
  expect(search({ of: "edges", where })).toHaveLength(count);
});

it("finds bodies and components", () => {
  expect(
    search({ of: "bodies", where: { volume: { min: 17_000 }, createdBy: "Plate", component: "base PLATE" } }),
  ).toHaveLength(1);
  // The component exists but has no bodies, so the answer is empty rather than a refusal.
  expect(search({ of: "bodies", where: { component: "Lid" } })).toEqual([]);
  // "Lid" has no bounds and is missing from the result; the centre is half of the extents 60, 30
  // and 16.
  const found = search({ of: "components" }).map((match) => describeMatch(match, plateSteps));
  expect(found).toEqual([
    {
      kind: "component",
      componentId: "c1",
      name: "Base plate",
      grounded: true,
      bodyIds: [PLATE],
      center: [30, 15, 8],
      volume: 17_522.875,
    },
  ]);
});

// The refusals come from different stages. "+W" fails the schema's pattern, while [0, 0, 0] passes
// the schema and fails in `parseDirection`. An unknown component is refused for `components` too.
// The edge rows throw because no earlier filter has removed the edges.
test.each<[params: object, refusal: object]>([
  [{ of: "faces", where: { normal: "+W" } }, { code: "invalidParams" }],
  [
    { of: "faces", where: { normal: [0, 0, 0] } },
    { message: 'where.normal: expected "+Z", "-X", "Y" or a vector [x, y, z]' },
  ],
  [
    { of: "faces", bodyIds: ["body:gone"] },
    { code: "notFound", details: { candidates: [{ id: PLATE }] } },
  ],
  [{ of: "faces", where: { createdBy: "Hole" } }, { message: 'No step "Hole"' }],
  [{ of: "components", where: { component: "Box" } }, { message: 'No component "Box"' }],
  [{ of: "faces", where: { adjacentTo: { bodyId: PLATE, key: "pin:end:0#2" } } }, { code: "referenceNotFound" }],
  [{ of: "bodies", where: { hole: true } }, { message: "Bodies take only volume, within, near, createdBy and name" }],
  [{ of: "edges", where: { normal: "+Z" } }, { message: "Edges have no normal" }],
  [{ of: "edges", where: { hole: true } }, { message: "`hole` applies to faces" }],
])("refuses %j", (params, refusal) => {
  expect(refusalOf(() => search({ ...params }))).toMatchObject(refusal);
});

// The bore's area is 2π * 5 * 10 = 314.159 for radius 5 and height 10. Two rims have a radius of 5
// or more, and sorting by z puts the lower one first.
test.each<[params: object, item: object]>([
  [
    { of: "faces", where: { hole: true } },
    {
      ref: { bodyId: PLATE, key: bore },
      type: "cylinder",
      radius: 5,
      hole: true,
      centroid: [15, 15, 5],
      area: 314.159,
      createdBy: { featureId: "bore", name: "Bore" },
    },
  ],
  [
    { of: "edges", where: { radius: { min: 5 } }, orderBy: "z" },
    { name: "Circle Ø10 at 10, 15, 0", center: [15, 15, 0], radius: 5, createdBy: { name: "Plate" } },
  ],
  [{ of: "bodies" }, { bodyId: PLATE, center: [30, 15, 8], bbox: { max: [60, 30, 16] } }],
])("describes what %j finds", (params, item) => {
  const [match] = search({ ...params });
  expect(match && describeMatch(match, plateSteps)).toMatchObject(item);
});

// Thirty steps give thirty bodies, five more than the default limit. `total` counts them before
// the cut, `count` after it.
it("answers 25 matches unless told otherwise, and says how many there are", async () => {
  registerDocumentModel();
  installModules([agentApiModule]);
  const client = new ApiClient(await openDocument(Array.from({ length: 30 }, (_, n) => extrudeStep(`e${n}`, "s"))));
  const first = await client.call("select.query", { of: "bodies" });
  expect(first).toMatchObject({ of: "bodies", count: 25, total: 30, truncated: true });
  const all = await client.call("select.query", { of: "bodies", limit: 30 });
  expect(all).toMatchObject({ count: 30, truncated: false });
});

it("knows bodies by the names and folders that the user gave them", async () => {
  const client = new ApiClient(await openDocument([extrudeStep("box", "s")]));
  // The name is changed in the items store, not in the step, and the query must still find it.
  itemsStore.getState().renameBody("body:box", "Lid");
  const lid = { name: "Lid" };
  expect(await client.call("select.query", { of: "bodies", where: lid })).toMatchObject({ items: [lid] });
  const items = itemsStore.getState();
  const parentId = items.createFolder({ name: "Housing" });
  // A folder inside a folder, to show that `itemPath` runs from the outermost inwards.
  items.createFolder({ name: "Covers", parentId, keys: [bodyItemKey("body:box")] });
  expect(await client.call("bodies.list")).toMatchObject([{ ...lid, itemPath: ["Housing", "Covers"] }]);
  expect(await client.call("body.get", { bodyId: "body:box" })).toMatchObject(lid);
});
