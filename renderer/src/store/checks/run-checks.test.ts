/*
 * Runs checks of four made-up kinds, one for each way that a run can go: measured from a body, in
 * need of the kernel, failing in a worker, and broken before evaluation. The kinds note each
 * evaluation in one shared list, which is emptied before each test and shows what was evaluated
 * and in which order. Many tests run the same checks twice, passing the first results to the
 * second run, and read from the list what was taken over. The last test uses real kernel bodies in
 * place of scripted ones.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { openBodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { ScriptedKernel, scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { registerCheckKind, type CheckKind, type CheckRunContext } from "./check-kinds.ts";
import { checkError } from "./check-outcome.ts";
import { checkRange, rangeOf, rangeProblem } from "./check-ranges.ts";
import type { CheckRecord } from "./check-record.ts";
import { runCheck, runChecks, summarizeChecks, type CheckRunOptions, type CheckRunResult } from "./run-checks.ts";

/** The kinds of the checks that were evaluated. */
let evaluated: string[] = [];
beforeEach(() => void (evaluated = []));

const volume: CheckKind = {
  kind: "test.volume",
  module: "test",
  label: "Volume",
  hint: "",
  summary: "",
  paramsSchema: {
    type: "object",
    properties: { body: { type: "string" }, max: { type: "number" } },
    required: ["body"],
    additionalProperties: false,
  },
  problem: rangeProblem,
  describe: ({ body }, bodyName) => `volume of ${bodyName(String(body))}`,
  // Naming one body ties the result to that body alone, so it outlives changes to others. The
  // `null` of the kinds below ties it to the whole model.
  dependsOn: ({ body }) => [String(body)],
  cost: "instant",
  fields: [],
  evaluate(params, { evaluation }) {
    evaluated.push("volume");
    const body = evaluation.bodies.find(({ id }) => id === params.body);
    // A run refuses a missing body before it gets here, so NaN is left for a body without a
    // volume.
    return checkRange(body?.volume ?? NaN, rangeOf(params), "mm³");
  },
};

const gap: CheckKind = {
  ...volume,
  kind: "test.gap",
  paramsSchema: {},
  // The inherited `rangeProblem` would refuse the empty parameters that these checks have.
  problem: () => null,
  describe: () => "gap",
  dependsOn: () => null,
  cost: "kernel",
  async evaluate(_params, { kernel }) {
    evaluated.push("gap");
    // Answers with an error instead of throwing. The run marks it as made without the kernel, so
    // that it is asked again once there is one.
    return kernel ? { status: "pass", message: "Wide enough" } : checkError("Needs the CAD kernel.");
  },
};

const mesh: CheckKind = {
  ...gap,
  kind: "test.mesh",
  cost: "worker",
  // Notes the call before it throws, so that the failed attempt is seen in the list. It throws at
  // once rather than giving a rejected promise; the run has to catch both.
  evaluate() {
    evaluated.push("mesh");
    throw new Error("No mesh");
  },
};

const broken: CheckKind = {
  ...gap,
  kind: "test.broken",
  // Fails while the check is inspected, so `evaluate` is not reached.
  dependsOn() {
    throw new Error("Broken");
  },
};

beforeAll(() => {
  for (const kind of [volume, gap, mesh, broken]) registerCheckKind(kind);
});

const check = (id: string, kind: string, fields: Partial<CheckRecord> = {}): CheckRecord => ({
  id,
  kind,
  params: {},
  ...fields,
});
const step = (id: string) => ({ id, name: id, kind: "extrude", suppressed: false });

const context = (fields: Partial<CheckRunContext> = {}): CheckRunContext => ({
  parameters: [],
  evaluation: scriptedResult([step("a"), step("b")]),
  features: [],
  kernel: new ScriptedKernel(),
  bodyName: (id) => id.replace("body:", "the "),
  cancelled: () => false,
  budgetMs: 5000,
  ...fields,
});

/**
 * The schema has no `newer`, but a run lets unknown properties pass. Body a has 6000 mm³, so a
 * limit of 5000 makes the check fail.
 */
