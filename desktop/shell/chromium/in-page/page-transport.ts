import type { PageTransport } from "../../../bridge/page-bridge.ts";
import { createSender, MessageReader } from "../message-stream.ts";
import type { MainMessage, PageMessage } from "../page-message.ts";

interface PendingCall {
  resolve(value: never): void;
  reject(error: Error): void;
}

interface MessageChannel extends PageTransport {
  readonly send: (message: PageMessage, areBytesLent?: boolean) => Promise<void>;
  /** Takes a text of the main process. Answers whether anything here waits for its message. */
  readonly receive: (text: string) => boolean;
}

/** `post` hands a text to the main process. */
export function createPageTransport(post: (text: string) => void): MessageChannel {
  const pending = new Map<number, PendingCall>();
  const listeners = new Map<string, Set<(args: never) => void>>();
  const reader = new MessageReader<MainMessage<never>>();
  let lastId = 0;

  const send: MessageChannel["send"] = createSender(async (text) => {
    post(text);
    // Between the pieces of a large message the page goes on with its other work.
    await scheduler.postTask(() => {});
  });

  const tellListeners = (kind: string, args: never): boolean => {
    const ofKind = listeners.get(kind);
    for (const listener of ofKind ?? []) {
      try {
        listener(args);
      } catch (error) {
        reportError(error);
      }
    }
    return ofKind !== undefined && ofKind.size > 0;
  };
  const settle = (message: Exclude<MainMessage<never>, { readonly type: "notice" }>): void => {
    const call = pending.get(message.id);
    pending.delete(message.id);
    if (message.type === "result") call?.resolve(message.value);
    else call?.reject(new Error(message.reason));
  };

  return {
    send,
    call(kind, args) {
      lastId += 1;
      const id = lastId;
      return new Promise((resolve, reject) => {
        pending.set(id, { resolve, reject });
        // Copying a large export would hold the window, and nobody changes it any more.
        send({ type: "call", id, kind, args }, kind === "project.writeBinary").catch(reject);
      });
    },
    listen(kind, listener) {
      const ofKind = listeners.get(kind) ?? new Set();
      listeners.set(kind, ofKind);
      // A function of its own, since the same listener may be added twice.
      const hear = (args: Parameters<typeof listener>): void => listener(...args);
      ofKind.add(hear);
      return () => void ofKind.delete(hear);
    },
    receive(text) {
      const message = reader.read(text);
      if (message?.type === "notice") return tellListeners(message.kind, message.args);
      if (message) settle(message);
      return true;
    },
  };
}
