/** An agent carves reliefs and joins meshes in the built program. */
import { beforeEach, expect, test, vi } from "vitest";

import { greyPng } from "../support/files/grey-png.ts";
import { binaryStl, boxTriangles, moved, turned, type Triangle } from "../support/files/sample-meshes.ts";
import { lacksJudge } from "../support/judges/judges.mjs";
import { headlessForTests } from "../support/program/headless-for-tests.ts";
import { makeMedallion } from "../support/program/medallion.ts";
import { square } from "../support/values/reliefs.ts";

/**
 * Drives relief and mesh requests through a shared `ask` and compares the answers with volumes,
 * bounds and heights that can be worked out by hand. Each test starts from a new project, and its
 * requests build on what the earlier ones left there, so their order matters. Reliefs come from
 * flat heights, pictures or imported scans; they are then edited, compared, combined with meshes
 * or saved and reopened. The last two tests turn to refusals: bad requests must leave the saved
 * reliefs and meshes alone, and bad records must not be lost or half loaded.
 */
const { ask } = headlessForTests();

vi.setConfig({ testTimeout: 300_000, hookTimeout: 300_000 });

beforeEach(() => ask("project.new"));

/**
 * Numbering starts again with each new project, so the first relief that a test creates has this
 * id.
 */
const reliefId = "relief-1";
/** 10 × 10 × 5. */
const SLAB = { outline: square(0, 10), px: 0.5, source: { type: "flat", height: 1 } };

/**
 * Sends the triangles as a base64 binary STL and answers the id of the first mesh made of it,
 * which later requests take as a source, a cutter or something to compare with.
 */
async function importMesh(triangles: readonly Triangle[]): Promise<string> {
  const data = Buffer.from(binaryStl(triangles)).toString("base64");
  return (await ask("import.mesh", { fileName: "scan.stl", data })).meshes[0].bodyId;
}

test.skipIf(lacksJudge("admesh", "prusa-slicer"))("a medallion is whole, also once it is opened again", async () => {
  await makeMedallion(ask);
  const before = await ask("relief.get", { reliefId, includeHeights: true });
  const exported = await ask("export.stl", { bodyIds: [before.bodyId] });
  const { text } = await ask("project.save");
  // The project is emptied first, and the list checked, so that what is compared below can come
  // from nothing but the saved text.
  await ask("project.new");
  expect(await ask("relief.list")).toEqual([]);
  await ask("project.open", { text });
  expect((await ask("export.stl", { bodyIds: [before.bodyId] })).data).toBe(exported.data);
  expect(await ask("relief.get", { reliefId, includeHeights: true })).toEqual(before);
  expect(before.log.map(({ op }: { op: string }) => op)).toEqual(["create", "clean", "denoise", "gouge"]);
  expect(JSON.parse((await ask("project.save")).text).reliefs).toMatchObject([{ name: "Rosette", hidden: true }]);
});

test("a picture lies upright in its rectangle, on samples, in any plane", async () => {
  const data = greyPng(3, 2, (x, y) => (y === 0 ? 51 * x : 255)).toString("base64");
  // With `invert`, black is highest: greys 0, 51 and 102 of the top row become 5 × (1 − grey /
  // 255) = 5, 4 and 3, and the white row becomes 0.
  const source = { type: "heightmap", data, widthMm: 0.4, heightMm: 0.2, at: [0.6, 0.6], maxHeight: 5, invert: true };
  const made = await ask("relief.create", { plane: "XZ", offset: 2, source });
  expect(made).toMatchObject({ name: "Relief 1", nx: 3, ny: 2, unknown: 0, picture: { width: 3, height: 2 } });
  // Grid rows run from the bottom up while picture rows run from the top down, so the picture's
  // first row comes last here.
  expect((await ask("relief.get", { reliefId, includeHeights: true })).grid).toEqual([0, 0, 0, 5, 4, 3]);
  // The plane lies at y = 2, the highest sample reaches 2 + 5 = 7, and the body goes 4 below the
  // plane, to −2. Three samples 0.2 apart span 0.6 to 1 in x, two span 0.6 to 0.8 in z.
  expect(await ask("mesh.boolean", { add: [reliefId] })).toMatchObject({
    volumeMm3: made.volumeMm3,
    min: [0.6, -2, 0.6],
    max: [1, 7, 0.8],
  });
});

