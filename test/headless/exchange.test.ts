/** Exchange files in the built program, whose kernel starts the complete CAD library by itself. */
import { readFileSync } from "node:fs";
import { resolve } from "node:path";
import { expect, test } from "vitest";

import { REAL_FILES } from "../support/judges/real-files.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { client } = headlessForTests();
/**
 * Object() hands an object back unchanged but typed as any, so the shape declared here is taken on
 * trust and not checked.
 */
const bodies = async (): Promise<readonly { name: string; color: string; volume: number }[]> =>
  Object(await client.ask("bodies.list"));
/**
 * Rounds the volumes so that whole lists can be compared for equality, order included.
 */
const looks = async () => (await bodies()).map(({ name, color, volume }) => [name, color, Math.round(volume)]);

/**
 * Demands at least one body, because the comparisons built on this list would pass emptily if
 * nothing had been opened.
 */
async function openExample() {
  await client.ask("project.open", { path: resolve("examples/gearbox-cover.orvk") });
  const opened = await bodies();
  expect(opened.length).toBeGreaterThan(0);
  return opened;
}

test("merges the History of the example into one step", { timeout: 120_000 }, async () => {
  const before = await openExample();
  expect(await client.ask("history.merge", {})).toMatchObject({ mergedFeatureId: expect.any(String) });
  // Matching the arrays also fixes the number and the order of the bodies. Volumes may differ by
  // less than 0.05.
  expect(await bodies()).toMatchObject(
    before.map(({ name, color, volume }) => ({ name, color, volume: expect.closeTo(volume, 1) })),
  );
});

test("merges a body of several pieces and its copies, with their names and colours", { timeout: 120_000 }, async () => {
  await client.ask("project.new", {});
  // Two discs of radius 4 stand 20 apart, so their extrusion is one body in two separate pieces.
  // Its volume is 2 · 16π · 5 ≈ 502.7, the 503 expected below.
  const entities = [0, 20].flatMap((x) => [
    { id: `p${x}`, kind: "point", x, y: 0 },
    { id: `c${x}`, kind: "circle", center: `p${x}`, radius: 4 },
  ]);
  const plane = { kind: "plane", plane: "XY", offset: 0 };
  const { featureId } = Object(await client.ask("feature.create", { kind: "sketch", params: { plane, entities } }));
  const params = { profile: { kind: "sketch", featureId }, distance: 5 };
  const { createdBodyIds: bodyIds } = Object(await client.ask("feature.create", { kind: "extrude", params }));
  const placements = [{ translate: [0, 30, 0] }, { translate: [0, 60, 0] }];
  const { copies } = Object(await client.ask("assembly.instance", { bodyIds, placements }));
  // Colours the second copy alone, so the list shows whether the merge keeps a colour with its own
  // body.
  const red = { bodyId: copies[1].bodyIds[0], color: "#FF0000" };
  await client.ask("feature.create", { kind: "setAppearance", params: red });
  // Both loose copies get the same name, so after the merge the bodies cannot be told apart by
  // name alone.
  await client.ask("body.copyUnlinked", { bodyId: bodyIds[0], dy: -30 });
  await client.ask("body.copyUnlinked", { bodyId: bodyIds[0], dy: -60 });
  const before = await looks();
  expect(before).toEqual([
    ["Body 1", "#B8BCC2", 503],
    ["Body 1 (1)", "#B8BCC2", 503],
    ["Body 1 (2)", "#FF0000", 503],
    ["Body 1 (copy)", "#B8BCC2", 503],
    ["Body 1 (copy)", "#B8BCC2", 503],
  ]);
  await client.ask("history.merge", {});
  expect(await looks()).toEqual(before);
});

test("writes an IGES file and reads it again", { timeout: 120_000 }, async () => {
  const before = await openExample();
  // Reads the file from the path in the answer, not from the bare name that was asked for.
  const { path } = Object(await client.ask("export.iges", { path: "cover.igs", mode: "brep" }));
  const params = { data: readFileSync(path, "base64"), fileName: "cover.igs", format: "iges" };
  await client.ask("feature.create", { kind: "importStep", params });
  // The import adds to the open project, so each volume is expected twice: first the example's own
  // bodies, then those read back in the same order. They may differ by less than 0.5.
  expect(await bodies()).toMatchObject(
    [...before, ...before].map(({ volume }) => ({ volume: expect.closeTo(volume, 0) })),
  );
});

