import type { PageTransport } from "../../../bridge/page-bridge.ts";
import { attachParts, detachParts } from "../message-parts.ts";
import {
  ATTACHMENTS_ADDRESS,
  type Attachment,
  type Envelope,
  type MainMessage,
  type PageMessage,
} from "../page-message.ts";

interface PendingCall {
  resolve(value: never): void;
  reject(error: Error): void;
}

interface MessageChannel extends PageTransport {
  send(message: PageMessage): Promise<void>;
  /** Takes a message of the main process. Answers whether anything here waits for it. */
  receive(text: string): boolean;
}

/** `post` hands a text to the main process. */
export function createPageTransport(post: (text: string) => void): MessageChannel {
  const pending = new Map<number, PendingCall>();
  const listeners = new Map<string, Set<(args: never) => void>>();
  let lastId = 0;
  // What carries attachments takes longer on its way, and nothing may overtake it.
  let sent = Promise.resolve();
  let received = Promise.resolve();

  const send = (message: PageMessage): Promise<void> => {
    const { rest, parts } = detachParts(message);
    // Copied now, since the page may go on changing its bytes.
    const blobs = parts.map(({ content, place }) => ({ blob: new Blob([content]), form: formOf(content), place }));
    const earlier = sent;
    const posted = (async () => {
      const attachments = await Promise.all(blobs.map(upload));
      await earlier;
      post(JSON.stringify({ message: rest, attachments }));
    })();
    sent = posted.catch(() => {});
    return posted;
  };

  const deliver = (message: MainMessage<never>): void => {
    if (message.type === "notice") {
      for (const listener of listeners.get(message.kind) ?? []) {
        try {
          listener(message.args);
        } catch (error) {
          reportError(error);
        }
      }
      return;
    }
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
        send({ type: "call", id, kind, args }).catch((error: Error) => {
          pending.delete(id);
          reject(error);
        });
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
      const { message, attachments }: Envelope<MainMessage<never>> = JSON.parse(text);
      const whole = Promise.all(attachments.map(download)).then(
        (parts) => {
          attachParts(message, parts);
          return message;
        },
        (error: Error) => {
          if (message.type !== "result") throw error;
          return { type: "failure", id: message.id, reason: error.message } as const;
        },
      );
      received = received
        .then(() => whole)
        .then(deliver)
        .catch(reportError);
      return message.type !== "notice" || (listeners.get(message.kind)?.size ?? 0) > 0;
    },
  };
}

const formOf = (content: string | Uint8Array): Attachment["form"] => (typeof content === "string" ? "text" : "bytes");

async function upload({ blob, form, place }: Omit<Attachment, "id"> & { readonly blob: Blob }): Promise<Attachment> {
  const response = await fetch(ATTACHMENTS_ADDRESS, { method: "POST", body: blob });
  if (!response.ok) throw new Error(`The desktop program refused an attachment (${response.status})`);
  return { id: await response.text(), form, place };
}

async function download({ id, form, place }: Attachment): Promise<Pick<Attachment, "place"> & { content: unknown }> {
  const response = await fetch(ATTACHMENTS_ADDRESS + id);
  if (!response.ok) throw new Error(`An attachment of the desktop program is missing (${response.status})`);
  return { place, content: form === "text" ? await response.text() : new Uint8Array(await response.arrayBuffer()) };
}