test.each([
  ["top", "+Z", [5, 0]],
  ["back", "+Y", [0, 5]],
])("a picture reads from outside on the %s of a box", async (_side, select, heights) => {
  const box = { shape: "box", width: 20, depth: 20, height: 20 };
  const { featureId } = await ask("feature.create", { kind: "primitive", params: box });
  const plane = { kind: "face", face: { bodyId: `body:${featureId}`, select } };
  const profiles = [{ kind: "rectangle", x: 0, y: 2, width: 4, height: 2 }];
  const sketch = await ask("feature.create", { kind: "sketch", params: { plane, profiles } });
  // The left column is white, so 5 high, and the right one black, so 0. Seen from outside, the
  // back face has its left where x is large, which is why the expected pair is reversed there.
  const data = greyPng(2, 2, (x) => (x === 0 ? 255 : 0)).toString("base64");
  const source = { type: "heightmap", data, widthMm: 4, heightMm: 2, at: [0, 2], maxHeight: 5 };
  await ask("relief.create", { outline: { featureId: sketch.featureId }, px: 1, source });
  const { grid, nx } = await ask("relief.get", { reliefId, includeHeights: true });
  // A grid made from an outline has two rows of margin before it, so the third row is the first
  // that the rectangle reaches. Samples beyond the outline hold no number and are dropped.
  const known = grid.slice(2 * nx, 3 * nx).filter((height: unknown) => typeof height === "number");
  expect([known[0], known.at(-1)]).toEqual(heights);
});

test("a picture that ends between two samples has no step along its edge", async () => {
  const data = greyPng(2, 2, () => 255).toString("base64");
  // At 0.2 between samples, 0.5 × 0.3 needs 4 × 3 of them, and the last column and row lie beyond
  // the picture. They must still get the full height of 5, or the rim would drop.
  const source = { type: "heightmap", data, widthMm: 0.5, heightMm: 0.3, maxHeight: 5 };
  expect(await ask("relief.create", { source })).toMatchObject({ nx: 4, ny: 3, unknown: 0, heights: { min: 5 } });
  const { inside, unknown } = await ask("relief.create", { source, outline: square(-1, 1) });
  // With an outline of its own the relief isn't fitted to the picture. Then just the samples on it
  // are known: 0, 0.2 and 0.4 across by 0 and 0.2 up, so 3 × 2 = 6.
  expect(inside - unknown).toBe(6);
});

test("a scan is sampled, compared and given a foot where the relief stands now", async () => {
  const scan = await importMesh(boxTriangles(10.2, 8.2, 3));
  const made = await ask("relief.create", { source: { type: "mesh", meshId: scan } });
  expect(made).toMatchObject({ nx: 52, ny: 42, covered: 52 * 42, heights: { min: 3, max: 3 } });
  expect(await ask("relief.compare", { reliefId, against: scan })).toMatchObject({ coverage: 1, maxAbsMm: 0 });

  const project = JSON.parse((await ask("project.save")).text);
  // Lowers the relief by 2 without touching its stored heights, so the steps below show whether
  // the position is taken into account.
  project.reliefs[0].transform = { dx: 0, dy: 0, dz: -2 };
  await ask("project.open", { text: JSON.stringify(project) });
  // The relief's top is now at 3 − 2 = 1 against the scan's 3, so the signed difference is relief
  // minus scan, −2.
  expect(await ask("relief.compare", { reliefId, against: scan })).toMatchObject({ meanMm: -2, withinTolerance: 0 });
  // Heights are counted in the relief's own frame: to meet the scan at 3 after the shift of −2,
  // they must become 5.
  expect(await ask("relief.limit", { reliefId, footTo: scan, footDistance: 1 })).toMatchObject({ heights: { min: 5 } });
  expect(await ask("relief.compare", { reliefId, against: scan })).toMatchObject({ rmsMm: 0 });
});

