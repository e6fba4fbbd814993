/*
 * Exports a single triangle and reads the bytes back, to check units, placement and credits in a
 * binary STL, and then the messages for requests that can't be met. Tests vary one base request,
 * so each states just what differs from a plain STL of one body.
 */
import { expect, it } from "vitest";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { near } from "#test/support/values/near.ts";

import { exportMeshFile, writePerItemZip } from "./export-mesh-file.ts";
import type { MeshExportRequest } from "./export-request.ts";

/**
 * Its legs measure 25.4 mm, which is 1 in inches.
 */
const scan: ReferenceMesh = {
  id: "1",
  name: "Scan",
  fileName: "",
  positions: Float32Array.of(0, 0, 0, 25.4, 0, 0, 0, 25.4, 0),
  normals: Float32Array.of(0, 0, 1, 0, 0, 1, 0, 0, 1),
  indices: Uint32Array.of(0, 1, 2),
  min: [0, 0, 0],
  max: [25.4, 25.4, 0],
  transform: { dx: 0, dy: 0, dz: 0 },
  hidden: false,
};
const body = meshBodyOf(scan);
const request: MeshExportRequest = { format: "stl", title: "", bodies: [body], features: [], referenceMeshes: [] };

/**
 * A binary STL has 80 bytes of header and 4 for the number of triangles. The 48 bytes from 84 on
 * are the first triangle's normal and three corners, 12 numbers in all.
 */
function read(changes: Partial<MeshExportRequest>) {
  const { buffer } = exportMeshFile({ ...request, ...changes });
  const header = new TextDecoder().decode(buffer.slice(0, 80)).replaceAll("\0", "");
  return { header, numbers: [...new Float32Array(buffer.slice(84, 132))] };
}

it("writes bodies in the unit and at the place that are asked for", () => {
  // Column by column: a quarter turn about z, then a lift of 50.8 mm, or 2 inches. The corner (1,
  // 0, 0) lands at (0, 1, 2) and (0, 1, 0) at (-1, 0, 2), while the normal turns but isn't moved.
  const turned = [0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 50.8, 1];
  expect(read({ unit: "in" }).numbers).toEqual([0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0]);
  expect(read({ unit: "in", transforms: new Map([[body.id, turned]]) }).numbers).toEqual(
    near([0, 0, 1, 0, 0, 2, 0, 1, 2, -1, 0, 2], 6),
  );
});

const step = (id: string, kind: string, provenance: object): FeatureRecord => ({
  id,
  name: id,
  kind,
  suppressed: false,
  provenance,
});

it("credits the works that bodies come from, each once", () => {
  const gear: Provenance = { origin: "file", title: "Gear", author: "Ann", spdx: "CC-BY-4.0" };
  // The second step holds an equal copy of the gear's provenance, so works must be told apart by
  // content and not by identity. The third is the user's own and names no author.
  const features = [
    step("a", "importStep", gear),
    step("b", "meshSolid", { ...gear }),
    step("c", "extrude", { origin: "user", title: "Not a source" }),
  ];
  // createdBy ties each body to the step whose provenance counts for it.
  const made = features.map(({ id }) => ({ ...body, id: `body:${id}`, createdBy: id }));
  const referenceMeshes = [{ ...scan, provenance: { origin: "user", author: "Bob" } as const }];
  // Four bodies give two credits: the gear, shared by two of them, and Bob's scan as the one more.
  expect(read({ features, referenceMeshes, bodies: [...made, body] }).header).toBe(
    'VovaroVAD Korvath; remix of "Gear" by Ann CC-BY-4.0 +1 more',
  );
  // Just the extruded body is left. Bob isn't credited, though his mesh is still in the request,
  // because no exported body comes from it.
  expect(read({ features, referenceMeshes, bodies: made.slice(2) }).header).toBe("Scan");
});

it("says what it can't write", () => {
  expect(() => exportMeshFile({ ...request, bodies: [] })).toThrow("There are no bodies to export.");
  expect(() => writePerItemZip({ ...request, bodies: [] })).toThrow("There are no bodies to export.");
  const animation = { name: "", times: Float32Array.of(0, 1), channels: [], rest: new Map() };
  // The animation is valid in itself, so that the format alone is the reason to refuse.
  expect(() => exportMeshFile({ ...request, format: "usdz", animation })).toThrow("Only GLB carries an animation");
  expect(() => writePerItemZip({ ...request, format: "glb", animation })).toThrow("into one GLB, not per item");
});
