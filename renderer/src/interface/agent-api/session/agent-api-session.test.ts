/*
 * Drives one document through clients of the agent API and checks what a session answers, commits
 * and leaves behind. Each test starts with a sketch and a plate extruded from it, open in a store
 * with a scripted kernel, and with a client of its own. Refusals come back as answers with a
 * `code`, so they are compared like results. The clock is faked, which lets the lease test pass
 * minutes at once; the edit lease lives outside the document and is cleared after each test.
 */
import { afterEach, beforeAll, beforeEach, expect, it, test, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { KernelTimeoutError } from "#kernel/client/kernel-timeout-error.ts";
import { acquireLease, currentLease, editLeaseStore, requestLeaseStop } from "#store/edit-lease.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ApiClient, openDocument, OUTSIDE_AGENT, type TestDocument } from "#test/support/program/api-client.ts";

import { agentApiModule } from "../agent-api-module.ts";

const outline = sketchStep("feature-sketch-1", rectangle([0, 0], 20, 10));
const plate = extrudeStep("feature-extrude-2", "feature-sketch-1", { distance: 3 });
const rename = { featureId: plate.id, name: "Board" };

const LEASE_METHODS = ["lease.get", "lease.acquire", "lease.release"];

let document: TestDocument;
let client: ApiClient;
const state = () => document.store.getState();
const plateName = (): string | undefined => state().features.at(-1)?.name;
const after = (milliseconds: number): unknown => vi.advanceTimersByTime(milliseconds);

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
});
beforeEach(async () => {
  // Only timeouts and the date are faked; promises go on by themselves, so requests can still be
  // awaited.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  document = await openDocument([outline, plate]);
  client = new ApiClient(document);
});
afterEach(() => {
  client.session.dispose();
  editLeaseStore.setState({ lease: null });
  vi.useRealTimers();
});

// Covers names that a plain object inherits, such as `constructor`, which a careless lookup would
// find. Params of null count as an empty object, so the complaint there is about the missing
// `featureId`, not about the type.
test.each<[string, unknown, object]>([
  ["lease.hold", {}, { code: "methodNotFound", details: { candidates: LEASE_METHODS } }],
  ["constructor", {}, { code: "methodNotFound", message: 'Unknown method "constructor"' }],
  ["__proto__", {}, { code: "methodNotFound" }],
  ["feature.rename", null, { code: "invalidParams", message: "feature.rename: params.featureId: is required" }],
  [
    "feature.rename",
    [rename],
    { code: "invalidParams", details: { problems: ["params: expected object, got array"] } },
  ],
  ["feature.rename", { ...rename, constructor: 1 }, { code: "invalidParams" }],
  ["feature.rename", { ...rename, featureId: "gone" }, { code: "notFound", details: { candidates: [{}, {}] } }],
  ["feature.rename", { ...rename, expectedRevision: 7 }, { code: "conflict", details: { revision: 0 } }],
  ["project.save", { path: "/part.orvk" }, { code: "permissionDenied", hint: expect.stringContaining("in-app") }],
])("refuses %s with %j and changes nothing", async (method, params, refusal) => {
  const { features } = state();
  expect(await client.call(method, params)).toMatchObject(refusal);
  // Revision 0 and no lease: a refused write neither counts as a change nor keeps others out.
  expect([client.session.documentRevision, currentLease()]).toEqual([0, null]);
  expect(state().features).toBe(features);
});

it("names every method to a client that knows none", async () => {
  const { methods } = Object(await client.call("api.hello"));
  expect(methods).toEqual(expect.arrayContaining([...LEASE_METHODS, "feature.create"]));
  // No method begins with `faeture.`, so the whole list is offered, where `lease.hold` above gets
  // just the lease methods.
  expect(await client.call("faeture.create")).toMatchObject({ details: { candidates: methods } });
});

it("does only what its host allows", async () => {
  const reader = new ApiClient(document, { ...OUTSIDE_AGENT, capabilities: new Set(["document.read"]) });
  expect(await reader.call("feature.rename", rename)).toEqual({
    code: "permissionDenied",
    message: '"feature.rename" needs capability document.write',
  });
  expect(await reader.call("feature.get", { featureId: plate.id })).toMatchObject({ name: plate.name });
});

it.each([
  [9.524999999999999, 9.525],
  [3.5527136788e-15, 0],
])("tells %d without what computing in binary adds", async (distance, told) => {
  document = await openDocument([outline, { ...plate, distance }]);
  const { params } = Object(await new ApiClient(document).call("feature.get", { featureId: plate.id }));
  expect(params.distance).toBe(told);
  // Only the answer is rounded; the document keeps the exact number.
  expect(state().features.at(-1)).toMatchObject({ distance });
});