test("shapes, sweeps and trims add and take what they should", async () => {
  await ask("relief.create", { ...SLAB, px: 0.1 });
  const ridge = [
    [0, 0],
    [0.5, 1],
    [1, 0],
  ];
  // Each entry holds a method, its parameters and the volume of the whole relief afterwards,
  // starting from 500. The flat shape adds 3 × 3 × 2 = 18, the cone π × 2² × 3 / 3 = 4π, and the
  // ridge 4 long × 1 of mean section × 1.5 of mean height = 6. Edges at .95 fall between samples
  // 0.1 apart. The first trim also takes the whole cone; the second leaves 4 × 4 × 5 + 18 = 98.
  // The last trim, without a mode, leaves the body but only 4 thick, 64, and the limit thickens it
  // to 4 × 4 × 4.5 = 72.
  const steps: readonly (readonly [string, object, number])[] = [
    ["relief.shape", { region: square(0.95, 3.95), profile: "flat", height: 2 }, 518],
    [
      "relief.revolve",
      {
        centre: [7, 7],
        radius: 2,
        profile: [
          [1, 0],
          [0, 3],
        ],
        mode: "add",
      },
      518 + 4 * Math.PI,
    ],
    [
      "relief.sweep",
      {
        path: [
          [4.95, 2],
          [8.95, 2],
        ],
        width: 2,
        crossSection: ridge,
        height: [1, 2],
      },
      524 + 4 * Math.PI,
    ],
    ["relief.trim", { outline: square(4.5, 11), mode: "subtract" }, 524 - 5 * 5.5 ** 2],
    ["relief.trim", { outline: square(0.5, 4.5), mode: "intersect" }, 98],
    ["relief.trim", { outline: square(-9, -5) }, 64],
    ["relief.limit", { minThickness: 4.5 }, 72],
  ];
  // The requests are sent together, yet each volume presumes the steps before it, so the program
  // has to work through them in the order sent.
  const answers = await Promise.all(steps.map(([method, params]) => ask(method, { reliefId, ...params })));
  // Zero digits let a volume differ by less than 0.5, which leaves room for the sampling of the
  // round and sloping shapes.
  expect(answers).toMatchObject(steps.map(([, , volume]) => ({ volumeMm3: expect.closeTo(volume, 0) })));
  expect(await ask("relief.delete", { reliefId })).toEqual({ deleted: reliefId });
  expect(await ask("relief.get", { reliefId })).toMatchObject({ code: "notFound", details: { candidates: [] } });
});

test("a cutter that is inside out still cuts", async () => {
  await ask("relief.create", SLAB);
  // The cutter stands on z = −1 and passes the slab's top at 1, so it takes 5 × 5 × 2 = 50 of the
  // 500.
  const cutter = await importMesh(moved(boxTriangles(5), ([x, y, z]) => [x + 2, y + 2, z - 1]).map(turned));
  const cut = await ask("mesh.boolean", { add: [reliefId], subtract: [cutter] });
  expect(cut).toMatchObject({ name: "Combined body", volumeMm3: 450, hidden: [`mesh:${reliefId}`, cutter] });
  expect(await ask("mesh.list")).toMatchObject([
    { meshId: reliefId, hidden: true, min: [0, 0, -4], max: [10, 10, 1] },
    { bodyId: cutter, triangles: 12 },
    { bodyId: cut.bodyId, hidden: false },
  ]);
});

