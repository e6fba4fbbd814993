/*
 * Opens sessions at the host for one agent program and turns the raw records that come back into
 * validated events. Starting a thread binds its id to a host session, and every later call finds
 * the session by that id or throws. A record passes from the subscription through the normalizer,
 * the mapper and the validator into the event queue, then to the thread's listeners; failures on
 * the way go to diagnostics. A thread's feed opens with its first listener and ends with its last
 * or with stop, and callbacks compare their feed with the current one to notice that they are
 * late.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { ADAPTER_VERSION, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type {
  HarnessIdentity,
  HostAnswer,
  HostRequest,
  HostTransport,
  SessionScope,
} from "#interface/host/assistant-bridge.ts";

import type { AgentEvent } from "../events/agent-event.ts";
import { BoundedQueue } from "../events/bounded-queue.ts";
import { DiagnosticsQueue } from "../events/diagnostics-queue.ts";
import type { MappingContext } from "../events/event-envelope.ts";
import { redactText } from "../events/redact-text.ts";
import { isValidId, validateAgentEvent } from "../events/validate-agent-event.ts";

import { PROVIDER_MAPPERS } from "./event-mappers.ts";
import { checkHarnessIdentity, freezeHarnessIdentity, harnessMode, type HarnessMode } from "./harness-identity.ts";
import { firstText } from "./provider-record.ts";
import { createRecordNormalizer } from "./record-normalizer.ts";

const MAX_SYSTEM_PROMPT = 64 * 1024;

export type AgentEventListener = (event: AgentEvent) => void;

export interface AdapterOptions {
  readonly transport: HostTransport;
  readonly identity: HarnessIdentity;
  readonly scope: SessionScope;
  readonly experimentalApi?: boolean;
}

export interface TurnRequest {
  readonly threadId: string;
  readonly turnId: string;
  readonly prompt: string;
  readonly model?: string;
  readonly effort?: string;
}

/** What the host sends for one thread, and who listens. */
interface Feed {
  /**
   * Each listener is wrapped in an object of its own, so one function subscribed twice is called
   * twice and each subscription ends separately.
   */
  readonly listeners: Set<{ readonly listener: AgentEventListener }>;
  /** Settles once the host sends to it. */
  readonly ready: Promise<void>;
}

/** The window's hold on one agent program: opens its conversations, sends turns, and tells what the agent does. */
export class AgentSessionAdapter {
  readonly identity: HarnessIdentity;
  readonly mode: HarnessMode;
  readonly diagnostics = new DiagnosticsQueue();
  readonly events = new BoundedQueue<AgentEvent>({
    maxItems: 4096,
    maxBytes: 8 * 1024 * 1024,
    maxItemBytes: 256 * 1024,
  });
  readonly #transport: HostTransport;
  readonly #scope: SessionScope;
  readonly #experimentalApi: boolean;
  /** The host's sessions by the threads that they run. */
  readonly #hostSessions = new Map<string, string>();
  readonly #feeds = new Map<string, Feed>();
  /**
   * Keyed by feed and not by thread, since a thread may have a new feed by the time the host
   * answers for an old one.
   */
  readonly #endFeed = new Map<Feed, () => void>();
  /**
   * Shared by all threads of the adapter, so the events of one thread may skip numbers.
   */
  #sequence = 0;

  constructor(provider: AgentProvider, { transport, identity, scope, experimentalApi = false }: AdapterOptions) {
    const problem = checkHarnessIdentity(identity, provider);
    if (problem !== undefined) throw new Error(problem);
    if (experimentalApi && !identity.capabilities.includes("codexExperimentalApi")) {
      throw new Error("Experimental Codex API was not capability-probed.");
    }
    this.identity = freezeHarnessIdentity(identity);
    this.mode = harnessMode(identity);
    this.#transport = transport;
    // A copy, so that a caller who later changes the object can't change the scope of new
    // sessions.
    this.#scope = Object.freeze({ ...scope });
    this.#experimentalApi = experimentalApi;
  }