it("runs requests one after the other, whatever becomes of them", async () => {
  // Asked without waiting in between. The third expects revision 1, which holds only if the first
  // has been committed and the refused second has not counted; the last must then read the third's
  // name.
  const answers = [
    client.ask("feature.rename", rename),
    client.call("feature.rename", { featureId: "gone", name: "Shelf" }),
    client.ask("feature.rename", { ...rename, name: "Shelf", expectedRevision: 1 }),
    client.ask("feature.get", { featureId: plate.id }),
  ];
  expect(await Promise.all(answers)).toMatchObject([
    { committed: true, revision: 1 },
    { code: "notFound" },
    { committed: true, revision: 2 },
    { name: "Shelf" },
  ]);
});

it("counts changes of the document, and nothing else", async () => {
  // Selecting leaves the revision at 0, suppressing makes it 1 and undoing makes it 2: undo is one
  // more change, not a way back to the former number.
  await client.call("selection.set", { items: [{ kind: "feature", featureId: plate.id }] });
  state().setSuppressed(plate.id, true);
  await client.call("history.undo");
  expect(await client.call("document.get")).toMatchObject({ revision: 2, canUndo: false, canRedo: true, bodyCount: 1 });
});

it("keeps a lease that was asked for until the client falls silent, however long a request takes", async () => {
  const status = { held: true, mine: true, holder: "external", stopping: false };
  expect(await client.call("lease.acquire", { label: `  ${"x".repeat(70)}` })).toMatchObject({
    ...status,
    label: `External agent: ${"x".repeat(60)}`,
  });
  // 59 s of silence, then a request that takes 600 s, then 59.999 s of silence: the lease
  // survives, since the wait starts anew when a request ends and doesn't run during one.
  after(59_000);
  const renamed = client.ask("feature.rename", rename);
  await everybodyReacted();
  after(600_000);
  await document.kernel.finishAll();
  expect(await renamed).toMatchObject({ committed: true });
  after(59_999);
  expect(await client.call("lease.get")).toMatchObject(status);

  // An open transaction stretches the wait to two minutes. The refused release is a request too,
  // so the count starts again from it: still held after 119 999 ms, gone one millisecond later.
  await client.call("transaction.begin");
  after(119_999);
  expect(await client.call("lease.release")).toMatchObject({
    code: "transactionState",
    message: "A transaction is open",
  });
  after(119_999);
  expect(currentLease()).not.toBeNull();
  after(1);
  // Silence costs the client its lease but not its open transaction.
  expect([currentLease(), client.session.transactionOpen]).toEqual([null, true]);
  // The next write takes a lease again, now with the standard label, since the one asked for is
  // gone. It belongs to the transaction and ends with it.
  await client.call("feature.rename", rename);
  expect(await client.call("lease.get")).toMatchObject({ held: true, mine: true, label: "External agent" });
  await client.call("transaction.cancel");
  expect(currentLease()).toBeNull();
});

it("lets one agent write at a time", async () => {
  // Handed over through a function, so that setting the id later reaches a client that already
  // exists.
  const turn: { leaseId: string | null } = { leaseId: null };
  const assistant = new ApiClient(document, {
    ...OUTSIDE_AGENT,
    lease: { kind: "assistant", leaseId: () => turn.leaseId },
  });
  const template = new ApiClient(document, { server: "app", capabilities: OUTSIDE_AGENT.capabilities });
  expect(await assistant.call("feature.rename", rename)).toMatchObject({
    code: "busy",
    message: "No assistant turn is running in the app",
  });
  turn.leaseId = acquireLease({ holder: "assistant", label: "Assistant" })?.id ?? null;
  const refusal = { code: "busy", details: { lease: { holder: "assistant", label: "Assistant" } } };
  expect(await client.call("feature.rename", rename)).toMatchObject(refusal);
  expect(await client.call("lease.acquire")).toMatchObject(refusal);
  expect(await template.call("feature.rename", rename)).toMatchObject(refusal);
  // Releasing what another holds is no error; the answer shows that it is still held.
  expect(await client.call("lease.release")).toMatchObject({ held: true, mine: false });
  expect(await client.call("feature.get", { featureId: plate.id })).toMatchObject({ name: plate.name });

  expect(await assistant.call("feature.rename", rename)).toMatchObject({ committed: true });
  expect(await assistant.call("lease.get")).toMatchObject({ mine: true, holder: "assistant" });
  // The assistant's selection is kept apart: it reads back what it set, while the user's selection
  // stays empty.
  await assistant.call("selection.set", { items: [{ kind: "body", bodyId: "body:feature-extrude-2" }] });
  expect([await assistant.call("selection.get"), state().selection]).toEqual([
    [{ kind: "body", bodyId: "body:feature-extrude-2" }],
    [],
  ]);
});

