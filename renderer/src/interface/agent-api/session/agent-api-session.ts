/*
 * Takes a client's requests by method name and answers them on the live document, one at a time.
 * `handle` queues a request and notes how often the client was stopped and the project switched;
 * when its turn comes, `#dispatch` checks it, runs its handler under the edit lease and turns
 * kernel errors into API errors. The runtime object is shared with the handlers' context, so what
 * the lease callback and the store listener write there reaches a running handler. `dispose` ends
 * the session's subscription to the store.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import { isKernelTimeout } from "#kernel/client/kernel-timeout-error.ts";
import { QueryCancelledError } from "#kernel/client/query-cancelled-error.ts";
import { apiMethodSpecs, apiSchemaDefs, getApiHandler } from "#store/api/api-registry.ts";
import type { DocumentStore } from "#store/document/document-store.ts";
import { isOtherDocument } from "#store/document/is-other-document.ts";
import { runUnderLease } from "#store/edit-lease.ts";

import { ApiError } from "../errors/api-error.ts";
import {
  kernelTimeoutApiError,
  queryCancelledApiError,
  timeoutBudget,
  unknownMethodError,
} from "../errors/error-makers.ts";

import type { ApiParams } from "./handler-context.ts";
import type { SessionContext } from "./methods/session-method.ts";
import { SESSION_METHODS } from "./methods/session-methods.ts";
import { withReadableNumbers } from "./readable-numbers.ts";
import { checkRevision, runningTool } from "./session-checks.ts";
import { createSessionContext } from "./session-context.ts";
import type { ApiSessionHost } from "./session-host.ts";
import { SessionLease } from "./session-lease.ts";
import type { SessionRuntime } from "./session-runtime.ts";

/** A client that sends these knows that what it sends next is about the other project. */
const CHANGE_PROJECT: ReadonlySet<string | null> = new Set(["project.new", "project.open"]);

/** One client's way to the live document. */
export class AgentApiSession {
  readonly #runtime: SessionRuntime;
  readonly #context: SessionContext;
  readonly #unsubscribe: () => void;
  /** Ends with the newest request; never rejects. */
  #queue: Promise<unknown> = Promise.resolve();
  /** How many times the user has stopped the client. */
  #stops = 0;
  /**
   * The method at work, or null between requests. The store listener reads it to tell the client's
   * own change of project from the user's.
   */
  #running: string | null = null;
  /** How often another project was opened, but not by the client. */
  #switches = 0;

  constructor(store: DocumentStore, kernel: KernelClient, host: ApiSessionHost) {
    const runtime: SessionRuntime = {
      store,
      kernel,
      host,
      lease: new SessionLease(host.lease, () => {
        // Runs on a stop: `isStopped` reaches the request at work, the count reaches those still
        // waiting. `SessionLease` must not call it while it is constructed, since `runtime` has no
        // value yet.
        runtime.transaction = null;
        runtime.isStopped = true;
        this.#stops += 1;
      }),
      revision: 0,
      transaction: null,
      transactionCount: 0,
      isStopped: false,
      ownSelection: [],
    };
    this.#runtime = runtime;
    this.#context = createSessionContext(runtime);
    this.#unsubscribe = store.subscribe((state, former) => {
      if (isOtherDocument(state, former)) runtime.revision += 1;
      if (state.documentGeneration === former.documentGeneration) return;
      // The count stays when `project.new` is at work, so what the client queued behind it still
      // runs.
      if (!CHANGE_PROJECT.has(this.#running)) this.#switches += 1;
    });
  }

  get documentRevision(): number {
    return this.#runtime.revision;
  }

  get transactionOpen(): boolean {
    return this.#runtime.transaction !== null;
  }

  /** Runs one request after the other, in the order in which they come. */
  handle(method: string, params?: unknown): Promise<unknown> {
    // Taken when the request is made and compared when its turn comes: asked at 0 stops and begun
    // at 1, it is cancelled.
    const stops = this.#stops;
    const switches = this.#switches;
    const answer = this.#queue.then(() => {
      if (stops !== this.#stops) {
        throw new ApiError("cancelled", "The user stopped this client before the request began");
      }
      this.#runtime.isStopped = false;
      return this.#dispatch(method, params, switches === this.#switches);
    });
    // Swallows a failure for the queue alone, so that the next request still runs; the caller gets
    // the rejection through `answer`.
    this.#queue = answer.catch(() => {});
    return answer;
  }

  dispose(): void {
    this.#unsubscribe();
    this.#runtime.transaction = null;
    this.#runtime.lease.drop();
  }

  async #dispatch(method: string, given: unknown, isSameProject: boolean): Promise<unknown> {
    const spec = apiMethodSpecs()[method];
    if (!spec) throw unknownMethodError(method);
    const { capability, kind } = spec;
    const { host, lease, store } = this.#runtime;
    if (!host.capabilities.has(capability)) {
      throw new ApiError("permissionDenied", `"${method}" needs capability ${capability}`);
    }
    const params = checkParams(method, given ?? {}, spec.params);
    const isWrite = kind === "command" && capability === "document.write";
    // Only writes are cancelled; a read simply tells about the project that is open now.
    if (isWrite && !isSameProject) {
      throw new ApiError("cancelled", "Another project was opened before the request began");
    }
    // Outside the `try`, so a request that gets no lease here skips `afterRequest` too.
    const leaseId = lease.forRequest(method, isWrite);
    this.#running = method;
    try {
      // That one tests the revision itself, once it knows that it may begin.
      if (isWrite && method !== "transaction.begin") checkRevision(this.#runtime, params);
      return withReadableNumbers(await runUnderLease(leaseId, () => this.#run(method, params)));
    } catch (error) {
      // Cancelled queries come first; of the rest only kernel timeouts are translated, and other
      // errors pass as they are.
      if (error instanceof QueryCancelledError) throw queryCancelledApiError(error);
      if (error instanceof ApiError || !isKernelTimeout(error)) throw error;
      throw kernelTimeoutApiError(errorText(error), timeoutBudget(error));
    } finally {
      this.#running = null;
      // A user who has begun a tool must be able to end it, since the commit waits for that.
      lease.afterRequest(this.transactionOpen && runningTool(store.getState()) === undefined);
    }
  }

  #run(method: string, params: ApiParams): unknown {
    // A handler in the registry wins over a session method of the same name.
    const handler = getApiHandler(method) ?? SESSION_METHODS.get(method);
    if (!handler) throw new ApiError("internal", `Method "${method}" has no handler`);
    return handler(this.#context, params, method);
  }
}

/**
 * Hands the params back as a record or throws. The message names only the first problem, `details`
 * holds the whole list; the fallback text is for a schema that lets a non-object through.
 */
function checkParams(method: string, params: unknown, schema: JsonSchema): ApiParams {
  const problems = validateSchema(params, schema, { $defs: apiSchemaDefs() });
  if (isRecord(params) && problems.length === 0) return params;
  throw new ApiError("invalidParams", `${method}: ${problems[0] ?? "params: expected object"}`, {
    details: { problems },
  });
}