const volumeOfA = check("v", "test.volume", { params: { body: "body:a", max: 5000, newer: true } });
/**
 * Dear checks stand before cheap ones, so that the order of the document differs from the order of
 * evaluation.
 */
const all: readonly CheckRecord[] = [
  check("m", "test.mesh"),
  check("g", "test.gap"),
  volumeOfA,
  check("off", "test.gap", { enabled: false }),
  check("u", "test.unknown", { name: "From a newer program" }),
];

const byId = (results: readonly CheckRunResult[]): ReadonlyMap<string, CheckRunResult> =>
  new Map(results.map((result) => [result.id, result]));

it("evaluates the cheap checks first and answers in the order of the document", async () => {
  const heard: string[] = [];
  const options: CheckRunOptions = {
    // Waits go into the same list as evaluations, which shows that each wait comes right before
    // its check.
    beforeBackgroundCheck: async () => void evaluated.push("wait"),
    onResult: ({ id }, done, total) => heard.push(`${id} ${done}/${total}`),
  };
  const results = await runChecks(all, context(), options);
  // Only "g" and "m" wait. The disabled check has the kernel's cost but evaluates nothing.
  expect(evaluated).toEqual(["volume", "wait", "gap", "wait", "mesh"]);
  // An unknown kind counts as instant, hence "u" is second. Equal costs keep the order of the
  // document: "g" before "off". Disabled and unknown checks count towards the progress as well.
  expect(heard).toEqual(["v 1/5", "u 2/5", "g 3/5", "off 4/5", "m 5/5"]);
  expect(results.map(({ id, name, state, outcome }) => [id, name, state, outcome?.message])).toEqual([
    ["m", "Gap", "error", "Could not evaluate: No mesh"],
    ["g", "Gap", "pass", "Wide enough"],
    ["v", "Volume of the a", "fail", "6000 mm³ — needs ≤ 5000 mm³"],
    ["off", "Gap", "disabled", undefined],
    ["u", "From a newer program", "unsupported", 'This app does not know the check kind "test.unknown".'],
  ]);
  // The two errors are the mesh that threw and the kind that is unknown.
  expect(summarizeChecks(results)).toEqual({ total: 5, passed: 1, failed: 1, errors: 2, disabled: 1 });
});

// The rows follow the order of inspection: the schema, the kind's own rule on ranges, then the
// bodies it depends on. In the last row the kind itself throws, which becomes a result too.
it.each<[kind: string, params: CheckRecord["params"], message: string]>([
  ["test.volume", { max: 1 }, "Invalid parameters: params.body: is required"],
  ["test.volume", { body: "body:a" }, "Invalid parameters: params: give min, max or both"],
  ["test.volume", { body: "body:gone", max: 1 }, "A body it refers to no longer exists (body:gone)."],
  ["test.broken", {}, "Could not evaluate: Broken"],
])("tells what keeps a %s check of %j from being evaluated", async (kind, params, message) => {
  expect(await runCheck(check("v", kind, { params }), context())).toMatchObject({
    state: "error",
    outcome: { status: "error", message },
    ms: 0,
  });
  expect(evaluated).toEqual([]);
});

it("stops between two checks when the model has changed", async () => {
  // Turns true by itself once the list has two entries, as if the model had changed at that
  // moment.
  const cancelled = (): boolean => evaluated.length >= 2;
  const results = await runChecks([check("g", "test.gap"), check("m", "test.mesh"), volumeOfA], context({ cancelled }));
  // "v" and "g" run first and fill the list, so the loop ends before "m". The two results still
  // come in the order of the document.
  expect(results.map(({ id }) => id)).toEqual(["g", "v"]);

  evaluated = [];
  // Here the wait itself adds two entries, so the run is cancelled while it waits. It must ask
  // again after the wait, or "g" would still be evaluated.
  const beforeBackgroundCheck = async (): Promise<void> => void evaluated.push("wait", "wait");
  expect(await runChecks(all.slice(0, 2), context({ cancelled }), { beforeBackgroundCheck })).toEqual([]);
});

