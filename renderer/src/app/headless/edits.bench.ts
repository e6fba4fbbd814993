/*
 * Measures how long edits of a finished knob take beside a change to its first step, and how long
 * building it anew takes beside FreeCAD. One client and one knob serve all the tests, so each test
 * finds the model as the one before left it, and their order matters. The median taken during
 * setup is the reference for the later comparisons, except the one with FreeCAD, which takes turns
 * with a Python process.
 */
import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { afterAll, beforeAll, expect, it } from "vitest";

import { modelKnob } from "#test/headless/parts/knob.ts";
import { Modeller } from "#test/headless/parts/part.ts";
import { inTurns } from "#test/support/bench/in-turns.ts";
import { report } from "#test/support/bench/report.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";

let build: HeadlessBuild;
let client: HeadlessClient;
/** The time of a change to the knob's first step. */
let rebuild: number;

/** In milliseconds; the requests are made one after the other. */
async function medianTime(method: string, requests: readonly object[]): Promise<number> {
  const times: number[] = [];
  for (const params of requests) {
    const start = performance.now();
    // oxlint-disable-next-line no-await-in-loop -- each builds on the one before
    const answer = await client.ask(method, params);
    // The clock stops before the checks, so their cost isn't counted. A refused or failed edit
    // would be quick and look like a good time, hence the checks.
    times.push(performance.now() - start);
    expect(answer).toMatchObject({ committed: true });
    expect(Object(answer).errors).toEqual({});
  }
  // The middle of the sorted times: five give index 5 >> 1 = 2, the third smallest. An even count
  // takes the upper of the two middle ones, and no requests at all give NaN.
  return times.toSorted((a, b) => a - b)[times.length >> 1] ?? NaN;
}

const valuesOf = (parameterId: string, values: readonly number[]) => values.map((value) => ({ parameterId, value }));

beforeAll(async () => {
  build = buildHeadless();
  client = new HeadlessClient(build.program);
  await modelKnob(new Modeller(client));
  rebuild = await medianTime("parameter.edit", valuesOf("height", [15, 16, 17]));
}, 300_000);
afterAll(async () => {
  await client.end();
  build.remove();
});

/**
 * Without an aim, the spread of undefined adds no key.
 */
const againstRebuild = (what: string, ours: number, limit: number, aim?: number) =>
  report({ what, ours, reference: rebuild, referenceIs: "its first step changed", limit, ...(aim && { aim }) });

async function volumeAt(height: number): Promise<number> {
  const { bodies } = Object(await client.ask("parameter.edit", { parameterId: "height", value: height }));
  return bodies[0].volume;
}

it.skipIf(lacksJudge("freecad-python3"))("builds a fluted knob anew beside FreeCAD", async () => {
  const freecad = spawn("/usr/bin/python3", ["-B", "test/support/judges/fluted-knob.py"], {
    stdio: ["pipe", "pipe", "inherit"],
  });
  const volumes = createInterface({ input: freecad.stdout })[Symbol.asyncIterator]();
  const volumeInFreecad = async (height: number): Promise<number> => {
    // One height goes out per line and one line is read back for it, so a call has to finish
    // before the next one starts.
    freecad.stdin.write(`${height}\n`);
    return Number((await volumes.next()).value);
  };
  // Both must agree on the volume before their times mean anything. This first exchange also waits
  // until Python has started, which keeps its start out of the measurement.
  expect(await volumeAt(18)).toBeCloseTo(await volumeInFreecad(18), 3);
  // Each side counts for itself, so both go through 18.5, 19, 19.5 and so on, however the turns
  // fall.
  let [height, heightInFreecad] = [18, 18];
  const { ours, reference } = await inTurns(
    () => volumeAt((height += 0.5)),
    () => volumeInFreecad((heightInFreecad += 0.5)),
  );
  freecad.stdin.end();
  report({ what: "headless: a fluted knob built anew", ours, reference, referenceIs: "FreeCAD", limit: 1.6 });
});

it("changes the last step of a fluted knob without building it anew", async () => {
  const ours = await medianTime("parameter.edit", valuesOf("depth", [7, 6, 5, 4, 3]));
  againstRebuild("headless: the last step of a knob changed", ours, 1 / 5, 150);
});

it("renames without building anything", async () => {
  const names = ["one", "two", "three", "four", "five"];
  const [sketch] = Object(await client.ask("features.list"));
  const steps = names.map((name) => ({ featureId: sketch.id, name }));
  againstRebuild("headless: the first step of a knob renamed", await medianTime("feature.rename", steps), 1 / 20);
  // Each request finds the parameter by the name that the one before gave it: "height" becomes
  // "one", then "one" becomes "two". Afterwards "height" is gone, so tests that need it must come
  // earlier.
  const parameters = names.map((name, index) => ({ parameterId: names[index - 1] ?? "height", name }));
  againstRebuild("headless: a parameter of a knob renamed", await medianTime("parameter.edit", parameters), 1 / 20);
});
