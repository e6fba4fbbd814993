/**
 * Makes random requests, mostly valid ones: for ten minutes by `npm run soak`, and a few whenever the tests run. A
 * failure names its seed, with which `SOAK_SEED=… npm run soak` begins.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";

import { buildHeadless, HeadlessClient, type HeadlessBuild } from "../support/program/headless-program.ts";
import { beginProject, beginWithBox, writeFiles } from "../support/program/random-project.ts";
import { RandomRequests, type ApiDescription } from "../support/program/random-requests.ts";
import { expectSameModel, rebuiltModel, wasStopped } from "../support/program/rebuilt-model.ts";

const IS_SOAK = process.env["npm_lifecycle_event"] === "soak";
const SOAK_MS = 600_000;
const REQUESTS_PER_PROJECT = 60;
const CHANGES_BACK = 4;
const MOST_UNDONE = 6;

/** They say nothing of the model, wait for outside programs, need a folder, or have a share of their own. */
const LEFT_OUT =
  /^(?:api|skills|assistant|slicer|printer|parts|project|viewer|lease)\.|^(?:export\.video|explode\.stepImages|motion\.findLimits|feature\.create)$/u;
const KINDS_LEFT_OUT = new Set(["importStep", "meshSolid", "referenceImage", "decal"]);

type Ask = (method: string, params?: object) => Promise<unknown>;

let build: HeadlessBuild;
/** Exports go to files of any name. */
const folder = mkdtempSync(join(tmpdir(), "korvath-soak-"));
beforeAll(() => {
  build = buildHeadless();
});
afterAll(() => {
  build.remove();
  rmSync(folder, { recursive: true });
});

const startProgram = () => new HeadlessClient(build.program, [], folder);

const hasFailed = (answer: unknown): boolean => "code" in Object(answer) && "message" in Object(answer);

/** Whatever the program has told on the side, but for steps that took too long. */
const crashesOf = ({ log }: HeadlessClient): string =>
  log.replaceAll(/^The CAD kernel stopped a computation.*\n/gmu, "");

/** Gives some steps other values and then their own again. */
async function changeAndChangeBack(ask: Ask, random: RandomRequests, seed: number, end: number): Promise<void> {
  let before = await rebuiltModel(ask);
  for (let count = 0; count < CHANGES_BACK && Date.now() < end; count++) {
    const { id: featureId, params } = random.pick(before.steps) ?? {};
    const changed = random.varied(params, 0.1);
    // oxlint-disable no-await-in-loop -- each change is of what the one before has left
    if (hasFailed(await ask("feature.edit", { featureId, params: changed }))) continue;
    const between = await rebuiltModel(ask);
    await ask("feature.edit", { featureId, params });
    const after = await rebuiltModel(ask);
    // oxlint-enable no-await-in-loop
    if (wasStopped(between)) return;
    expectSameModel(after, before, `Seed ${seed}: ${featureId} changed to ${JSON.stringify(changed)} and back`);
    before = after;
  }
}

/** The second program only opens what the first has made, so it remembers nothing of the steps on the way there. */
async function useAtRandom(
  [client, reader]: readonly [HeadlessClient, HeadlessClient],
  api: ApiDescription,
  seed: number,
  end: number,
): Promise<void> {
  const asking =
    (program: HeadlessClient) =>
    async (method: string, params: object = {}) => {
      const answer = Object(await program.ask(method, params));
      const faults = [answer.code === "internal" ? answer.message : "", crashesOf(program)].filter(Boolean);
      expect(faults, `Seed ${seed}: ${method} ${JSON.stringify(params)}`).toEqual([]);
      return answer;
    };
  const [ask, read] = [asking(client), asking(reader)];
  /** All that a project file holds and the kernel makes of it. */
  const modelOf = async (answers: typeof ask) => {
    const { text } = await answers("project.save");
    const { modifiedAt: _, ...project } = JSON.parse(text);
    return { text, project, ...(await rebuiltModel(answers)) };
  };

  const random = new RandomRequests(ask, api, seed);
  const methods = Object.keys(api.methods).filter((method) => !LEFT_OUT.test(method));
  const kinds = Object.keys(api.featureKinds).filter((kind) => !KINDS_LEFT_OUT.has(kind));
  const sensible = IS_SOAK ? await beginProject(ask, random) : await beginWithBox(ask);
  await random.look();
  for (let count = 0; count < REQUESTS_PER_PROJECT && Date.now() < end; count++) {
    const choice = random.random();
    const other = random.pick(methods) ?? "";
    let request: readonly [method: string, params: unknown] = [other, random.paramsOf(other)];
    const model = random.pick(sensible);
    if (choice < 0.25) request = ["feature.create", random.newStep(random.pick(kinds) ?? "")];
    else if (choice < 0.45) request = ["feature.edit", random.changedStep()];
    else if (choice < 0.65 && model) request = [model[0], random.varied(model[1])];
    const [method, params] = request;
    // oxlint-disable no-await-in-loop -- each request is about what the one before has left
    const answer = await ask(method, Object(params));
    if (api.methods[method]?.kind === "command" && !hasFailed(answer)) await random.look();
    // oxlint-enable no-await-in-loop
  }

  await ask("transaction.commit");
  await ask("transaction.cancel");
  await changeAndChangeBack(ask, random, seed, end);
  const { text, ...before } = await modelOf(ask);
  expect(hasFailed(await read("project.open", { text }))).toBe(false);
  const { text: _, ...after } = await modelOf(read);
  const isComparable = !wasStopped(before) && !wasStopped(after);
  expect(isComparable ? after : before, `Seed ${seed}, opened again`).toEqual(before);

  let undone = 0;
  // oxlint-disable no-await-in-loop
  while (undone < MOST_UNDONE && Date.now() < end && !hasFailed(await ask("history.undo"))) undone++;
  for (let count = 0; count < undone; count++) await ask("history.redo");
  // oxlint-enable no-await-in-loop
  expectSameModel(await rebuiltModel(ask), before, `Seed ${seed}, ${undone} steps undone and done again`);
}

it("answers random requests, and opens again what they made", { timeout: SOAK_MS * 2 }, async () => {
  const clients = [startProgram(), startProgram()] as const;
  const api: ApiDescription = Object(await clients[0].ask("api.describe"));
  await writeFiles((method, params) => clients[0].ask(method, params), folder);
  const end = Date.now() + SOAK_MS;
  const first = IS_SOAK ? Number(process.env["SOAK_SEED"] ?? Date.now() % 1e9) : 1;
  let seed = first;
  // oxlint-disable-next-line no-await-in-loop -- the program holds one project
  do await useAtRandom(clients, api, seed++, end);
  while (IS_SOAK ? Date.now() < end : seed < first + 5);
  console.log(`Seeds ${first} to ${seed - 1}`);
  await Promise.all(clients.map((client) => client.end()));
});