it("forgets what the client staged and asked for when the user stops it", async () => {
  const onStop = vi.fn<() => void>();
  const stoppable = new ApiClient(document, { ...OUTSIDE_AGENT, lease: { kind: "external", label: "Script", onStop } });
  await stoppable.call("transaction.begin");
  // One request is at work and one waits when the stop comes. The first finds its transaction
  // gone, the second never begins, hence the two codes.
  const running = stoppable.ask("feature.rename", rename);
  await everybodyReacted();
  const waiting = stoppable.call("feature.rename", rename);
  requestLeaseStop();
  expect([await running, await waiting]).toMatchObject([{ code: "transactionState" }, { code: "cancelled" }]);
  expect([onStop.mock.calls.length, currentLease(), plateName()]).toEqual([1, null, plate.name]);
  expect(await stoppable.call("transaction.commit")).toMatchObject({ code: "transactionState" });
});

it("changes no project that the user has opened while the request was waiting", async () => {
  const { features } = state();
  // `waiting` was asked for before the switch and may mean steps of the former project, so it is
  // cancelled. The rename sent afterwards goes through, though the steps loaded are the very same
  // list.
  const running = client.ask("feature.edit", { featureId: plate.id, params: { distance: 5 } });
  const waiting = client.ask("feature.rename", rename);
  await everybodyReacted();
  state().loadDocument(features);
  const answers = client.call("feature.rename", { ...rename, name: "Lid" });
  expect(await waiting).toMatchObject({ code: "cancelled" });
  await running;
  expect(await answers).not.toHaveProperty("code");
  expect(plateName()).toBe("Lid");

  // Here the client itself changes the project, so what it sent next is meant for the new one.
  const opened = client.ask("project.new");
  const next = client.call("parameter.create", { name: "wall", value: 2 });
  expect([await opened, await next]).not.toContainEqual(expect.objectContaining({ code: "cancelled" }));
});

it("commits nothing that was still computed when the user stopped the client", async () => {
  // The stop comes while the kernel still computes, so the result arrives after it and must be
  // thrown away. Stopping doesn't bar the client: its next request works.
  const running = client.ask("feature.rename", rename);
  await everybodyReacted();
  requestLeaseStop();
  await document.kernel.finishAll();
  expect([await running, plateName()]).toMatchObject([{ code: "cancelled" }, plate.name]);
  expect(await client.call("feature.rename", rename)).toMatchObject({ committed: true });
});

test.each<[string, (document: TestDocument) => unknown, object]>([
  [
    "fails",
    ({ kernel }) => kernel.finish(new Error("Out of memory")),
    { code: "internal", message: "CAD kernel failed: Out of memory" },
  ],
  [
    "takes too long",
    ({ kernel }) => kernel.finish(new KernelTimeoutError("evaluating the document", 5000)),
    { code: "kernelTimeout", details: { committed: false } },
  ],
  ["is stopped by the user", ({ store }) => store.getState().cancelKernelWork(), { code: "cancelled" }],
])("tells when the kernel %s, and changes nothing", async (_what, happen, refusal) => {
  const answer = client.ask("feature.rename", rename);
  await everybodyReacted();
  await happen(document);
  expect(await answer).toMatchObject(refusal);
  expect([plateName(), currentLease()]).toEqual([plate.name, null]);
});

it("waits for a kernel that is loading, and reads what needs none when it has failed", async () => {
  const status = { progress: null, loadMs: null };
  // A request that needs bodies waits for a loading kernel instead of failing.
  document.kernel.setStatus({ status: "loading", message: "Loading CAD kernel…", ...status });
  const bodies = client.call("bodies.list");
  await everybodyReacted();
  document.kernel.becomeReady();
  expect(await bodies).toHaveLength(1);

  // After a failure there is nothing left to wait for: both requests that need the kernel are
  // refused, while `document.get` still answers and reports the status.
  document.kernel.setStatus({ status: "error", message: "No memory", ...status });
  expect(await client.call("bodies.list")).toEqual({ code: "internal", message: "No memory" });
  expect(await client.call("feature.rename", rename)).toMatchObject({ message: "CAD kernel unavailable: No memory" });
  expect(await client.call("document.get")).toMatchObject({ kernel: { status: "error", message: "No memory" } });
});