test("what is refused changes nothing", async () => {
  await ask("relief.create", SLAB);
  // One triangle is left out, so this mesh has a hole and can't count as a solid.
  const open = await importMesh(boxTriangles(5).slice(1));
  const far = await importMesh(moved(boxTriangles(5), ([x, y, z]) => [x + 50, y, z]));
  const box = { kind: "primitive", params: { shape: "box", width: 5, depth: 5, height: 5 } };
  const [solid, lost] = [await ask("feature.create", box), await ask("feature.create", box)];
  await ask("feature.create", { kind: "move", params: { bodyId: lost.createdBodyIds[0], dx: 9 } });
  // With its box suppressed, the move step has nothing to work on. That one broken step is enough
  // to refuse a union of the other, sound box.
  await ask("feature.suppress", { featureId: lost.featureId, suppressed: true });
  const savedParts = async () => {
    const { reliefs, referenceMeshes } = JSON.parse((await ask("project.save")).text);
    return { reliefs, referenceMeshes };
  };
  const before = await savedParts();
  const profile = [
    [0, 1],
    [1, 1],
  ];
  const sweep = { reliefId, width: 1, crossSection: profile, height: 1 };
  // The grid message counts 4005 × 4005 samples: 200 / 0.05 + 1 = 4001 each way, and two of margin
  // on either side.
  const refused: readonly (readonly [string, object, string])[] = [
    ["relief.create", { source: { type: "flat" } }, "A flat relief needs an outline"],
    ["relief.create", { ...SLAB, outline: square(0, 200), px: 0.05 }, "The grid would have 16040025 samples"],
    ["relief.create", { ...SLAB, outline: square(0.1, 0.2) }, "The outline is smaller than one sample"],
    ["relief.create", { ...SLAB, outline: { featureId: "none" } }, 'No step "none"'],
    ["relief.create", { ...SLAB, plane: { origin: [0, 0, 0], normal: [0, 0, 1], u: [0, 0, 2] } }, "zero-length vector"],
    ["relief.create", { source: { type: "heightmap", data: "R0lG", widthMm: 1, maxHeight: 1 } }, "not a PNG image"],
    ["relief.create", { ...SLAB, source: { type: "mesh", meshId: far } }, "covers no sample of the relief"],
    ["relief.shape", { reliefId, region: square(2, 4), height: 1e39 }, "The relief does not evaluate to a solid"],
    ["relief.shape", { reliefId, region: square(20, 40), height: 1 }, "The region covers no sample"],
    ["relief.revolve", { reliefId, centre: [0, 0], profile }, "Give `radius` or positive `semiAxes`"],
    [
      "relief.sweep",
      {
        ...sweep,
        path: [
          [0, 0],
          [1e9, 0],
        ],
      },
      "stations (at most 4000000)",
    ],
    ["relief.limit", { reliefId, maxCleftDepth: 0 }, "maxCleftDepth and cleftWidth go together"],
    ["relief.limit", { reliefId, footTo: `mesh:${reliefId}`, footDistance: 1 }, "a foot onto itself"],
    ["relief.limit", { reliefId, footTo: far, footDistance: 1 }, "does not overlap the relief grid"],
    ["relief.trim", { reliefId, outline: square(-1, 11), mode: "subtract" }, "Nothing of the relief would remain"],
    ["relief.compare", { reliefId, against: "none" }, 'No body or mesh "none"'],
    ["mesh.boolean", { add: [reliefId, open] }, `${open}: The mesh is not a closed solid (NotManifold)`],
    ["mesh.boolean", { add: [far], subtract: [far] }, "The result is empty"],
    ["mesh.boolean", { add: solid.createdBodyIds }, "Tessellation needs every step to evaluate"],
  ];
  const answers = await Promise.all(refused.map(([method, params]) => ask(method, params)));
  expect(answers).toMatchObject(refused.map(([, , message]) => ({ message: expect.stringContaining(message) })));
  // An open transaction blocks deleting. It is cancelled before the final comparison, so that
  // nothing of it stays pending.
  await ask("transaction.begin");
  expect(await ask("relief.delete", { reliefId })).toMatchObject({ code: "transactionState" });
  await ask("transaction.cancel");
  expect(await savedParts()).toEqual(before);
});

test("a record with damaged heights is kept with its id; a malformed one keeps the project shut", async () => {
  await ask("relief.create", SLAB);
  const project = JSON.parse((await ask("project.save")).text);
  const [record] = project.reliefs;
  const open = (...reliefs: object[]) => ask("project.open", { text: JSON.stringify({ ...project, reliefs }) });
  // These three projects are refused as a whole, with the place of the fault in the message,
  // whereas damaged but well-formed records are let in below.
  expect((await open(record, record)).message).toContain('at reliefs: duplicate relief id "relief-1"');
  expect((await open({ ...record, nx: 1.5 })).message).toContain("at reliefs[0].nx: expected an integer ≥ 2");
  expect((await open({ ...record, outline: [[[0, 0], [1, 0], [1]]] })).message).toContain(
    "outline[0][2]: expected [u, v]",
  );

  // Three kinds of damage in records of the right form: heights cut short, heights that can't be
  // read, and an outline away from the grid.
  const damaged = [
    { ...record, heights: record.heights.slice(8) },
    { ...record, id: "relief-2", heights: "?" },
    { ...record, id: "relief-3", outline: square(50, 60).polygons },
  ];
  await open(...damaged, { ...record, id: "relief-4" });
  expect(await ask("relief.list")).toMatchObject([{ reliefId: "relief-4", volumeMm3: 500, ops: 1 }]);
  expect(await ask("relief.create", SLAB)).toMatchObject({ reliefId: "relief-5" });
  // Readable reliefs are saved first, here relief-4 and relief-5, and the damaged records follow
  // exactly as they came, so saving doesn't destroy them.
  expect(JSON.parse((await ask("project.save")).text).reliefs.slice(2)).toEqual(damaged);
});
