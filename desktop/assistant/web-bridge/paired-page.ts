import type { ServerResponse } from "node:http";

import { createToken } from "../../loopback/bearer-token.ts";

const MOST_WAITING = 512;
const PING_MS = 15_000;
/** A page that is only loaded again has connected anew long before. */
const LONGEST_ABSENCE_MS = 60_000;

/** A page of the web app whose user has entered the code. */
export class PairedPage {
  readonly token = createToken();
  /** The host's sessions that it has opened. */
  readonly sessions = new Set<string>();
  readonly #onGone: () => void;
  #stream: ServerResponse | null = null;
  #absence: NodeJS.Timeout | undefined;
  /** What it has yet to hear, while it doesn't listen. */
  #backlog: string[] = [];

  constructor(onGone: () => void) {
    this.#onGone = onGone;
  }

  /** Sends all events here from now on; the page has no other stream. */
  listen(stream: ServerResponse): void {
    this.#stream?.end();
    this.#stream = stream;
    clearTimeout(this.#absence);
    stream.write(`: connected\n\n${this.#backlog.join("")}`);
    this.#backlog = [];
    const pings = setInterval(() => stream.write(": ping\n\n"), PING_MS);
    stream.once("close", () => {
      clearInterval(pings);
      if (this.#stream !== stream) return;
      this.#stream = null;
      this.#absence = setTimeout(this.#onGone, LONGEST_ABSENCE_MS).unref();
    });
  }

  send(event: "harness" | "tool", data: object): void {
    const entry = `event: ${event}\ndata: ${JSON.stringify(data)}\n\n`;
    if (this.#stream) this.#stream.write(entry);
    else if (this.#backlog.length < MOST_WAITING) this.#backlog.push(entry);
  }

  leave(): void {
    const stream = this.#stream;
    this.#stream = null;
    clearTimeout(this.#absence);
    stream?.end();
  }
}
