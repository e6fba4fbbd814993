/*
 * Answers the window's requests about agent programs, and keeps the open sessions with at most one
 * turn each. A session is opened for a program that discovery has found, and belongs to a thread
 * whose binding on disk lets it continue after a restart. Sending a turn starts the program and
 * answers once it has started; its output and its end reach the listeners of the session later.
 * Interrupting and closing both go through stopTurn, which aborts the turn and waits for its end
 * for a limited time.
 */
import { randomUUID } from "node:crypto";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";

import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { isValidEffortId, isValidModelId } from "#foundation/model/assistant/agent-providers.ts";

import type { HostAnswer } from "../../contract/desktop-bridge.ts";
import { AGENT_PROGRAMS } from "../programs/agent-programs.ts";

import { FoundPrograms, randomId } from "./found-programs.ts";
import type { HarnessHostOptions } from "./harness-options.ts";
import { openThreadBindings, type ThreadBindings } from "./thread-bindings.ts";
import { startTurn, type TurnRequest, type TurnSession } from "./turn.ts";

type Fields = Readonly<Record<string, unknown>>;
type PayloadListener = (payload: unknown) => void;

interface HostSession extends TurnSession {
  /**
   * Made anew at each opening, while the thread's id stays the same when a conversation is
   * resumed.
   */
  readonly hostSessionId: string;
  nativeId: string | null;
  /** From the moment in which it was asked for, until its program has ended. */
  turn: RunningTurn | null;
  readonly listeners: Set<PayloadListener>;
}

interface RunningTurn {
  readonly stopping: AbortController;
  /**
   * Also resolves when the turn couldn't be started, so whoever stops a turn need not know how far
   * it had come.
   */
  readonly ended: Promise<void>;
}

/**
 * Thread ids are tested with it too before they are resumed. They become folder names, and
 * hexadecimal digits alone can't lead out of the threads folder.
 */
const SESSION_ID = /^[0-9a-f]{48}$/u;
const MAX_PROMPT_CHARS = 262_144;
const MAX_SYSTEM_PROMPT_CHARS = 65_536;
/** For a program to end that was told to. */
const LONGEST_STOP_MS = 5000;

const ACCEPTED: HostAnswer = { kind: "accepted" };

export const isSessionId = (value: unknown): value is string => typeof value === "string" && SESSION_ID.test(value);

/**
 * Runs the user's own agent program once for each message. It works in a folder of the thread, never in the user's, and
 * has no tools but those of this program.
 */
export class AssistantHarnessHost {
  readonly #options: HarnessHostOptions;
  readonly #programs: FoundPrograms;
  readonly #bindings: ThreadBindings;
  readonly #sessions = new Map<unknown, HostSession>();
  /** How often all sessions were closed. */
  #closings = 0;

  constructor(options: HarnessHostOptions) {
    this.#options = options;
    this.#programs = new FoundPrograms(options);
    this.#bindings = openThreadBindings(options.dataDir);
  }