it("takes over what cannot have changed, under the name of the moment", async () => {
  // It lacks the required body. Its result depends on its parameters alone, so it can be taken
  // over whatever the model is.
  const invalid = check("i", "test.volume");
  const checks = [...all, invalid];
  const first = await runChecks(checks, context());
  evaluated = [];
  const renamed = context({ bodyName: () => "lid" });
  const second = await runChecks(checks, renamed, { previous: byId(first) });
  expect(evaluated).toEqual([]);
  // Disabled checks and unknown kinds are answered afresh each time, which costs no evaluation.
  expect(second.map(({ id, reused }) => [id, reused])).toEqual([
    ["m", true],
    ["g", true],
    ["v", true],
    ["off", undefined],
    ["u", undefined],
    ["i", true],
  ]);
  // The outcome stays, but the name is made anew from the current name of the body.
  expect(second[2]).toEqual({ ...first[2], name: "Volume of lid", ms: 0, reused: true });

  // Body b changes: only who reads it is asked again.
  const evaluation = scriptedResult([step("a"), { ...step("b"), distance: 2 }]);
  // The results passed on were themselves taken over, so a reused result must keep its
  // fingerprint.
  await runChecks(checks, context({ evaluation }), { previous: byId(second) });
  expect(evaluated).toEqual(["gap", "mesh"]);
  // The same check, now enabled: its former result says "disabled" and has no outcome to take
  // over.
  await runChecks([check("off", "test.gap")], context(), { previous: byId(second) });
  expect(evaluated).toEqual(["gap", "mesh", "gap"]);
});

it("asks again for what failed while the kernel was away", async () => {
  const checks = [check("g", "test.gap")];
  const away = await runChecks(checks, context({ kernel: null }));
  // The kernel is still away, so asking again would only give the same error.
  expect((await runChecks(checks, context({ kernel: null }), { previous: byId(away) }))[0]?.reused).toBe(true);
  const back = await runChecks(checks, context(), { previous: byId(away) });
  expect(back[0]?.state).toBe("pass");
  // Only errors are tied to the state of the kernel. A pass stays valid when the kernel goes away.
  expect(await runChecks(checks, context({ kernel: null }), { previous: byId(back) })).toMatchObject([
    { state: "pass", reused: true },
  ]);
});

it("asks again for what failed beside a failing step, once that is mended", async () => {
  const checks = [check("m", "test.mesh"), volumeOfA];
  const { evaluation } = context();
  // The bodies stay the same and only the list of failed steps differs, so the fingerprints alone
  // would not tell the two models apart.
  const failing = context({ evaluation: { ...evaluation, errors: { c: "Missing reference" } } });
  const before = await runChecks(checks, failing);
  evaluated = [];
  await runChecks(checks, failing, { previous: byId(before) });
  expect(evaluated).toEqual([]);
  await runChecks(checks, context(), { previous: byId(before) });
  // The mesh check came to an error, which the failing step may have caused. The volume check
  // measured its body and failed on the limit, so its result holds.
  expect(evaluated).toEqual(["mesh"]);
});

/** As a kernel sees it that has just started. */
async function firstBodyOfKernel(height: number): Promise<CheckRunContext> {
  const workshop = await openBodyWorkshop();
  const box = workshop.body("body:a", solidMaker(workshop.oc).box([10, 10, height]));
  const { body } = workshop.results.resultOf(box, "final", new Map([[box.id, box]]), true);
  return context({ evaluation: { ...EMPTY_EVALUATION, bodies: [body] } });
}

// Both bodies have the same id. Their volumes are 10 × 10 × 20 = 2000 and 10 × 10 × 60 = 6000 mm³
// against a limit of 5000, so a result wrongly taken over would read "pass" twice.
it("does not take a body of a restarted kernel for one of the kernel before", async () => {
  const before = await runChecks([volumeOfA], await firstBodyOfKernel(20));
  const after = await runChecks([volumeOfA], await firstBodyOfKernel(60), { previous: byId(before) });
  expect([...before, ...after].map(({ state }) => state)).toEqual(["pass", "fail"]);
});
