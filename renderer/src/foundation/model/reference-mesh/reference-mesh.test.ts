/*
 * Checks reference meshes from saving and validation to their display as bodies. One small
 * triangle serves as the base record, and the tests vary it by spreading, which keeps the same
 * array objects. The caches for packing and display depend on that identity, so several checks
 * compare objects and not just their contents.
 */
import { expect, it } from "vitest";

import { FIELD_CONTEXT } from "../document/validation-contexts.ts";

import { meshBodyId, meshBodyOf, referenceMeshIdOf } from "./display-body.ts";
import { REFERENCE_MESHES_FIELD } from "./reference-mesh-field.ts";
import type { ReferenceMesh } from "./reference-mesh.ts";
import { loadReferenceMeshes, saveReferenceMeshes } from "./stored-meshes.ts";

const scan: ReferenceMesh = {
  id: "refmesh-1",
  name: "Scan",
  fileName: "scan.stl",
  positions: Float32Array.of(0, 0, 0, 4, 0, 0, 0, 2, 0),
  normals: Float32Array.of(0, 0, 1, 0, 0, 1, 0, 0, 1),
  indices: Uint32Array.of(0, 1, 2),
  min: [0, 0, 0],
  max: [4, 2, 0],
  transform: { dx: 0, dy: 0, dz: 0 },
  hidden: false,
};

it("saves meshes but for those that a step makes anew, and opens them again", async () => {
  const credited: ReferenceMesh = { ...scan, color: "#aaBB00", provenance: { origin: "user", author: "Ann" } };
  const relief: ReferenceMesh = { ...scan, id: "refmesh-2", derivedFrom: "relief" };
  const saved = await saveReferenceMeshes([credited, relief]);
  // The pieces of data are joined first, because the validator expects one string.
  const written = JSON.stringify(saved.map((mesh) => ({ ...mesh, data: mesh.data.join("") })));
  const read = REFERENCE_MESHES_FIELD.validate(JSON.parse(written), FIELD_CONTEXT);
  expect(await loadReferenceMeshes(read)).toEqual([credited]);
  // Pins the order of keys in the file, and that derivedFrom and the raw arrays are not among
  // them.
  expect(Object.keys(saved[0] ?? {}).join()).toBe("id,name,fileName,data,min,max,transform,hidden,color,provenance");
});

it.each<[fields: object, refusal: string]>([
  [{ id: "" }, "[0].id: expected a non-empty string"],
  [{ data: undefined }, "[0].data: expected a non-empty string"],
  [{ transform: { dx: 0, dy: null, dz: 0 } }, "[0].transform.dy: expected a number"],
  [{ color: "#abc" }, '[0].color: expected a "#RRGGBB" string'],
  [{ provenance: { origin: "web" } }, '[0].provenance: origin: expected "file" or "user"'],
  [{ id: "other" }, ': duplicate reference mesh id "other"'],
])("refuses a stored mesh with %j", (fields, refusal) => {
  // The data needs no real mesh, since validation asks just for a non-empty string. The second
  // entry is valid, so a refusal comes from the varied fields, or from both ids being "other".
  const stored = [
    { ...scan, data: "AA==", ...fields },
    { ...scan, id: "other", data: "AA==" },
  ];
  expect(() => REFERENCE_MESHES_FIELD.validate(stored, FIELD_CONTEXT)).toThrow(`referenceMeshes${refusal}`);
});

it("shows a mesh where it was moved to, without touching its arrays", () => {
  const body = meshBodyOf(scan);
  // Without a shift the positions are passed on uncopied.
  expect(body.mesh.positions).toBe(scan.positions);
  expect(meshBodyOf(scan)).toBe(body);

  // The box from [0, 0, 0] to [4, 2, 0] moves to [10, 0, -1] and [14, 2, -1], with its middle at
  // [12, 1, -1].
  const moved = { ...scan, transform: { dx: 10, dy: 0, dz: -1 } };
  const { mesh, min, max, faces } = meshBodyOf(moved);
  expect([...mesh.positions]).toEqual([10, 0, -1, 14, 0, -1, 10, 2, -1]);
  expect([min, max, faces[0]?.centroid]).toEqual([
    [10, 0, -1],
    [14, 2, -1],
    [12, 1, -1],
  ]);
  expect(scan.positions[0]).toBe(0);

  // What was derived from the mesh, such as its outline, is still good after a new name.
  const renamed = meshBodyOf({ ...moved, name: "Foot" });
  expect([renamed.name, renamed.mesh]).toEqual(["Foot", mesh]);
  // Equal contents would not show that the mesh was reused. It is, because the spread keeps both
  // the arrays and the transform object, which the cache compares by identity.
  expect(renamed.mesh).toBe(mesh);
});

it("tells meshes from bodies by their ids", () => {
  expect(meshBodyId(meshBodyId("refmesh-1"))).toBe("mesh:refmesh-1");
  // The prefix counts at the very start only, so "body:mesh:1" is no mesh.
  expect(["mesh:refmesh-1", "body:mesh:1"].map(referenceMeshIdOf)).toEqual(["refmesh-1", null]);
});
