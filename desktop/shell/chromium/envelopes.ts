import { attachParts, detachParts } from "./message-parts.ts";
import type { Attachment, Envelope, MainMessage, PageMessage } from "./page-message.ts";
import type { Attachments } from "./page-origin.ts";

/** What is large waits among the attachments until the page fetches it. */
export function packEnvelope(message: MainMessage, waiting: Attachments): string {
  const { rest, parts } = detachParts(message);
  const attachments = parts.map(({ content, place }): Attachment => {
    const isText = typeof content === "string";
    return { id: waiting.add(isText ? Buffer.from(content) : content), form: isText ? "text" : "bytes", place };
  });
  return JSON.stringify({ message: rest, attachments });
}

/** The page has left the attachments before it sent the message. */
export function openEnvelope(text: string, left: Attachments): PageMessage {
  const { message, attachments }: Envelope<PageMessage> = JSON.parse(text);
  const parts = attachments.map(({ id, form, place }) => {
    const bytes = left.take(id);
    return { place, content: form === "text" ? bytes?.toString() : bytes };
  });
  attachParts(message, parts);
  return message;
}
