/**
 * Makes random requests, mostly valid ones: for ten minutes by `npm run soak`, and a few whenever the tests run. A
 * failure names its seed, with which `SOAK_SEED=… npm run soak` begins.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";

import { buildHeadless, HeadlessClient, type HeadlessBuild } from "#test/support/program/headless-program.ts";
import { beginProject, beginWithBox, writeFiles } from "#test/support/program/random-project.ts";
import { RandomRequests, type ApiDescription } from "#test/support/program/random-requests.ts";

const IS_SOAK = process.env["npm_lifecycle_event"] === "soak";
const SOAK_MS = 600_000;
const REQUESTS_PER_PROJECT = 60;

/** They say nothing of the model, wait for outside programs, need a folder, or have a share of their own. */
const LEFT_OUT =
  /^(?:api|skills|assistant|slicer|printer|parts|project|viewer|lease)\.|^(?:export\.video|explode\.stepImages|motion\.findLimits|feature\.create)$/u;
const KINDS_LEFT_OUT = new Set(["importStep", "meshSolid", "referenceImage", "decal"]);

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

/** The second program only opens what the first has made, so it remembers nothing of the steps on the way there. */
async function useAtRandom(
  [client, reader]: readonly [HeadlessClient, HeadlessClient],
  api: ApiDescription,
  seed: number,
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
    return { text, project, bodies: await answers("bodies.list"), features: await answers("features.list") };
  };

  const random = new RandomRequests(ask, api, seed);
  const methods = Object.keys(api.methods).filter((method) => !LEFT_OUT.test(method));
  const kinds = Object.keys(api.featureKinds).filter((kind) => !KINDS_LEFT_OUT.has(kind));
  const sensible = IS_SOAK ? await beginProject(ask, random) : await beginWithBox(ask);
  await random.look();
  for (let count = 0; count < REQUESTS_PER_PROJECT; count++) {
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
  const { text, ...before } = await modelOf(ask);
  expect(hasFailed(await read("project.open", { text }))).toBe(false);
  const { text: _, ...after } = await modelOf(read);
  // A busy machine may stop a long step this time and not the time before.
  const wasStopped = JSON.stringify([before, after]).includes("was stopped after");
  expect(wasStopped ? before : after, `Seed ${seed}, opened again`).toEqual(before);
}

it("answers random requests, and opens again what they made", { timeout: SOAK_MS * 2 }, async () => {
  const clients = [startProgram(), startProgram()] as const;
  const api: ApiDescription = Object(await clients[0].ask("api.describe"));
  await writeFiles((method, params) => clients[0].ask(method, params), folder);
  const end = Date.now() + SOAK_MS;
  const first = IS_SOAK ? Number(process.env["SOAK_SEED"] ?? Date.now() % 1e9) : 1;
  let seed = first;
  // oxlint-disable-next-line no-await-in-loop -- the program holds one project
  do await useAtRandom(clients, api, seed++);
  while (IS_SOAK ? Date.now() < end : seed < first + 5);
  console.log(`Seeds ${first} to ${seed - 1}`);
  await Promise.all(clients.map((client) => client.end()));
});