test("lengthens a cylinder from an IGES file by another one", { timeout: 120_000 }, async () => {
  const cylinder = { shape: "cylinder", radius: 14, height: 6 };
  await client.ask("project.new");
  await client.ask("feature.create", { kind: "primitive", params: cylinder });
  await client.ask("export.iges", { path: "cylinder.igs" });
  await client.ask("project.new");
  await client.ask("import.iges", { path: "cylinder.igs" });
  // The second cylinder starts at height 6, where the imported one ends, so the two share nothing
  // but a round face.
  const params = { ...cylinder, plane: { kind: "plane", plane: "XY", offset: 6 }, operation: "join" };
  const targetBodyId = Object((await bodies())[0]).id;
  await client.ask("feature.create", { kind: "primitive", params: { ...params, targetBodyId } });
  // A list of one volume proves that the join left a single body: 14² · π · (6 + 6) = 12 · 196π ≈
  // 7389.
  expect((await bodies()).map(({ volume }) => volume)).toEqual([expect.closeTo(12 * 196 * Math.PI, 3)]);
});

test("changes an imported part by all five direct edits", { timeout: 120_000 }, async () => {
  await client.ask("project.new", {});
  const data = readFileSync(`${REAL_FILES.importer}/cube-10x10mm/Cube 10x10.stp`, "base64");
  await client.ask("feature.create", { kind: "importStep", params: { data, fileName: "cube.stp" } });
  const { id: bodyId } = Object((await bodies())[0]);
  const at = (select: string) => ({ bodyId, select });
  // Applies an edit and answers the first body's volume. The edits build on each other, so every
  // expected number below depends on those before it.
  const volumeAfter = async (kind: string, params: object) => {
    expect(await client.ask("feature.create", { kind, params })).toMatchObject({ committed: true });
    return (await bodies())[0]?.volume;
  };

  // The cube of 10 grows to 12 high, 10 · 10 · 12 = 1200, and then to 15 long, 15 · 10 · 12 =
  // 1800.
  expect(await volumeAfter("offsetFace", { faces: [at(">Z")], distance: 2 })).toBeCloseTo(1200, 3);
  expect(await volumeAfter("moveFace", { face: at(">X"), vector: [5, 0, 0] })).toBeCloseTo(1800, 3);
  // Rounding an edge 10 long with radius 2 removes (4 - π) · 10, hence 1800 - 40 + 10π. Deleting
  // the round face restores the sharp edge and the 1800.
  expect(await volumeAfter("fillet", { edges: [at(">Z and >X")], radius: 2 })).toBeCloseTo(1760 + 10 * Math.PI, 3);
  expect(await volumeAfter("deleteFace", { faces: [at("%CYLINDER")] })).toBeCloseTo(1800, 3);
  // Raising one top edge by 2 tilts the top and adds a wedge of 15 · 2 / 2 · 10 = 150.
  expect(await volumeAfter("moveEdge", { edge: at(">Z and >X"), vector: [0, 0, 2] })).toBeCloseTo(1950, 3);
  // This tall box is there to lend its top, at height 40, as the target. It comes second in the
  // list, so the edited part stays first.
  await client.ask("feature.create", { kind: "primitive", params: { shape: "box", width: 1, depth: 1, height: 40 } });
  const target = { bodyId: Object((await bodies())[1]).id, select: ">Z" };
  const { bbox } = Object((await bodies())[0]);
  // The sloping top becomes flat at 40 over a base of 15 · 10 = 150. The height is measured from
  // the part's own bottom, which is read before the edit.
  expect(await volumeAfter("replaceFace", { faces: [at(">Z")], target })).toBeCloseTo(150 * (40 - bbox.min[2]), 3);
});
