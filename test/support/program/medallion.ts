/*
 * Takes one medallion through the agent's requests from sketch to STL file, checking volumes on
 * the way and leaving the last word to two outside programs. Each request uses ids that an earlier
 * one answered, so their order is fixed. The caller supplies the client, which makes the same run
 * usable over different connections.
 */
import { expect } from "vitest";

import { greyPng } from "../files/grey-png.ts";
import { judgedFile, runJudge } from "../judges/run-judge.ts";

/** Answers the result, or what the client is told instead. */
type Ask = (method: string, params?: object) => Promise<unknown>;

/** A rosette with a few specks. */
const rosette = (x: number, y: number): number =>
  (x * 7 + y * 13) % 211 === 0
    ? 255
    : 90 + 60 * Math.cos(Math.hypot(x - 50, y - 50) / 4) * Math.cos(3 * Math.atan2(y - 50, x - 50));

/** An agent carves a picture within a sketched circle, joins it to a plate, and has outside programs judge the file. */
export async function makeMedallion(client: Ask): Promise<void> {
  // Turns a refusal, which the client returns as a value with a `code`, into a thrown error.
  // `Object` keeps `in` from throwing on an answer that is no object.
  const ask = async (method: string, params: object) => {
    const answer = Object(await client(method, params));
    if ("code" in answer) throw new Error(`${method}: ${answer.message}`);
    return answer;
  };
  const plane = { kind: "plane", plane: "XY" };
  const circle = { kind: "circle", cx: 0, cy: 0, radius: 14 };
  const { featureId } = await ask("feature.create", { kind: "sketch", params: { plane, profiles: [circle] } });
  const data = greyPng(101, 101, rosette).toString("base64");
  // 30 mm wide from -15, the picture is centred on the sketched circle and reaches 1 mm beyond its
  // radius of 14.
  const source = { type: "heightmap", data, widthMm: 30, at: [-15, -15], minHeight: 2, maxHeight: 5 };
  const { reliefId, bodyId } = await ask("relief.create", {
    name: "Rosette",
    outline: { featureId },
    px: 0.3,
    base: 1,
    source,
  });
  // One pixel in 211 is a speck, about 48 of 10,201. The circle covers some 68 % of the picture,
  // which leaves about 33.
  expect((await ask("relief.clean", { reliefId, spikes: 0.6, edgeBand: 0.6 })).spikesRemoved).toBeGreaterThan(20);
  const smooth = await ask("relief.denoise", { reliefId });
  const path = [
    [-8, -3],
    [0, 4],
    [8, -3],
  ];
  const carved = await ask("relief.gouge", { reliefId, path, width: 2, depth: 0.5 });
  // The path is about 21 mm long; at 2 mm wide and 0.5 deep that is at most some 21 mm³, of which
  // 10 must be gone.
  expect(carved.volumeMm3).toBeLessThan(smooth.volumeMm3 - 10);

  const box = { shape: "box", width: 40, depth: 40, height: 1 };
  const plate = await ask("feature.create", { kind: "primitive", params: box });
  const joined = await ask("mesh.boolean", { add: [bodyId, `body:${plate.featureId}`] });
  expect(joined.hidden).toEqual([bodyId]);
  // The plate's millimetre lies within the medallion where that stands on it.
  expect(joined.volumeMm3 / (carved.volumeMm3 + 1600 - Math.PI * 14 ** 2)).toBeCloseTo(1, 2);

  const exported = await Promise.all([bodyId, joined.bodyId].map((id) => ask("export.stl", { bodyIds: [id] })));
  for (const stl of exported) {
    const file = judgedFile("medallion.stl", Buffer.from(stl.data, "base64"));
    const report = runJudge("admesh", file);
    expect(report).toMatch(/Number of parts\s+:\s+1\s/u);
    expect(report).toMatch(/Total disconnected facets\s+:\s+0\s+0\s/u);
    expect(report).toMatch(/Facets added\s+:\s+0\s+Facets reversed\s+:\s+0\s/u);
    expect(runJudge("prusa-slicer", "--info", file)).toContain("manifold = yes");
  }
}
