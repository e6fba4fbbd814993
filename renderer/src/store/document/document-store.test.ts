/*
 * Drives a complete document store through its public actions against a scripted kernel, which
 * answers when a test calls `finishAll`. Edits change the document at once, while bodies follow
 * with the kernel's answer, so a test can look at the state in between. The tests cover undo and
 * redo, rollback, refused edits, expressions, selection and added slices. Each one starts from a
 * new store with the steps a, b and c, whose evaluation is still outstanding.
 */
import fc from "fast-check";
import { beforeAll, beforeEach, expect, it, test } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { acquireLease, releaseLease, runUnderLease } from "#store/edit-lease.ts";
import { setNotifier } from "#store/notices.ts";
import { everybodyReacted, ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import type { DocumentState, FeaturePatch } from "./document-state.ts";
import { createDocumentStore, type DocumentStore } from "./document-store.ts";
import { defineStoreSlice } from "./store-slice.ts";

beforeAll(registerDocumentModel);

/**
 * `fields` is spread last, so it can replace the defaults as well as add to them.
 */
const step = (id: string, fields: Partial<FeatureRecord> = {}): FeatureRecord => ({
  id,
  name: id,
  kind: "testStep",
  suppressed: false,
  ...fields,
});

const [a, b, c, d] = [step("a"), step("b"), step("c"), step("d")];

/**
 * Replaced before each test and again in each run of the property test; the helpers below read the
 * variables when called, so they follow the replacement.
 */
let kernel: ScriptedKernel;
let store: DocumentStore;
const state = (): DocumentState => store.getState();
const ids = (): string =>
  state()
    .features.map(({ id }) => id)
    .join("");
/**
 * Drops the prefix so that bodies compare directly with `ids`: "body:a" and "body:c" give "ac".
 */
const bodyIds = (): string =>
  state()
    .evaluation.bodies.map(({ id }) => id.replace("body:", ""))
    .join("");

beforeEach(() => {
  kernel = new ScriptedKernel();
  store = createDocumentStore();
  store.getState().attachKernel(kernel);
  store.getState().loadDocument([a, b, c]);
});

it("goes through edits, undo, redo and rollback, and shows what the kernel makes of each", async () => {
  await kernel.finishAll();
  expect(bodyIds()).toBe("abc");
  // Held on to for an identity check: after adding d and deleting b, the body of a must still be
  // this very object.
  const [firstBody] = state().evaluation.bodies;
  state().addFeature(d);
  expect(state()).toMatchObject({ evaluationPending: true, selection: [{ kind: "feature", featureId: "d" }] });
  await kernel.finishAll();
  state().deleteFeature("b");
  await kernel.finishAll();
  expect(bodyIds()).toBe("acd");
  expect(state().evaluation.bodies[0]).toBe(firstBody);

  // No `finishAll` follows these steps, so the bodies must come from results the store already
  // has. The third undo and the third redo find nothing left and must change nothing.
  state().undo();
  state().undo();
  expect([ids(), bodyIds(), state().history]).toEqual(["abc", "abc", { canUndo: false, canRedo: true }]);
  state().undo();
  state().redo();
  state().redo();
  state().redo();
  expect([ids(), bodyIds(), state().history]).toEqual(["acd", "acd", { canUndo: true, canRedo: false }]);

  // The bar stands before c in "acd", which leaves a alone active. A step added now goes in at the
  // bar and not at the end, which is why b yields "abcd" with the bodies "ab".
  state().setRollback("c");
  await kernel.finishAll();
  expect([ids(), bodyIds()]).toEqual(["acd", "a"]);
  state().addFeature(b);
  await kernel.finishAll();
  expect([ids(), bodyIds(), state().rollbackBefore]).toEqual(["abcd", "ab", "c"]);
  // The bar cannot stay at a deleted step, so it moves to the next one, d. The active steps remain
  // a and b, and no further request is due.
  state().deleteFeature(["c"]);
  expect(state().rollbackBefore).toBe("d");
  // Each list was computed once; the way back and forth took nothing from the kernel.
  expect(kernel.requests.map(({ features }) => features.map(({ id }) => id).join(""))).toEqual([
    "abc",
    "abcd",
    "acd",
    "a",
    "ab",
  ]);
});

/** What undo has to give back: the lists and records themselves, not copies. */
const documentOf = ({ features, parameters, checks, assemblyDocument }: DocumentState): readonly unknown[] => [
  features,
  parameters,
  checks,
  assemblyDocument,
];
const isDocument = (records: readonly unknown[]): boolean =>
  documentOf(state()).every((record, index) => record === records[index]);

/**
 * Wraps the number round the list: 7 among three steps picks the second. With an empty list, `||
 * 1` avoids a remainder by zero, and "none" goes out as an id that matches no step.
 */
const someStep = (n: number): string => state().features[n % (state().features.length || 1)]?.id ?? "none";

/**
 * Every entry takes a number from 0 to 9, though some ignore it. They call `state()` afresh,
 * because a list read earlier would be out of date after the previous edit.
 */
const edits: Readonly<Record<string, (n: number) => unknown>> = {
  add: (n) => state().addFeature(step(state().allocateFeatureId("testStep"), { size: n })),
  delete: (n) => state().deleteFeature(someStep(n)),
  rename: (n) => state().renameFeature(someStep(n), `Step ${n}`),
  suppress: (n) => state().setSuppressed(someStep(n), n % 2 === 0),
  change: (n) => state().editFeatureParams(someStep(n), { size: n }),
  reorder: () => state().commitDocumentChange(state().features.toReversed(), { keepRollback: true }),
  roll: (n) => state().setRollback(someStep(n)),
  check: (n) => state().commitChecks([{ id: "check", kind: "volume", params: { n } }]),
  assemble: () => state().commitAssemblyDocument({ assembly: { ...EMPTY_ASSEMBLY } }),
  undo: () => state().undo(),
  redo: () => state().redo(),
  evaluate: () => kernel.finishAll(),
  // Waiting first lets outstanding reactions run before the cancellation. The kernel is then made
  // ready again for the edits that follow.
  cancel: async () => {
    await everybodyReacted();
    state().cancelKernelWork();
    kernel.becomeReady();
  },
};

it("gives back the very same records once everything is undone, and again once it is redone", async () => {
  // Up to 25 pairs of an edit's name and a number; the fixed seed makes the same sequences come up
  // in each run of the test.
  const sequence = fc.array(fc.tuple(fc.constantFrom(...Object.keys(edits)), fc.nat(9)), { maxLength: 25 });
  await fc.assert(
    fc.asyncProperty(sequence, async (steps) => {
      kernel = new ScriptedKernel();
      store = createDocumentStore();
      state().attachKernel(kernel);
      state().loadDocument([a, b, c]);
      const start = documentOf(state());
      // Chains the edits, so each begins after the one before has finished, including those that
      // return a promise.
      await steps.reduce<Promise<unknown>>((done, [edit, n]) => done.then(() => edits[edit]?.(n)), Promise.resolve());

      const end = documentOf(state());
      // Counted because the sequence may itself end with steps undone. After three additions and
      // one undo, two undos reach the start and two redos return to the end; a third redo would go
      // past it.
      let undone = 0;
      for (; state().history.canUndo; undone += 1) state().undo();
      expect(isDocument(start)).toBe(true);
      for (; undone > 0; undone -= 1) state().redo();
      expect(isDocument(end)).toBe(true);

      state().addFeature(d);
      await kernel.finishAll();
      const { features, rollbackBefore, evaluation, evaluationPending } = state();
      // Without a bar this is -1, which `slice` would take as "all but the last"; hence the switch
      // to undefined below.
      const bar = features.findIndex(({ id }) => id === rollbackBefore);
      const active = features.slice(0, bar < 0 ? undefined : bar).filter(({ suppressed }) => !suppressed);
      expect([evaluationPending, evaluation.bodies.map(({ createdBy }) => createdBy)]).toEqual([
        false,
        active.map(({ id }) => id),
      ]);
    }),
    { seed: 1 },
  );
});

it("asks the kernel once for changes that come together, and never passes an old evaluation off as new", async () => {
  await kernel.finishAll();
  // Empties the kernel's own array in place, so the request for the initial document does not
  // count.
  kernel.requests.length = 0;
  const finishedTooEarly: string[] = [];
  // Notes any moment at which the steps have changed but the evaluation is not marked as pending,
  // which would present old bodies as current.
  store.subscribe((now, before) => {
    if (now.features !== before.features && !now.evaluationPending) finishedTooEarly.push(ids());
  });
  // Three changes with no wait between them: of a, b, c and d, the bar leaves a and b active, and
  // the deletion leaves b. The kernel must see that last list and neither of the earlier ones.
  state().loadDocument([a, b, c, d]);
  state().setRollback("c");
  state().deleteFeature("a");
  await kernel.finishAll();
  expect([kernel.requests.map(({ features }) => features), finishedTooEarly]).toEqual([[[b]], []]);
});

it("folds the steps since a mark into one, unless the history below it has changed", () => {
  state().addFeature(d);
  const mark = state().markHistory();
  state().deleteFeature("a");
  // A single step since the mark leaves nothing to fold, so the answer is false.
  expect(state().squashHistory(mark)).toBe(false);
  state().deleteFeature("b");
  state().deleteFeature("c");
  expect(state().squashHistory(mark)).toBe(true);
  expect(ids()).toBe("d");
  // One undo takes back all three deletions, while the addition of d beneath them stays a step of
  // its own.
  state().undo();
  expect([ids(), state().history.canUndo]).toEqual(["abcd", true]);

  // Undoes the addition of d, which lay below the mark, and puts other steps in its place. The
  // stack is deep enough again, yet the step at the mark's depth is a different one, so folding is
  // refused.
  state().undo();
  for (const id of ["a", "b", "c"]) state().deleteFeature(id);
  expect(state().squashHistory(mark)).toBe(false);
  const early = state().markHistory();
  state().loadDocument([a, b]);
  for (const id of ["a", "b"]) state().deleteFeature(id);
  // An empty stack has no top step to compare, so the generation has to tell the documents apart:
  // the old number is refused, and the one raised by the load is accepted.
  expect(state().squashHistory({ ...early, depth: 0, top: null })).toBe(false);
  expect(state().squashHistory({ depth: 0, top: null, generation: early.generation + 1 })).toBe(true);
});

it("refuses edits while another writer holds the lease, says so, and lets the holder's own pass", async () => {
  const notices: string[] = [];
  setNotifier((text, tone) => notices.push(`${tone}: ${text}`));
  const lease = acquireLease({ holder: "assistant", label: "Assistant" });
  state().addFeature(d);
  state().undo();
  state().setRollback("b");
  state().beginPickSession("tools.extrude");
  expect([
    state().commitDocumentChange([]),
    state().commitChecks([]),
    state().commitAssemblyDocument({ motionStudies: [] }),
    state().loadDocument([]),
  ]).toEqual([false, false, false, false]);
  expect([ids(), state().rollbackBefore, state().activeTool]).toEqual(["abc", null, null]);
  // Four calls without an answer and four that answer false make eight refusals, with one notice
  // apiece.
  expect(notices).toEqual(Array(8).fill("warning: The assistant is working on the model. Stop it to edit."));

  await runUnderLease(lease?.id, () => state().addFeature(d));
  // The lease and the notifier are not part of the store that is renewed before each test, so they
  // are given back here lest they affect later tests.
  releaseLease(lease?.id ?? "");
  setNotifier(null);
  expect(ids()).toBe("abcd");
});

it("hands undo and redo to an open sketch, beside which nobody else changes the document", () => {
  state().addFeature(d);
  const calls: string[] = [];
  const delegate = { undo: () => calls.push("undo"), redo: () => calls.push("redo"), canUndo: () => false };
  state().setHistoryDelegate({ ...delegate, canRedo: () => true });
  // The flags are the delegate's: the store could undo the addition of d, but `canUndo` is false
  // while the sketch is open. Its own history is untouched and shows again once the delegate is
  // gone.
  expect(state().history).toEqual({ canUndo: false, canRedo: true });
  state().undo();
  state().redo();
  expect([calls, ids()]).toEqual([["undo", "redo"], "abcd"]);
  expect([state().commitChecks([]), state().commitDocumentChange([a])]).toEqual([false, false]);
  state().setHistoryDelegate(null);
  expect(state().history).toEqual({ canUndo: true, canRedo: false });
});

const extrude = step("pad", { kind: "extrude", distance: 5, distanceExpression: "w", note: "x" });

// With w at 4, "w * 2" gives 8. The unfinished "w *" is stored as typed and the distance stays 5.
// Null and undefined both remove a field.
test.each<[patch: FeaturePatch, changed: object]>([
  [{ distanceExpression: "w * 2" }, { distance: 8, distanceExpression: "w * 2", note: "x" }],
  [{ distanceExpression: "w *" }, { distance: 5, distanceExpression: "w *", note: "x" }],
  [
    { distance: 7, distanceExpression: null },
    { distance: 7, note: "x" },
  ],
  [{ distance: 7, distanceExpression: undefined, note: undefined }, { distance: 7 }],
])("changes a step's fields by %o", (patch, changed) => {
  state().loadDocument([extrude], { parameters: [{ id: "p", name: "w", unit: "mm", value: 4 }] });
  state().editFeatureParams("pad", patch);
  expect(state().features).toEqual([{ ...step("pad", { kind: "extrude" }), ...changed }]);
});

it("keeps expressions true to a renamed sketch, and records no step where nothing changes", () => {
  const dimensions = [{ id: "m1", name: "d1", kind: "distance", refs: [], value: 3 }];
  state().loadDocument([
    step("s", { kind: "sketch", name: "Sketch 1", dimensions }),
    { ...extrude, distanceExpression: "Sketch1.d1" },
  ]);
  // The same name again and an id that no step has: both leave the document as it is, so undo must
  // have nothing to take back.
  state().renameFeature("s", "Sketch 1");
  state().deleteFeature("nobody");
  expect(state().history.canUndo).toBe(false);
  // The expression writes the sketch's name without its space, and is rewritten along with the
  // rename. The distance is also worked out anew, from 5 to the dimension's 3.
  state().renameFeature("s", "Base");
  expect(state().features[1]).toMatchObject({ distance: 3, distanceExpression: "Base.d1" });
});

it("keeps what is selected, hidden and isolated only as long as it exists", async () => {
  const [bodyA, bodyB] = ["a", "b"].map((id) => ({ kind: "body", bodyId: `body:${id}` }) as const);
  await kernel.finishAll();
  // The second body does not exist. It drops out once the kernel has answered, and the selection
  // still counts as the commit's, since the user has not touched it.
  state().addFeature(d, [
    { kind: "body", bodyId: "body:a" },
    { kind: "body", bodyId: "body:gone" },
  ]);
  expect(state().selectionFromCommit()).toBe(true);
  state().hideBodies(["body:a", "body:b"]);
  state().setIsolatedBodyIds(["body:b"]);
  await kernel.finishAll();
  expect([state().selection, state().selectionFromCommit()]).toEqual([[bodyA], true]);
  if (bodyA && bodyB) state().setSelection([bodyA, bodyB]);
  expect(state().selectionFromCommit()).toBe(false);

  // Takes the body of b out of all three lists. Isolation ends with null and not an empty list,
  // which would mean that no body is shown.
  state().deleteFeature("b");
  await kernel.finishAll();
  expect(state()).toMatchObject({ selection: [bodyA], hiddenBodyIds: ["body:a"], isolatedBodyIds: null });
});

it("gives a module fields of its own beside the document's", () => {
  const slice = defineStoreSlice<{ readonly size: number; grow(): void }>((set, get, { commitDocument }) => ({
    size: 1,
    grow() {
      // One patch may mix the slice's own fields with the document's.
      set({ size: get().size + 1, projectName: "Grown" });
      commitDocument({ features: [...get().features, d] });
    },
  }));
  expect(() => slice.of(state())).toThrow("not installed");
  store.installStoreSlice("test", slice);
  slice.of(state()).grow();
  // Installing the same slice again must keep its state: the size stays 2 and does not return to
  // the initial 1.
  store.installStoreSlice("test", slice);
  expect([slice.of(state()).size, state().projectName, ids()]).toEqual([2, "Grown", "abcd"]);
});