  /** Whatever is refused rejects with a sentence for the user. */
  async request(request: unknown): Promise<HostAnswer> {
    if (!isRecord(request)) throw new Error("Invalid assistant host request.");
    switch (request["kind"]) {
      case "discover":
        return this.#programs.discover(request);
      case "listModels":
        return this.#programs.listModels(request);
      case "authStatus":
        return this.#programs.authStatus(request);
      case "openSession":
        return this.#openSession(request);
      case "sendTurn":
        return this.#sendTurn(request);
      case "interrupt":
        // An unknown session is refused here, while closing one that is already gone is accepted.
        // Without a running turn this is done at once.
        await stopTurn(this.#sessionOf(request["sessionId"]));
        return ACCEPTED;
      case "closeSession":
        await this.#closeSession(request["sessionId"]);
        return ACCEPTED;
      case "resume":
        throw new Error("Continue with a new message in the same session.");
      case "approval":
        throw new Error("The app asks for destructive steps itself; CLI approvals are not used.");
      default:
        throw new Error("Unknown assistant host request.");
    }
  }

  /** The listener gets whatever the agent prints, and what becomes of its turns. Answers what ends that. */
  subscribe(sessionId: unknown, listener: PayloadListener): () => void {
    const { listeners } = this.#sessionOf(sessionId);
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }

  /** Ends all programs and sessions. */
  async close(): Promise<void> {
    // Counted before anything is awaited, so that a session which is just being opened notices the
    // closing and gives up.
    this.#closings += 1;
    // The keys are copied first, because each closing deletes its entry from the map.
    await Promise.all([...this.#sessions.keys()].map((id) => this.#closeSession(id)));
    // Comes last, since a turn may still have told its conversation's id while it was being
    // stopped.
    await this.#bindings.whenWritten();
  }

  #sessionOf(id: unknown): HostSession {
    const session = this.#sessions.get(id);
    if (!session) throw new Error("Unknown assistant session.");
    return session;
  }

  async #openSession({ identity, mode, systemPrompt, resumeThreadId }: Fields): Promise<HostAnswer> {
    const found = this.#programs.find(identity);
    // The hash must match too: an id together with the hash of another file is refused.
    if (!found || found.identity.canonicalExecutableHash !== Object(identity).canonicalExecutableHash) {
      throw new Error("The agent CLI was not found by this app session; refresh the list.");
    }
    const { provider } = found.identity;
    if (mode !== AGENT_PROGRAMS[provider].capability) throw new Error("Unsupported harness mode.");
    if (!isText(systemPrompt, MAX_SYSTEM_PROMPT_CHARS)) throw new Error("The system prompt is empty or too long.");

    const closings = this.#closings;
    const resumed = isSessionId(resumeThreadId) ? resumeThreadId : null;
    const former = resumed === null ? null : await this.#bindings.find(resumed);
    // The lookup may have taken a while. A session added after close has gone through the map
    // would be left open by it.
    if (closings !== this.#closings) throw new Error("The assistant was closed.");
    // A thread is resumed only if its binding is known and of the same provider. Otherwise a new
    // thread starts without an error, and the caller can tell by the different providerThreadId.
    const threadId = resumed !== null && former?.provider === provider ? resumed : randomId();
    // Nothing is awaited between this check and the entry in the map, so two requests for the same
    // thread can't both pass.
    if ([...this.#sessions.values()].some((open) => open.threadId === threadId)) {
      throw new Error("This conversation is already open.");
    }
    const session: HostSession = {
      ...found,
      hostSessionId: randomId(),
      threadId,
      workspace: join(this.#options.dataDir, "threads", threadId),
      systemPrompt,
      nativeId: threadId === resumed ? (former?.nativeId ?? null) : null,
      turn: null,
      listeners: new Set(),
    };
    this.#sessions.set(session.hostSessionId, session);
    try {
      await mkdir(session.workspace, { recursive: true, mode: 0o700 });
      // A resumed thread has its binding already, and writing null would lose the conversation's
      // id.
      if (threadId !== resumed) await this.#bind(session, null);
    } catch (error) {
      // Frees the thread, which could otherwise not be opened again after a failure.
      this.#sessions.delete(session.hostSessionId);
      throw error;
    }
    return { kind: "sessionOpened", hostSessionId: session.hostSessionId, providerThreadId: threadId };
  }

  async #closeSession(id: unknown): Promise<void> {
    const session = this.#sessions.get(id);
    // Removed before the turn is stopped, so no new turn can start in the meantime, and a second
    // closing finds nothing to do.
    this.#sessions.delete(id);
    if (session) await stopTurn(session);
  }

  async #sendTurn({ sessionId, turnId, prompt, model, effort }: Fields): Promise<HostAnswer> {
    const session = this.#sessionOf(sessionId);
    if (session.turn) throw new Error("A turn of this session is already running.");
    if (!isText(prompt, MAX_PROMPT_CHARS)) throw new Error("The message is empty or too long.");
    const [trimmedModel, trimmedEffort] = [trimmed(model), trimmed(effort)];
    const stopping = new AbortController();
    // An invalid model or effort is left out and not refused, so the turn runs without it. A
    // missing turn id is replaced by a random one.
    const request: TurnRequest = {
      turnId: typeof turnId === "string" && turnId !== "" ? turnId : randomUUID(),
      prompt,
      ...(isValidModelId(trimmedModel) && { model: trimmedModel }),
      ...(isValidEffortId(trimmedEffort) && { effort: trimmedEffort }),
    };
    const starting = startTurn(this.#options, session, request, stopping.signal, {
      emit: (payload) => tellListeners(session, payload),
      onNativeId: (id) => {
        // Saved only when the id has changed. A failed write doesn't disturb the turn, as the
        // session itself already holds the new id.
        if (id !== session.nativeId) void this.#bind(session, id).catch(() => {});
      },
      // Whoever hears that a turn has ended may send the next message at once.
      beforeEnd: () => {
        session.turn = null;
      },
    });
    const ended = starting.then(
      (turn) => turn.ended,
      () => {
        session.turn = null;
      },
    );
    // Set before the start is awaited: a second message is refused from now on, and an
    // interruption already finds something to abort.
    session.turn = { stopping, ended };
    // A failed start rejects the request here, after the handler above has freed the session for
    // the next message.
    await starting;
    return ACCEPTED;
  }

  async #bind(session: HostSession, nativeId: string | null): Promise<void> {
    const { threadId, identity, workspace } = session;
    // Set at once and not after the write, so the session knows the id even if saving is slow or
    // fails.
    session.nativeId = nativeId;
    await this.#bindings.save(threadId, { provider: identity.provider, nativeId, workspace });
  }
}

/**
 * Blanks count towards the length although a text of nothing else is refused: 262,144 characters
 * pass as a prompt, 262,145 don't.
 */
const isText = (value: unknown, maxLength: number): value is string =>
  typeof value === "string" && value.trim() !== "" && value.length <= maxLength;

const trimmed = (value: unknown): unknown => (typeof value === "string" ? value.trim() : value);

/** Resolves when its program has ended, or should have. */
async function stopTurn({ turn }: HostSession): Promise<void> {
  turn?.stopping.abort();
  // Without a turn the first entry is undefined and wins at once. The timer has no reference, so
  // it doesn't keep the process alive by itself.
  await Promise.race([turn?.ended, delay(LONGEST_STOP_MS, undefined, { ref: false })]);
}

function tellListeners({ listeners }: HostSession, payload: unknown): void {
  // A listener that throws is skipped, so one broken receiver can't keep the payload from the
  // rest.
  for (const listener of listeners) {
    try {
      listener(payload);
    } catch {
      // The others and the turn go on.
    }
  }
}
