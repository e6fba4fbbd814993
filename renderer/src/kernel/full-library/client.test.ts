/*
 * Checks how FullLibrary starts, keeps, ends and replaces its worker. The first tests use scripted
 * workers and a fake clock, so that minutes pass at once; the last two run real threads on real
 * shapes.
 */
import { afterEach, expect, it, vi } from "vitest";

import type { KernelWorker } from "#kernel/client/worker-connection.ts";
import { startFullLibraryThread } from "#test/support/kernel/full-library-thread.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";

import { FullLibrary } from "./client.ts";
import type { FullLibraryResponse } from "./messages.ts";
import { shapeFromBytes, shapeToBytes } from "./shape-bytes.ts";

// The tests with real threads need the real clock back.
afterEach(() => vi.useRealTimers());

const answer = (heapBytes = 0): FullLibraryResponse<unknown> => ({ type: "answer", answer: "done", heapBytes });

/** Says one of the responses when it starts and for each request, and then nothing. */
class ScriptedWorker extends EventTarget implements KernelWorker {
  isEnded = false;
  readonly #responses: FullLibraryResponse<unknown>[];

  constructor(responses: readonly FullLibraryResponse<unknown>[]) {
    super();
    this.#responses = [...responses];
    // The first response stands for the word that the library has loaded, which comes without a
    // request.
    this.postMessage();
  }

  postMessage(): void {
    const data = this.#responses.shift();
    // Sent later, because nobody listens yet while the constructor runs. Once the script is used
    // up nothing is sent, which is how a worker hangs.
    if (data) setTimeout(() => this.dispatchEvent(new MessageEvent("message", { data })));
  }

  terminate(): void {
    this.isEnded = true;
  }
}

function scripted(...scripts: readonly (readonly FullLibraryResponse<unknown>[])[]) {
  vi.useFakeTimers();
  const workers: ScriptedWorker[] = [];
  const library = new FullLibrary(() => {
    const worker = new ScriptedWorker(scripts[workers.length] ?? []);
    workers.push(worker);
    return worker;
  });
  const call = async (waitMs = 1000): Promise<unknown> => {
    // A failure becomes text such as "Error: no network", so that outcomes compare as plain
    // values.
    const outcome = library.run("heal", [new Uint8Array(), 1e6]).catch(String);
    await vi.advanceTimersByTimeAsync(waitMs);
    return outcome;
  };
  return { library, call, ended: () => workers.map(({ isEnded }) => isEnded) };
}

it("starts one worker on first need, and ends it after idle minutes", async () => {
  const { library, call, ended } = scripted([answer(), answer(), answer()], [answer(), answer()]);
  expect(ended()).toEqual([]);
  // Not awaited: the loading answer waits for the fake clock, which moves on only in the calls
  // below.
  void library.prepare();
  expect([await call(), await call(200_000), ended()]).toEqual(["done", "done", [false]]);
  // The second call already let almost 200 s pass idle, less than the limit of 300 s; another 200
  // s goes beyond it.
  await vi.advanceTimersByTimeAsync(200_000);
  expect([await call(), ended()]).toEqual(["done", [true, false]]);
});

it.each<[string, readonly FullLibraryResponse<unknown>[], string]>([
  ["hangs", [answer()], "Error: the operation was stopped after 20 s"],
  ["fails to load", [{ type: "failure", message: "no network" }], "Error: no network"],
  ["throws", [answer(), { type: "failure", message: "bad shape" }], "Error: bad shape"],
  ["has grown large", [answer(), answer(2 ** 30)], "done"],
])("replaces a worker that %s", async (_what, script, outcome) => {
  const { call, ended } = scripted(script, [answer(), answer()]);
  // 21 s outlasts the limit of 20 s for a call. After a failure the library loads the next worker
  // by itself, which uses up the first answer of the second script. A heap of 2 ** 30 bytes is
  // over the limit of 400 * 2 ** 20, yet that call still gives its answer.
  expect([await call(21_000), await call(), ended()]).toEqual([outcome, "done", [true, false]]);
});

it("goes on after its real thread was killed in the middle of a call", async () => {
  const { oc, volumeOf } = emptyModel().context;
  const box = shapeToBytes(oc, new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape());
  let starts = 0;
  const library = new FullLibrary(async () => {
    const thread = await startFullLibraryThread();
    // Loading posts no message, so the first thread loads normally and dies only when it gets the
    // request.
    if ((starts += 1) === 1) thread.postMessage = () => thread.terminate();
    return thread;
  });
  const stretch = () => library.run("scale", [box, [0, 0, 0], [2, 1, 1]]);

  await expect(stretch()).rejects.toThrow(/^the second CAD library stopped \(/);
  // The box has a volume of 1 * 2 * 3 = 6, and stretching it to double along x makes 12.
  expect(volumeOf(shapeFromBytes(oc, await stretch()))).toBeCloseTo(12, 6);
  library.stop();
}, 120_000);

it("stops its real thread in a call that takes too long, and goes on with another", async () => {
  const { oc, volumeOf } = emptyModel().context;
  const ring = (radius: number) => shapeToBytes(oc, new oc.BRepPrimAPI_MakeTorus(radius, 3).Shape());
  // Radii from 10 to 10.59 with a tube of 3 make rings that overlap almost entirely, which keeps
  // the split busy far beyond 100 ms.
  const rings = Array.from({ length: 60 }, (_, index) => ring(10 + index / 100));
  const library = new FullLibrary(startFullLibraryThread);

  await expect(library.run("split", [[ring(9)], rings], 100)).rejects.toThrow("the operation was stopped after 0.1 s");
  const box = shapeToBytes(oc, new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape());
  expect(volumeOf(shapeFromBytes(oc, await library.run("scale", [box, [0, 0, 0], [2, 1, 1]])))).toBeCloseTo(12, 6);
  // Ends the thread now instead of after the idle time.
  library.stop();
}, 120_000);
