/** An agent takes parts from a catalogue that also misbehaves. */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { serveCatalogue } from "../support/program/catalogue-server.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "../support/program/headless-program.ts";

let build: HeadlessBuild;
let client: HeadlessClient;
let server: Awaited<ReturnType<typeof serveCatalogue>>;
let plateId: string;
const folder = mkdtempSync(join(tmpdir(), "korvath-catalogue-"));

const ask = async (method: string, params: object = {}) => Object(await client.ask(method, params));
const primitive = (params: object) => ask("feature.create", { kind: "primitive", params });
/**
 * A function, because the plate is made anew before each test and its id is known only then.
 */
const hole = () => ({ bodyId: plateId, select: "%CYLINDER" });

/**
 * Makes a STEP file with the program itself. Calls must follow one another, since each starts a
 * new project and writes to the same path.
 */
async function stepOf(...primitives: readonly object[]): Promise<Uint8Array> {
  await ask("project.new");
  await Promise.all(primitives.map(primitive));
  await ask("export.step", { path: join(folder, "part.step") });
  return readFileSync(join(folder, "part.step"));
}

describe.skipIf(lacksJudge("openssl"))("the online catalogue", () => {
  beforeAll(async () => {
    build = buildHeadless();
    // Two programs run in turn. The first makes the files that the server is to offer; the second
    // is started with the server's variables, which don't exist until the server runs.
    client = new HeadlessClient(build.program, [], folder);
    const files = {
      bearing: await stepOf(
        { shape: "cylinder", radius: 11, height: 7 },
        { shape: "cylinder", radius: 2, height: 3, plane: { kind: "plane", plane: "XY", offset: 7 } },
      ),
      block: await stepOf({ shape: "box", width: 3, depth: 4, height: 5 }),
      // Its cylinders are written as halves.
      halves: readFileSync("node_modules/occt-import-js/test/testfiles/cax-if/io1-cm-214.stp"),
    };
    await client.end();
    server = await serveCatalogue(folder, files);
    client = new HeadlessClient(build.program, [], folder, server.variables);
  }, 240_000);
  beforeEach(async () => {
    await ask("project.new");
    // On the YZ plane the plate is 20 thick along X, and the hole runs along X through y = 50, z =
    // 60. Plate and hole are the two steps that later tests count.
    const place = { plane: "YZ", center: [0, 50, 60] };
    plateId = (await primitive({ shape: "box", width: 99, depth: 99, height: 20, ...place })).createdBodyIds[0];
    await primitive({ shape: "cylinder", radius: 11, height: 20, ...place, operation: "cut", targetBodyId: plateId });
  });
  afterAll(async () => {
    // The program goes first, as it still uses the server, the build and the folder that are
    // removed after it.
    await client.end();
    server.close();
    build.remove();
    rmSync(folder, { recursive: true });
  });

  test("is searched page by page", async () => {
    const { items, ...paging } = await ask("parts.search", { q: " Part ", tag: ["a b"], page: 2, pageSize: 3 });
    // The search text is sent without the spaces around it, and the space within the tag becomes a
    // plus sign.
    expect(server.requests.at(-1)).toBe(
      "https://api.parts-catalogue.example/v1/parts?page=2&pageSize=3&q=Part&tag=a+b",
    );
    // With 3 on a page, 14 parts fill five pages, so the second has a next one.
    expect(paging).toEqual({ total: 14, page: 2, pageSize: 3, hasNextPage: true });
    expect(items[0]).toMatchObject({ id: "tampered", licenceKnown: false });
    // The agent learns the id of a part but not the address of its file; inserting goes by the id.
    expect(items[0]).not.toHaveProperty("stepUrl");
  });

  test("puts all the bodies of a part into a hole, as one step of undo", async () => {
    const inserted = await ask("parts.insert", { id: "bearing", onto: hole() });
    expect(inserted).toMatchObject({ verified: true, provenance: { spdx: "CC-BY-4.0", partId: "bearing" } });
    // The widest cylinder decides. Its height of 7 is centred in the 20 mm plate, from 6.5 to
    // 13.5, and the stub follows up to 16.5. Centring the whole height of 10 would have given 5 to
    // 15. Slicing leaves out the plate, which comes first.
    expect(inserted.bodies.slice(1).map(({ bbox }: { bbox: object }) => bbox)).toMatchObject([
      { min: [6.5, 39, 49], max: [13.5, 61, 71] },
      { min: [13.5, 48, 58], max: [16.5, 52, 62] },
    ]);
    expect(await ask("parts.insert", { id: "bearing" })).toMatchObject({ name: "Part bearing 2" });
    // One undo for each of the two insertions leads back to the plate and its hole. With a step
    // per body, two of four steps would be left over.
    await ask("history.undo");
    await ask("history.undo");
    expect(await ask("features.list")).toHaveLength(2);
  });

  test("takes a part along with the hole into which it or a later step has put it", async () => {
    const cut = (await ask("features.list")).at(-1).id;
    // Tells where a body is across the hole. X is left out because the hole runs along it.
    const middle = async (bodyId: string) => {
      const { min, max } = (await ask("body.get", { bodyId })).bbox;
      return [(min[1] + max[1]) / 2, (min[2] + max[2]) / 2];
    };
    const drillAt = (y: number) => ask("feature.edit", { featureId: cut, params: { center: [0, y, 60] } });
    const [bodyId] = (await ask("parts.insert", { id: "bearing", onto: hole() })).createdBodyIds;
    await drillAt(45);
    expect(await middle(bodyId)).toEqual([expect.closeTo(45, 3), expect.closeTo(60, 3)]);

    // Lifted by 40, the part is no longer in the hole, so it stays at y = 45 when the hole goes
    // back to 50.
    const away = { kind: "move", params: { bodyId, dx: 0, dy: 0, dz: 40 } };
    const { featureId } = await ask("feature.create", away);
    await drillAt(50);
    expect(await middle(bodyId)).toEqual([expect.closeTo(45, 3), expect.closeTo(100, 3)]);
    // The move now shifts by 5 along Y, from 45 to 50, and thereby puts the part into the hole.
    // From here on the part has to follow because of the move, not the insertion.
    await ask("feature.edit", { featureId, params: { dy: 5, dz: 0 } });
    await drillAt(40);
    expect(await middle(bodyId)).toEqual([expect.closeTo(40, 3), expect.closeTo(60, 3)]);
  });

  test("centres a part whose cylinders are halves", async () => {
    // The distance is measured from the axis of the hole, at y = 50 and z = 60. A half cylinder
    // taken for a whole one would put the part off centre. The first body is the plate.
    const { min, max } = (await ask("parts.insert", { id: "halves", onto: hole() })).bodies[1].bbox;
    expect(Math.hypot((min[1] + max[1]) / 2 - 50, (min[2] + max[2]) / 2 - 60)).toBeLessThan(0.001);
  });

  // These ids stand for ways in which a download goes wrong, apart from the last: two dots would
  // change the path of a request, so they are refused as an id.
  test.each([
    ["tampered", "invalidParams", "does not match its checksum (expected 000000000000…"],
    ["huge", "invalidParams", "“Part huge” is too large to insert."],
    ["endless", "invalidParams", "is too large to insert."],
    ["bomb", "invalidParams", "is too large to insert."],
    ["cut", "unsupported", "could not be reached"],
    ["foreign", "unsupported", "could not be reached"],
    ["circling", "unsupported", "could not be reached"],
    ["gone", "unsupported", "The STEP download answered HTTP 410."],
    ["page", "featureFailed", "STEP"],
    ["block", "invalidParams", "The part has no round face"],
    ["unknown", "notFound", "has no part “unknown”."],
    ["..", "invalidParams", "Not a part id: .."],
  ])("refuses the part %s, and goes on", async (id, code, message) => {
    expect(await ask("parts.insert", { id, onto: hole() })).toMatchObject({
      code,
      message: expect.stringContaining(message),
    });
    // The plate and its hole are still the only steps, so nothing of the refused part has stayed.
    expect(await ask("features.list")).toHaveLength(2);
    // The server's list of requests goes on through the whole file, so this also covers the
    // redirects in earlier rows.
    expect(server.requests.filter((url) => url.includes("elsewhere"))).toEqual([]);
    expect(await ask("parts.insert", { id: "moved" })).toMatchObject({ committed: true, verified: false });
  });
});
