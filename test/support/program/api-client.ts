/** Clients of the agent API, and a document for them whose kernel computes whatever they ask for. */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { apiErrorPayload } from "#interface/agent-api/errors/api-error.ts";
import { AgentApiSession } from "#interface/agent-api/session/agent-api-session.ts";
import { TEMPLATE_HOST } from "#interface/agent-api/session/app-session-host.ts";
import type { ApiSessionHost } from "#interface/agent-api/session/session-host.ts";
import { createDocumentStore, type DocumentStore } from "#store/document/document-store.ts";

import { ScriptedKernel } from "../kernel/scripted-kernel.ts";

export interface TestDocument {
  readonly store: DocumentStore;
  readonly kernel: ScriptedKernel;
}

export async function openDocument(
  features: readonly FeatureRecord[],
  kernel = new ScriptedKernel(),
): Promise<TestDocument> {
  const store = createDocumentStore();
  store.getState().attachKernel(kernel);
  store.getState().loadDocument(features);
  await kernel.finishAll();
  await store.getState().whenSettled();
  return { store, kernel };
}

/** An outside agent that may do all that the window allows, to a document of its own. */
export const OUTSIDE_AGENT: ApiSessionHost = {
  ...TEMPLATE_HOST,
  lease: { kind: "external", label: "External agent" },
};

export class ApiClient {
  readonly session: AgentApiSession;
  readonly #kernel: ScriptedKernel;

  constructor({ store, kernel }: TestDocument, host: ApiSessionHost = OUTSIDE_AGENT) {
    this.#kernel = kernel;
    this.session = new AgentApiSession(store, kernel, host);
  }

  /** Answers the result, or what the client is told instead. */
  ask(method: string, params?: unknown): Promise<unknown> {
    return this.session.handle(method, params).catch(apiErrorPayload);
  }

  /** Has the kernel compute what the request needs. */
  async call(method: string, params?: unknown): Promise<unknown> {
    return this.handle(method, params).catch(apiErrorPayload);
  }

  /** Like `call`, but rejects with what the client is told instead of a result. */
  async handle(method: string, params?: unknown): Promise<unknown> {
    const answer = this.session.handle(method, params);
    let isAnswered = false;
    const serve = async (): Promise<void> => {
      await this.#kernel.finishAll();
      if (!isAnswered) return serve();
    };
    const end = (): void => {
      isAnswered = true;
    };
    await Promise.all([answer.then(end, end), serve()]);
    return answer;
  }
}
