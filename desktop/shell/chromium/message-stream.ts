import { base64ToBytes, bytesToBase64 } from "#foundation/basics/bytes/base64.ts";

import { textPieces } from "../../files/text-pieces.ts";

import { attachPart, detachParts, type Place } from "./message-parts.ts";

/** A message without its large parts, whose pieces have gone before it. */
interface Envelope {
  readonly message: unknown;
  readonly parts: readonly { readonly place: Place; readonly pieceCount: number }[];
}

/** How the pieces begin; an envelope begins with a brace. */
const TEXT_MARK = "+";
const BYTES_MARK = "*";

/** Small enough that neither side is busy with one for long. */
const TEXT_PIECE = 2 ** 16;
/** A multiple of three, so that only the last piece is padded. */
const BYTES_PIECE = 3 * 2 ** 14;

/**
 * Sends messages one after the other, and answers what the other side says to each. Large texts and bytes go before
 * their message, in pieces.
 */
export function createSender<Answer>(
  post: (text: string) => Promise<Answer>,
): (message: unknown, areBytesLent?: boolean) => Promise<Answer> {
  let last: Promise<unknown> = Promise.resolve();
  return (message, areBytesLent) => {
    const { rest, parts } = detachParts(message, areBytesLent);
    const send = async (): Promise<Answer> => {
      const sentParts: Envelope["parts"][number][] = [];
      for (const { content, place } of parts) {
        let pieceCount = 0;
        for (const piece of typeof content === "string" ? piecesOfText(content) : piecesOfBytes(content)) {
          await post(piece);
          pieceCount += 1;
        }
        sentParts.push({ place, pieceCount });
      }
      const envelope: Envelope = { message: rest, parts: sentParts };
      return post(JSON.stringify(envelope));
    };
    const sent = last.then(send);
    last = sent.catch(() => {});
    return sent;
  };
}

function* piecesOfText(text: string): Generator<string, void, undefined> {
  for (const piece of textPieces(text, TEXT_PIECE)) yield TEXT_MARK + piece;
}

function* piecesOfBytes(bytes: Uint8Array): Generator<string, void, undefined> {
  let start = 0;
  do {
    yield BYTES_MARK + bytesToBase64(bytes.subarray(start, start + BYTES_PIECE));
    start += BYTES_PIECE;
  } while (start < bytes.length);
}

/** Puts together what a sender has taken apart. */
export class MessageReader<Message> {
  #pieces: (string | Uint8Array)[] = [];

  /** Answers null until the message is complete. */
  read(text: string): Message | null {
    if (text.startsWith(TEXT_MARK)) this.#pieces.push(text.slice(1));
    else if (text.startsWith(BYTES_MARK)) this.#pieces.push(base64ToBytes(text.slice(1)));
    else return this.#complete(JSON.parse(text));
    return null;
  }

  #complete({ message, parts }: Envelope & { readonly message: Message }): Message {
    let start = 0;
    for (const { place, pieceCount } of parts) {
      attachPart(message, place, joined(this.#pieces.slice(start, start + pieceCount)));
      start += pieceCount;
    }
    this.#pieces = [];
    return message;
  }
}

function joined(pieces: readonly (string | Uint8Array)[]): string | Uint8Array {
  const chunks = pieces.filter((piece) => typeof piece !== "string");
  if (chunks.length === 0) return pieces.join("");
  const bytes = new Uint8Array(chunks.reduce((length, chunk) => length + chunk.length, 0));
  let end = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, end);
    end += chunk.length;
  }
  return bytes;
}
