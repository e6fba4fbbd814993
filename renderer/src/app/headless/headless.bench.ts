/*
 * Times the headless program as a client sees it: from its start to a greeting, from its start to
 * a first solid, and for a parameter change in a loaded bracket. The program is built once for all
 * the tests, while each test starts its own clients. The shortest of several runs is reported
 * against a yardstick.
 */
import { afterAll, beforeAll, expect, it } from "vitest";

import { BRACKET } from "#test/headless/parts/bracket.ts";
import { modelPart } from "#test/headless/parts/part.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

let build: HeadlessBuild;

beforeAll(() => {
  build = buildHeadless();
});
afterAll(() => build.remove());

/** The shortest time, in milliseconds: whatever else the machine does only adds to it. */
async function best(runs: number, run: (index: number) => Promise<number>): Promise<number> {
  // With no runs, Math.min would give Infinity.
  const times: number[] = [];
  // oxlint-disable-next-line no-await-in-loop -- they would slow one another down
  for (let index = 0; index < runs; index += 1) times.push(await run(index));
  return Math.min(...times);
}

it("greets and makes a first solid soon after its start", async () => {
  // Each run starts a new program, so loading is part of every time. Ending it comes after the
  // clock has stopped.
  const greeting = await best(5, async () => {
    const start = performance.now();
    const client = new HeadlessClient(build.program);
    await client.ask("api.hello");
    const ms = performance.now() - start;
    await client.end();
    return ms;
  });
  const firstSolid = await best(5, async () => {
    const start = performance.now();
    const client = new HeadlessClient(build.program);
    const square = { kind: "rectangle", x: 0, y: 0, width: 20, height: 10 };
    const plane = { kind: "plane", plane: "XY" };
    const sketch = await client.ask("feature.create", { kind: "sketch", params: { plane, profiles: [square] } });
    const profile = { kind: "sketch", featureId: Object(sketch).featureId };
    const solid = await client.ask("feature.create", { kind: "extrude", params: { profile, distance: 3 } });
    const ms = performance.now() - start;
    // 20 × 10 × 3 = 600, which proves that a real solid came back and not just a quick answer.
    expect(solid).toMatchObject({ bodies: [{ volume: 600 }] });
    await client.end();
    return ms;
  });
  reportAgainstYardstick("headless: start to greeting", greeting, 300);
  reportAgainstYardstick("headless: start to first solid", firstSolid, 1500);
});

it("changes a parameter of a bracket while one looks on", async () => {
  const client = new HeadlessClient(build.program);
  await modelPart(client, BRACKET);
  // One client stays open for all nine runs, so neither its start nor the modelling of the bracket
  // is counted.
  const change = await best(9, async (index) => {
    const start = performance.now();
    // The lengths run from 90 to 98, so no run repeats the value of the one before.
    const answer = await client.ask("parameter.edit", { parameterId: "length", value: 90 + index });
    const ms = performance.now() - start;
    expect(answer).toMatchObject({ committed: true, errors: {} });
    return ms;
  });
  await client.end();
  reportAgainstYardstick("headless: a parameter of a bracket changed", change, 150);
});
