import { randomBytes } from "node:crypto";

import { errorText } from "#foundation/basics/text/error-text.ts";

import type { PageSession } from "./debugging-pipe.ts";
import { createSender, MessageReader } from "./message-stream.ts";
import type { MainMessage, PageMessage, StoredTexts } from "./page-message.ts";
import { PAGE_ORIGIN } from "./page-origin.ts";

interface PageLinkParts {
  readonly session: PageSession;
  /** The window's outermost frame; nothing else may call the main process. */
  readonly frameId: string;
  readonly answer: (kind: string, args: readonly unknown[]) => Promise<unknown>;
  readonly onLoading: () => void;
  readonly onLoaded: () => void;
  readonly onStored: (texts: StoredTexts) => void;
  readonly onResized: () => void;
}

/** Carries messages between the main process and the page, which may load any number of times. */
export interface PageLink {
  /** The names of the page's global functions for messages in either direction. */
  readonly names: { readonly send: string; readonly receive: string };
  /** Answers whether anything in the page listens for it. */
  readonly notify: (kind: string, args: readonly unknown[]) => Promise<boolean>;
}

/** A page that has loaded; when it loads again, that is another one. */
interface LoadedPage {
  /** Where its scripts run. */
  readonly contextId: number;
  readonly reader: MessageReader<PageMessage>;
  readonly send: (message: MainMessage) => Promise<boolean>;
}

export function linkPage({
  session,
  frameId,
  answer,
  onLoading,
  onLoaded,
  onStored,
  onResized,
}: PageLinkParts): PageLink {
  const key = randomBytes(8).toString("hex");
  const names = { send: `send-${key}`, receive: `receive-${key}` };
  let page: LoadedPage | null = null;

  const meet = (contextId: number): LoadedPage => ({
    contextId,
    reader: new MessageReader(),
    send: createSender(async (text) => {
      const { result } = await session.send("Runtime.callFunctionOn", {
        functionDeclaration: "function (name, text) { return this[name](text); }",
        executionContextId: contextId,
        arguments: [{ value: names.receive }, { value: text }],
        returnByValue: true,
      });
      return result.value === true;
    }),
  });
  const call = async (id: number, kind: string, args: readonly unknown[], caller: LoadedPage): Promise<void> => {
    const message: MainMessage = await answer(kind, args).then(
      (value) => ({ type: "result", id, value }),
      (error: unknown) => ({ type: "failure", id, reason: errorText(error) }),
    );
    // The page may have gone meanwhile.
    await caller.send(message).catch(() => {});
  };

  session.on("Runtime.executionContextCreated", ({ context }) => {
    const { isDefault, frameId: owner } = context.auxData ?? {};
    if (isDefault !== true || owner !== frameId) return;
    page = context.origin === PAGE_ORIGIN ? meet(context.id) : null;
    onLoading();
  });
  session.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    if (name !== names.send || executionContextId !== page?.contextId) return;
    const message = page.reader.read(payload);
    if (message?.type === "loaded") onLoaded();
    else if (message?.type === "stored") onStored(message.texts);
    else if (message?.type === "resized") onResized();
    else if (message) void call(message.id, message.kind, message.args, page);
  });

  return {
    names,
    notify: async (kind, args) => (await page?.send({ type: "notice", kind, args }).catch(() => false)) ?? false,
  };
}
