import { beforeAll, beforeEach, expect, it, onTestFinished, vi } from "vitest";

import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { documentStore } from "#store/document/document-store.ts";
import { requestLeaseStop } from "#store/edit-lease.ts";
import { installModules } from "#store/modules/install-modules.ts";
import type { JobWorker } from "#store/worker-jobs/worker-job-runner.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { ApiClient } from "#test/support/program/api-client.ts";

import { reliefProjectField } from "./file/relief-saver.ts";
import { reliefModule } from "./relief-module.ts";
import { runReliefJobsInWorker } from "./worker/client.ts";
import type { ReliefRequest } from "./worker/messages.ts";
import { runJob } from "./worker/run-job.ts";

vi.setConfig({ testTimeout: 60_000 });

/** What happens while the worker has its next job; true lets it die. */
let meanwhile: (() => boolean) | undefined;

function standInWorker(): JobWorker {
  // The listener method is bound below because an `EventTarget` method throws when `this` is
  // another object.
  const events = new EventTarget();
  return {
    addEventListener: events.addEventListener.bind(events),
    terminate() {},
    postMessage(request: ReliefRequest) {
      // Order matters: the job is done before `meanwhile` acts, so what it changes is what the
      // finished result meets. The hook is cleared at once, so the next job runs undisturbed.
      void runJob(request).then((result) => {
        const dies = meanwhile?.();
        meanwhile = undefined;
        const data = { type: "done", jobId: request.jobId, result };
        // An "error" event carries no result, as when a real worker fails; the caller must settle
        // its job without one.
        return events.dispatchEvent(dies ? new Event("error") : new MessageEvent("message", { data }));
      });
    },
  };
}

const kernel = new ScriptedKernel();
const client = new ApiClient({ store: documentStore, kernel });
const reliefId = "relief-1";
/**
 * A right triangle with legs of 4 mm, small enough that each job is quick.
 */
const SLAB = {
  outline: {
    polygons: [
      [
        [0, 0],
        [4, 0],
        [0, 4],
      ],
    ],
  },
  px: 1,
  source: { type: "flat" },
};
/**
 * The cut is 1 deep and starts from a flat surface at 0, so one that succeeds shows as a minimum
 * of -1.
 */
const gouge = () =>
  client.call("relief.gouge", {
    reliefId,
    path: [
      [0, 1],
      [3, 1],
    ],
    width: 2,
    depth: 1,
  });
const savedReliefs = (): unknown => reliefProjectField.save().fields?.reliefs;

beforeAll(() => {
  installModules([agentApiModule, reliefModule]);
  documentStore.getState().attachKernel(kernel);
  runReliefJobsInWorker(standInWorker);
});
beforeEach(async () => {
  await client.call("project.new");
  await client.call("relief.create", SLAB);
});

it("keeps the relief when the worker dies, and goes on with another", async () => {
  const before = savedReliefs();
  meanwhile = () => true;
  expect(await gouge()).toEqual({ code: "internal", message: "The relief operation failed: the worker stopped" });
  // A failed job must leave the record as it was, its log included.
  expect(savedReliefs()).toEqual(before);
  expect(await gouge()).toMatchObject({ heights: { min: -1 } });
});

it("changes nothing once the user has stopped the client", async () => {
  const before = savedReliefs();
  meanwhile = () => {
    // The stop comes once the result is computed, so the check has to follow the job, not only
    // precede it.
    requestLeaseStop();
    return false;
  };
  expect(await gouge()).toMatchObject({ code: "cancelled" });
  expect(savedReliefs()).toEqual(before);
  expect(await gouge()).toMatchObject({ heights: { min: -1 } });
});

it("keeps what the user does to the mesh while an operation runs", async () => {
  const state = documentStore.getState();
  const provenance = { origin: "user", author: "Ada" } as const;
  // `putRelief` reads the mesh when it stores the result and lets its fields win over the given
  // ones, so these three edits survive. Only the shape is replaced.
  meanwhile = () => {
    state.renameReferenceMesh(reliefId, "Crest");
    state.moveReferenceMesh(reliefId, { dx: 0, dy: 0, dz: 3 });
    state.setReferenceMeshProvenance(reliefId, provenance);
    return false;
  };
  expect(await gouge()).toMatchObject({ name: "Crest" });
  expect(savedReliefs()).toMatchObject([
    { name: "Crest", transform: { dz: 3 }, provenance, log: [{}, { note: "width 2, depth 1" }] },
  ]);
  // Here the mesh is gone when the result arrives; storing it anyway would bring back what the
  // user deleted.
  meanwhile = () => {
    state.removeReferenceMesh(reliefId);
    return false;
  };
  expect(await gouge()).toMatchObject({ code: "notFound" });
  expect(savedReliefs()).toEqual([]);
});

it("opens reliefs with their source, beside the work that the user has begun, and lets exports wait for them", async () => {
  documentStore.getState().setReferenceMeshProvenance(reliefId, { origin: "user", license: "CC-BY-4.0" });
  const reliefs = savedReliefs();
  const { text } = Object(await client.call("project.save"));
  await client.call("project.new");
  // Loading the field directly doesn't wait for the rebuild, so the selection below is made while
  // the relief is still a record.
  reliefProjectField.load(parseProjectFile(text));
  const selection = [{ kind: "body", bodyId: "body:a" }] as const;
  documentStore.getState().setSelection(selection);
  // The export must wait for the rebuild, or the mesh would be absent from `bodyIds`. The
  // selection stays because a reopened relief is stored without being selected.
  expect(await client.call("export.stl", { includeMeshes: true })).toMatchObject({ bodyIds: [`mesh:${reliefId}`] });
  expect([savedReliefs(), documentStore.getState().selection]).toEqual([reliefs, selection]);
});

/**
 * Swaps the project while a job is under way. It returns false, so the worker still answers and
 * the late result has to be dropped.
 */
const leave = (): boolean => {
  documentStore.getState().loadDocument([]);
  reliefProjectField.load(null);
  return false;
};

it("saves reliefs that wait for their rebuild, which is no change, and drops work for a project that is gone", async () => {
  const records = savedReliefs();
  const { text } = Object(await client.call("project.save"));
  await client.call("project.new");
  const onChange = vi.fn();
  // `subscribe` is optional, so `onChange` stands in as a harmless function to call at the end.
  onTestFinished(reliefProjectField.subscribe?.(onChange) ?? onChange);
  let savedEarly: unknown;
  // Taken before the rebuild's result is stored, when only the unbuilt records can supply what is
  // saved.
  meanwhile = () => {
    savedEarly = savedReliefs();
    return false;
  };
  await client.call("project.open", { text });
  expect([savedEarly, savedReliefs()]).toEqual([records, records]);
  expect(documentStore.getState().referenceMeshes).toHaveLength(1);
  expect(onChange).not.toHaveBeenCalled();
  // A real change by the user must still be reported, which shows that the silence above isn't a
  // dead subscription.
  documentStore.getState().setReferenceMeshHidden(reliefId, true);
  expect(onChange).toHaveBeenCalledOnce();

  meanwhile = leave;
  expect(await client.call("relief.create", SLAB)).toMatchObject({ code: "conflict" });
  // Set again, since the job of `relief.create` has used up the hook.
  meanwhile = leave;
  await client.call("project.open", { text });
  expect([savedReliefs(), documentStore.getState().referenceMeshes]).toEqual([[], []]);
});
