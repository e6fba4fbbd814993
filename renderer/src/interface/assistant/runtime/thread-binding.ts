import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { AssistantSession } from "#foundation/model/assistant/assistant-session.ts";

import { assistantSessionActions } from "../conversations/session-store.ts";
import type { AgentEvent } from "../events/agent-event.ts";

import { assistantRuntime, type BoundThread } from "./assistant-runtime.ts";
import { assistantStore } from "./assistant-store.ts";
import { postNote } from "./local-events.ts";
import { assistantSystemPrompt } from "./system-prompt.ts";
import { imagesOfStoredRows } from "./turns/flush-transcript.ts";

/** The agent's own conversation for this one: the open one, or that of an earlier turn, or a new one. */
export async function ensureThread(
  conversation: AssistantSession,
  provider: AgentProvider,
  onEvent: (event: AgentEvent) => void,
): Promise<BoundThread> {
  const { thread, kit, bridge, store } = assistantRuntime;
  const found = assistantStore
    .getState()
    .discoveries.find((discovery) => discovery.state === "available" && discovery.identity.provider === provider);
  if (thread?.conversationId === conversation.id && thread.adapter.identity.provider === provider) {
    const { canonicalExecutableHash: hash } = thread.adapter.identity;
    const wasUpdated = found?.state === "available" && found.identity.canonicalExecutableHash !== hash;
    // The host starts no program but the one that the thread was opened for.
    if (!wasUpdated) return thread;
  }
  await dropThread();
  if (!kit || !bridge || !store || found?.state !== "available") {
    throw new Error("The selected agent CLI is not available; refresh the list.");
  }
  const adapter = kit.create(found.identity, bridge.harness);
  const resumeThreadId = conversation.provider === provider ? conversation.threadId : undefined;
  const { threadId } = await adapter.startThread({
    systemPrompt: assistantSystemPrompt(store.getState()),
    ...(resumeThreadId !== undefined && { resumeThreadId }),
  });
  const unsubscribe = await adapter.subscribe(threadId, onEvent);
  const bound: BoundThread = { adapter, conversationId: conversation.id, threadId, unsubscribe };
  assistantRuntime.thread = bound;
  if (resumeThreadId !== undefined && resumeThreadId !== threadId) {
    postNote(
      "The agent CLI could not continue its earlier conversation; this turn starts a new one (the transcript above stays).",
      threadId,
    );
  }
  // Each agent has models of its own.
  const former = conversation.provider === provider ? {} : { model: undefined, effort: undefined };
  assistantSessionActions.update(conversation.id, (session) =>
    withFields<AssistantSession>(session, { threadId, provider, ...former }),
  );
  assistantStore.setState({ images: imagesOfStoredRows() });
  return bound;
}

/** Lets the host close the agent's conversation; it can be resumed later. */
export async function dropThread(): Promise<void> {
  const { thread } = assistantRuntime;
  if (!thread) return;
  assistantRuntime.thread = null;
  thread.unsubscribe();
  try {
    await thread.adapter.stop(thread.threadId);
  } catch {
    // The host has closed it already, or is gone.
  }
}