  /** With `resumeThreadId` the host goes on with that conversation if it can; otherwise the thread is another one. */
  async startThread({
    systemPrompt,
    resumeThreadId,
  }: {
    readonly systemPrompt: string;
    readonly resumeThreadId?: string;
  }): Promise<{ readonly threadId: string }> {
    if (systemPrompt.trim() === "" || systemPrompt.length > MAX_SYSTEM_PROMPT) {
      throw new Error("Agent system prompt is empty or exceeds 64 KiB.");
    }
    if (resumeThreadId !== undefined && !isValidId(resumeThreadId)) throw new Error("Resume thread id is invalid.");
    // A condition that is false spreads to nothing, so the optional fields are absent rather than
    // undefined.
    const answer = await this.#transport.request({
      kind: "openSession",
      identity: this.identity,
      mode: this.mode,
      scope: this.#scope,
      systemPrompt,
      experimentalApi: this.#experimentalApi,
      ...(this.mode === "codexAppServer" && { initialization: codexInitialization(this.identity) }),
      ...(resumeThreadId !== undefined && { resumeThreadId }),
    });
    if (answer.kind !== "sessionOpened") throw new Error(hostResponseMessage(answer));
    const { hostSessionId, providerThreadId } = answer;
    const problem = this.#sessionProblem(answer);
    if (problem !== undefined || !isValidId(hostSessionId) || !isValidId(providerThreadId)) {
      // A session that can't be used would otherwise stay open at the host. A failure to close it
      // is swallowed, so the caller hears the first problem.
      if (isValidId(hostSessionId)) await this.#closeQuietly(hostSessionId);
      throw new Error(problem ?? "Host did not bind a valid provider thread.");
    }
    // Bound only after every check, so a refused session leaves no trace here.
    this.#hostSessions.set(providerThreadId, hostSessionId);
    return { threadId: providerThreadId };
  }

  #sessionProblem({ hostSessionId, providerThreadId, boundAppServerSchema }: HostAnswer): string | undefined {
    if (!isValidId(hostSessionId) || !isValidId(providerThreadId)) return "Host did not bind a valid provider thread.";
    const expected = this.identity.appServerSchema;
    const bound = fieldsOf(boundAppServerSchema);
    // In this mode the session must run on the very schema that the identity names: a difference
    // in version or in hash is enough to refuse it.
    if (this.mode === "codexAppServer" && (bound.version !== expected?.version || bound.hash !== expected?.hash)) {
      return "Codex app-server schema changed after discovery; refusing session.";
    }
    // Binding it again would overwrite the first host session's id, and nothing could close that
    // session any more.
    return this.#hostSessions.has(providerThreadId) ? "Host returned an already-bound provider thread." : undefined;
  }

  async #closeQuietly(sessionId: string): Promise<void> {
    try {
      await this.#transport.request({ kind: "closeSession", sessionId });
    } catch {
      // There is nothing to use it for, and nobody to tell.
    }
  }

  async sendTurn({ threadId, turnId, prompt, model, effort }: TurnRequest): Promise<void> {
    // Looked up before any waiting, so an unknown thread fails without a request. With no feed the
    // turn goes out directly; if the feed can't be opened, the turn isn't sent.
    const sessionId = this.#hostSession(threadId);
    // Whoever has begun to listen must hear the turn from its start.
    await this.#feeds.get(threadId)?.ready;
    await this.#demand({
      kind: "sendTurn",
      sessionId,
      turnId,
      prompt,
      ...(model && { model }),
      ...(effort && { effort }),
    });
  }

  async interrupt({ threadId, turnId }: { readonly threadId: string; readonly turnId?: string }): Promise<void> {
    const sessionId = this.#hostSession(threadId);
    // Without a turnId the field is left out, and the request names only the session.
    await this.#demand({ kind: "interrupt", sessionId, ...(turnId !== undefined && { turnId }) });
  }

  async resume({ threadId, turnId }: { readonly threadId: string; readonly turnId?: string }): Promise<void> {
    const sessionId = this.#hostSession(threadId);
    await this.#demand({ kind: "resume", sessionId, ...(turnId !== undefined && { turnId }) });
  }

  async respondToApproval(answer: {
    readonly threadId: string;
    readonly requestId: string;
    readonly decision: string;
  }): Promise<void> {
    const { threadId, requestId, decision } = answer;
    await this.#demand({ kind: "approval", sessionId: this.#hostSession(threadId), requestId, decision });
  }

  /** Forgets the thread even if the host fails to close it. */
  async stop(threadId: string): Promise<void> {
    const sessionId = this.#hostSession(threadId);
    try {
      // A refusal still reaches the caller, after the cleanup below has run.
      await this.#demand({ kind: "closeSession", sessionId });
    } finally {
      this.#detach(threadId);
      this.#hostSessions.delete(threadId);
    }
  }

  /** All listeners of a thread share one subscription at the host. The answer ends this one. */
  async subscribe(threadId: string, listener: AgentEventListener): Promise<() => void> {
    const hostSessionId = this.#hostSession(threadId);
    const feed = this.#feeds.get(threadId) ?? this.#openFeed(threadId, hostSessionId);
    const entry = { listener };
    // Added before waiting, so records that the host sends ahead of its answer are heard too.
    feed.listeners.add(entry);
    await feed.ready;
    return () => {
      // Deleting gives false the second time, so calling the returned function again does nothing.
      const wasLast = feed.listeners.delete(entry) && feed.listeners.size === 0;
      // After a stop, the thread may have another feed, which this listener must not close.
      if (wasLast && this.#feeds.get(threadId) === feed) this.#detach(threadId);
    };
  }

  #openFeed(threadId: string, hostSessionId: string): Feed {
    // Each feed has its own normalizer, so the records of two threads don't pass through the same
    // one.
    const normalize = createRecordNormalizer(this.identity.provider);
    const receive = (payload: unknown): void => {
      // Records that arrive after the feed was detached are dropped.
      if (this.#feeds.get(threadId) === feed) this.#receive(threadId, feed, payload, normalize);
    };
    // Starts in a later microtask, when feed is assigned and registered. Run at once, it would
    // reach for feed before it exists.
    const attach = async (): Promise<void> => {
      try {
        const end = await this.#transport.subscribe(hostSessionId, receive);
        // If the thread was stopped while the host was still answering, nobody else holds the
        // function that ends the subscription, so it is called here.
        if (this.#feeds.get(threadId) === feed) this.#endFeed.set(feed, end);
        else this.#end(end);
      } catch (error) {
        // Takes the failed feed away so that the next subscriber tries again, then passes the
        // error to those waiting on ready.
        if (this.#feeds.get(threadId) === feed) this.#feeds.delete(threadId);
        throw error;
      }
    };
    // The host may send before it has answered, so the feed stands first.
    const feed: Feed = { listeners: new Set(), ready: Promise.resolve().then(attach) };
    this.#feeds.set(threadId, feed);
    return feed;
  }

  #detach(threadId: string): void {
    const feed = this.#feeds.get(threadId);
    if (!feed) return;
    this.#feeds.delete(threadId);
    // Missing while the host has yet to answer. The pending attach then sees that its feed is gone
    // and ends the subscription itself.
    const end = this.#endFeed.get(feed);
    this.#endFeed.delete(feed);
    if (end) this.#end(end);
  }

  #end(end: () => void): void {
    // An error thrown here would leave stop before it has forgotten the host session.
    try {
      end();
    } catch (error) {
      this.#diagnose({ kind: "unsubscribeError", error });
    }
  }

  #receive(threadId: string, feed: Feed, payload: unknown, normalize: (record: unknown) => readonly unknown[]): void {
    this.#diagnose(payload);
    try {
      // One payload may hold several records. Each is delivered under its own error handling, so a
      // bad one doesn't hold back the next.
      for (const record of normalize(payload)) this.#deliver(threadId, feed, record);
    } catch (error) {
      this.#diagnose({ kind: "normalizationError", error });
    }
  }

  #deliver(threadId: string, feed: Feed, record: unknown): void {
    const context: MappingContext = {
      threadId,
      // Numbers start at 0. An event that takes one and then fails validation leaves a gap.
      nextSequence: () => this.#sequence++,
      now: () => new Date(),
    };
    let event: AgentEvent | null;
    try {
      event = PROVIDER_MAPPERS[this.identity.provider](record, context);
      // Some records have nothing to tell, and the mapper answers null for them.
      if (!event) return;
      validateAgentEvent(event);
    } catch (error) {
      this.#diagnose({ kind: "normalizationError", error });
      return;
    }
    // An event that the queue refuses is not passed to the listeners either.
    if (!this.events.push(event)) return;
    for (const { listener } of feed.listeners) {
      try {
        listener(event);
      } catch (error) {
        // Noted instead of thrown, so the other listeners still get the event.
        this.#diagnose({ kind: "subscriberError", error });
      }
    }
  }

  #diagnose(payload: unknown): void {
    this.diagnostics.push({ provider: this.identity.provider, receivedAt: new Date().toISOString(), payload });
  }

  #hostSession(threadId: string): string {
    const hostSessionId = this.#hostSessions.get(threadId);
    if (hostSessionId === undefined) throw new Error(`Unknown harness thread: ${threadId}`);
    return hostSessionId;
  }

  /**
   * For requests with nothing to return: any answer but accepted becomes an error.
   */
  async #demand(request: HostRequest): Promise<void> {
    const answer = await this.#transport.request(request);
    if (answer.kind !== "accepted") throw new Error(hostResponseMessage(answer));
  }
}

/** For an answer of the wrong kind. */
export const hostResponseMessage = (answer: HostAnswer): string =>
  "detail" in answer ? redactText(firstText(answer.detail)) : `Unexpected host response: ${answer.kind}`;

function codexInitialization({ appServerSchema }: HarnessIdentity): readonly object[] {
  // Thrown while the opening request is being built, so nothing has been sent yet.
  if (!appServerSchema) throw new Error("Codex app-server schema is not bound.");
  const clientInfo = { name: "vovarovad", title: "VovaroVAD", version: ADAPTER_VERSION };
  // The order matters: the notification tells the server that the initialize request before it is
  // finished.
  return [
    { kind: "request", method: "initialize", params: { clientInfo } },
    { kind: "notification", method: "initialized" },
  ];
}
