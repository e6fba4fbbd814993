/*
 * Turns each request from the window into a call of the session and posts one final answer, or a
 * failure of the type that fits the request. A request waits for the session to boot, marks the
 * steps that crashed before, and then goes through answer, whose response is posted with the
 * buffers that may be given away. One ResultSender serves all evaluations of a dispatcher, since
 * what it leaves out depends on what was sent before. Progress and step limits are posted in
 * between, outside this path.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { KernelFailure } from "#kernel/library/kernel-errors.ts";
import type { KernelRequest, KernelResponse, SideJobFailure } from "#kernel/protocol/messages.ts";
import { buffersOfSketch } from "#kernel/protocol/packed-sketch.ts";
import { ResultSender } from "#kernel/protocol/result-transport.ts";

import type { KernelSession } from "./kernel-session.ts";

/** Hands the buffers over instead of copying them. */
export type PostResponse = (response: KernelResponse, buffers?: readonly ArrayBufferLike[]) => void;

/** A question to the kernel that a module brings along. */
export type NamedQuery = (session: KernelSession, params: unknown) => unknown;

/**
 * The own keys also decide which request types are known: a type that is absent here gets no
 * answer at all.
 */
const FAILURE_TYPES: Readonly<Record<KernelRequest["type"], "failed" | SideJobFailure>> = {
  evaluate: "failed",
  exportStep: "exportFailed",
  exportIges: "exportFailed",
  exportMesh: "meshFailed",
  measureDistance: "measureFailed",
  measureClearance: "measureFailed",
  brepIndex: "queryFailed",
  compareBodies: "queryFailed",
  query: "queryFailed",
};

/**
 * Answers requests, which the session takes one after the other. When the session never came to be, each of them fails
 * with the reason.
 */
export function createKernelDispatcher(
  booting: Promise<KernelSession>,
  post: PostResponse,
  queries: ReadonlyMap<string, NamedQuery> = new Map(),
): (request: KernelRequest) => Promise<void> {
  const results = new ResultSender();
  // A failure is told again to each request; until one comes, nobody else waits for it.
  booting.then(({ watch }) => (watch.listener = (limit) => post({ type: "stepLimit", limit }))).catch(() => {});

  async function answer(session: KernelSession, request: KernelRequest): Promise<KernelResponse> {
    const { jobId } = request;
    switch (request.type) {
      case "evaluate": {
        const result = await session.evaluate(request.features, {
          ...request,
          // Set after the spread, so that progress is posted under this job. Those messages go out
          // before the final answer.
          onProgress: (progress) => post({ type: "progress", jobId, progress }),
        });
        return { type: "result", jobId, result: results.encode(result) };
      }
      case "exportStep": {
        const file = await session.exportStep(request.features, request.bodyIds, request.options);
        // The file must be copied before it is posted, since its buffer is then handed over and
        // can no longer be read here.
        return { type: "exportResult", jobId, bytes: ownBuffer(file), ...heapInfo(session) };
      }
      case "exportIges": {
        const file = await session.exportIges(request.features, request.bodyIds, request.options);
        return { type: "exportResult", jobId, bytes: ownBuffer(file), ...heapInfo(session) };
      }
      case "exportMesh": {
        const bodies = await session.exportMesh(request.features, request);
        return { type: "meshResult", jobId, bodies, ...heapInfo(session) };
      }
      case "measureDistance": {
        const result = await session.measureDistance(request.features, request.a, request.b);
        return { type: "measureResult", jobId, result, ...heapInfo(session) };
      }
      case "measureClearance": {
        const result = await session.measureClearance(request.features, request.request);
        return { type: "clearanceResult", jobId, result, ...heapInfo(session) };
      }
      case "brepIndex": {
        const value = await session.brepIndex(request.features, request.bodyIds);
        return { type: "queryResult", jobId, value, ...heapInfo(session) };
      }
      case "compareBodies": {
        const value = await session.compareBodies(request.features, request.request);
        return { type: "queryResult", jobId, value, ...heapInfo(session) };
      }
      case "query": {
        // A Map finds only what was registered, so a name like "toString" is unknown and fails as
        // any other would.
        const query = queries.get(request.query);
        if (!query) throw new Error(`Unknown kernel query "${request.query}"`);
        const value = await query(session, request.params);
        return { type: "queryResult", jobId, value, ...heapInfo(session) };
      }
    }
  }

  return async (request) => {
    // Object.hasOwn keeps inherited names such as "constructor" from passing as a request type.
    if (!Object.hasOwn(FAILURE_TYPES, request.type)) return;
    let session: KernelSession | undefined;
    try {
      // Declared outside the try block, so that a failure can tell whether there is a session
      // whose heap size it may add.
      session = await booting;
      // Must come before the answer, as the rebuild would otherwise try the step that crashed once
      // more.
      for (const step of request.crashedSteps ?? []) session.avoidStep(step);
      const response = await answer(session, request);
      post(response, buffersOf(response, session));
    } catch (error) {
      post(failure(request, error, session));
    }
  };
}

/**
 * A KernelFailure is fatal whatever was asked, because the library is unusable from then on. Any
 * other error gets the type listed for the request, so a failed exportMesh becomes "meshFailed".
 */
function failure({ type, jobId }: KernelRequest, error: unknown, session: KernelSession | undefined): KernelResponse {
  const message = errorText(error);
  if (error instanceof KernelFailure) return { type: "fatal", jobId, message, ...(error.step && { step: error.step }) };
  const failed = FAILURE_TYPES[type];
  // A failed evaluation carries only its message, whereas side jobs add the heap size when a
  // session exists.
  return failed === "failed"
    ? { type: failed, jobId, message }
    : { type: failed, jobId, message, ...(session && heapInfo(session)) };
}

/**
 * Read after the work is done, so it includes any growth of the heap that the request caused.
 */
const heapInfo = (session: KernelSession) => ({ heapBytes: session.cacheInfo().heapBytes });

/** A writer's array may be a window on the library's memory. */
const ownBuffer = (bytes: Uint8Array): ArrayBuffer => new Uint8Array(bytes).buffer;

/**
 * Lists the buffers to hand over, which the sender loses by it. Buffers left out of the list are
 * copied instead, so whatever the session may read again must not appear here.
 */
function buffersOf(response: KernelResponse, session: KernelSession): readonly ArrayBufferLike[] {
  if (response.type === "result") {
    const { bodies, sketches } = response.result;
    return [
      // The session goes on using the others, which are copied.
      ...bodies.filter(({ mesh }) => session.isPassing(mesh)).flatMap(buffersOfBody),
      ...sketches.flatMap((sketch) => (typeof sketch === "number" ? [] : buffersOfSketch(sketch))),
    ];
  }
  // Belongs to this response alone, since ownBuffer made it.
  if (response.type === "exportResult") return [response.bytes];
  return response.type === "meshResult" ? response.bodies.flatMap(({ mesh }) => buffersOfMesh(mesh)) : [];
}

/** The polylines of all edges lie in one. */
const buffersOfBody = ({ mesh, edges }: ResultBody): readonly ArrayBufferLike[] => [
  ...buffersOfMesh(mesh),
  ...edges.slice(0, 1).map(({ segments }) => segments.buffer),
];

/**
 * The four lists need a buffer each: a buffer named twice among those to transfer is an error.
 */
const buffersOfMesh = ({ positions, normals, indices, triangleFaces }: BodyMesh): readonly ArrayBufferLike[] =>
  [positions, normals, indices, triangleFaces].map(({ buffer }) => buffer);
