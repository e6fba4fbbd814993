import { randomBytes } from "node:crypto";

import type { PageSession } from "./debugging-pipe.ts";
import { openEnvelope, packEnvelope } from "./envelopes.ts";
import type { MainMessage } from "./page-message.ts";
import { type Attachments, PAGE_ORIGIN } from "./page-origin.ts";

interface PageLinkParts {
  readonly session: PageSession;
  /** The window's outermost frame; nothing else may call the main process. */
  readonly frameId: string;
  readonly attachments: Attachments;
  readonly answer: (kind: string, args: readonly unknown[]) => Promise<unknown>;
  readonly onLoaded: () => void;
  readonly onResized: () => void;
}

/** Carries messages between the main process and the page, which may load any number of times. */
export interface PageLink {
  /** The names of the page's global functions for messages in either direction. */
  readonly names: { readonly send: string; readonly receive: string };
  /** Answers whether anything in the page listens for it. */
  readonly notify: (kind: string, args: readonly unknown[]) => Promise<boolean>;
}

export function linkPage({ session, frameId, attachments, answer, onLoaded, onResized }: PageLinkParts): PageLink {
  const key = randomBytes(8).toString("hex");
  const names = { send: `send-${key}`, receive: `receive-${key}` };
  /** Where the page's scripts run now. */
  let page: number | null = null;

  const post = async (message: MainMessage, receiver: number): Promise<boolean> => {
    const { result } = await session.send("Runtime.callFunctionOn", {
      functionDeclaration: "function (name, text) { return this[name](text); }",
      executionContextId: receiver,
      arguments: [{ value: names.receive }, { value: packEnvelope(message, attachments) }],
      returnByValue: true,
    });
    return result.value === true;
  };
  const call = async (id: number, kind: string, args: readonly unknown[], caller: number): Promise<void> => {
    const message: MainMessage = await answer(kind, args).then(
      (value) => ({ type: "result", id, value }),
      (error: unknown) => ({ type: "failure", id, reason: error instanceof Error ? error.message : String(error) }),
    );
    // The page may have gone meanwhile.
    await post(message, caller).catch(() => {});
  };

  session.on("Runtime.executionContextCreated", ({ context }) => {
    const { isDefault, frameId: owner } = context.auxData ?? {};
    if (isDefault !== true || owner !== frameId) return;
    page = context.origin === PAGE_ORIGIN ? context.id : null;
    attachments.clear();
  });
  session.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    if (name !== names.send || executionContextId !== page) return;
    const message = openEnvelope(payload, attachments);
    if (message.type === "loaded") onLoaded();
    else if (message.type === "resized") onResized();
    else void call(message.id, message.kind, message.args, executionContextId);
  });

  return {
    names,
    notify: async (kind, args) =>
      page !== null && (await post({ type: "notice", kind, args }, page).catch(() => false)),
  };
}
