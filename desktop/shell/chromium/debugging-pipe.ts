import type { Readable, Writable } from "node:stream";

import type { BrowserCommands, BrowserEvents } from "./browser-protocol.ts";

/** The answer to the command with that id, or an event; what they carry is as `browser-protocol.ts` says. */
interface Message {
  readonly id?: number;
  readonly result: never;
  readonly error?: { readonly message: string };
  readonly method: string;
  readonly params: never;
}

/** The commands and events of one page. */
export interface PageSession {
  send<Method extends keyof BrowserCommands>(
    method: Method,
    params: BrowserCommands[Method]["params"],
  ): Promise<BrowserCommands[Method]["result"]>;
  /** For commands that fail only when the page has gone. */
  tell<Method extends keyof BrowserCommands>(method: Method, params: BrowserCommands[Method]["params"]): void;
  on: DebuggingPipe["on"];
}

interface PendingCommand {
  readonly method: string;
  readonly resolve: (result: never) => void;
  readonly reject: (error: Error) => void;
}

/**
 * Drives the browser over two inherited pipes, which no other process can reach. Messages end with a zero byte. The
 * browser ends when the pipes close, so it never outlives the program for long.
 */
export class DebuggingPipe {
  readonly #output: Writable;
  readonly #pending = new Map<number, PendingCommand>();
  readonly #listeners = new Map<string, ((params: never) => void)[]>();
  #parts: Buffer[] = [];
  #lastId = 0;
  #isClosed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    input.on("data", (bytes: Buffer) => this.#read(bytes));
    input.on("close", () => this.#close());
    input.on("error", () => this.#close());
    output.on("error", () => this.#close());
  }

  /** Commands take effect in the order in which they are sent. */
  send<Method extends keyof BrowserCommands>(
    method: Method,
    params: BrowserCommands[Method]["params"],
    sessionId?: string,
  ): Promise<BrowserCommands[Method]["result"]> {
    if (this.#isClosed) return Promise.reject(new Error("The browser has ended"));
    this.#lastId += 1;
    const id = this.#lastId;
    this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.#pending.set(id, { method, resolve, reject });
    });
  }

  on<Event extends keyof BrowserEvents>(event: Event, listener: (params: BrowserEvents[Event]) => void): void {
    this.#listeners.set(event, [...(this.#listeners.get(event) ?? []), listener]);
  }

  /** Events are those of every page, but the program's window is the only one. */
  async attach(targetId: string): Promise<PageSession> {
    const { sessionId } = await this.send("Target.attachToTarget", { targetId, flatten: true });
    return {
      send: (method, params) => this.send(method, params, sessionId),
      tell: (method, params) => void this.send(method, params, sessionId).catch(() => {}),
      on: (event, listener) => this.on(event, listener),
    };
  }

  #read(bytes: Buffer): void {
    let start = 0;
    for (let end = bytes.indexOf(0); end >= 0; end = bytes.indexOf(0, start)) {
      this.#parts.push(bytes.subarray(start, end));
      start = end + 1;
      const text = Buffer.concat(this.#parts).toString();
      this.#parts = [];
      this.#receive(JSON.parse(text));
    }
    if (start < bytes.length) this.#parts.push(bytes.subarray(start));
  }

  #receive({ id, result, error, method, params }: Message): void {
    if (id === undefined) {
      for (const listener of this.#listeners.get(method) ?? []) listener(params);
      return;
    }
    const command = this.#pending.get(id);
    this.#pending.delete(id);
    if (error) command?.reject(new Error(`${command.method}: ${error.message}`));
    else command?.resolve(result);
  }

  #close(): void {
    this.#isClosed = true;
    for (const { reject } of this.#pending.values()) reject(new Error("The browser has ended"));
    this.#pending.clear();
  }
}
