/*
 * Serves this computer's agent programs over HTTP to web pages that have paired. A page trades a
 * code for a token, keeps an event stream open and posts its requests, which go on to the harness
 * host. Events of subscribed sessions travel down that stream. Tool calls run the other way: an
 * agent's call enters through the tool server, is sent to the page that last opened the thread,
 * and waits until that page posts the result.
 */
import { createServer, type IncomingMessage, type OutgoingHttpHeaders, type ServerResponse } from "node:http";

import { errorText } from "#foundation/basics/text/error-text.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";

import { BRIDGE_APP, BRIDGE_DEFAULT_PORT, DEFAULT_ALLOWED_ORIGINS } from "../../contract/bridge-address.ts";
import { errorCode } from "../../files/error-code.ts";
import { checkToken } from "../../loopback/bearer-token.ts";
import { closeServer, listen } from "../../loopback/listen.ts";
import { hangUpSoon, LOOPBACK, readBody, sendJson } from "../../loopback/local-request.ts";
import { createWindowRequests } from "../../loopback/window-requests.ts";
import { AssistantHarnessHost } from "../host/harness-host.ts";
import type { HarnessHostOptions } from "../host/harness-options.ts";
import { toolFailure } from "../tool-failure.ts";
import { AssistantToolServer, TOOL_TIMEOUT_MS } from "../tool-server.ts";

import { PairedPage } from "./paired-page.ts";
import { PairingCode } from "./pairing-code.ts";
import { probePage } from "./probe-page.ts";

export interface BridgeOptions extends Omit<HarnessHostOptions, "tools"> {
  /** The address to listen on; others than the loopback address let other computers in. */
  readonly host?: string;
  readonly port?: number;
  /** The pages that may use the bridge. */
  readonly allowedOrigins?: readonly string[];
  /** More names under which the bridge may be asked for, such as that of a proxy. */
  readonly allowedHostNames?: readonly string[];
  /** "standalone" is the file that the web app offers. */
  readonly kind?: "cli" | "standalone";
  /** Of the web app that has offered it. */
  readonly build?: string;
  /** The first one, where it isn't to be random. */
  readonly pairingCode?: string;
  readonly onPairingCode?: (code: string) => void;
}

const MAX_BODY_BYTES = 8 * 1024 ** 2;

type Fields = Readonly<Record<string, unknown>>;

/** Lets the web app, which can't start programs, use the agent programs of this computer. */
export class AssistantBridgeServer {
  readonly #options: BridgeOptions;
  readonly #bindAddress: string;
  readonly #allowedOrigins: readonly string[];
  /**
   * The function is called with a request long after construction, so it may use fields that are
   * set up further down.
   */
  readonly #tools = new AssistantToolServer((request) => this.#askPage(request.threadId, request));
  readonly #harness: AssistantHarnessHost;
  /**
   * A page stays here until the bridge stops, so its token is still accepted after its event
   * stream has broken off.
   */
  readonly #pages: PairedPage[] = [];
  /** Whichever page opened a thread last answers the calls of its agent. */
  readonly #pageOfThread = new Map<string, PairedPage>();
  /**
   * What ends the subscription, by session id. A session has one at most.
   */
  readonly #subscriptions = new Map<string, () => void>();
  readonly #calls = createWindowRequests<unknown>(TOOL_TIMEOUT_MS);
  /** Which page has been asked, by the id of the question. */
  readonly #askedPages = new Map<unknown, PairedPage>();
  readonly #server = createServer((request, response) => {
    // By now the response may be partly written, so the connection is cut instead of sending an
    // error.
    this.#serve(request, response).catch(() => response.destroy());
  });
  /**
   * First the port asked for, then the one that listening has answered. The check of the Host
   * header depends on it.
   */
  #port: number;
  /**
   * Null until the server listens, which is also how start knows that it has work to do.
   */
  #code: PairingCode | null = null;

  constructor(options: BridgeOptions) {
    this.#options = options;
    this.#bindAddress = options.host ?? LOOPBACK;
    this.#port = options.port ?? BRIDGE_DEFAULT_PORT;
    this.#allowedOrigins = options.allowedOrigins ?? DEFAULT_ALLOWED_ORIGINS;
    this.#harness = new AssistantHarnessHost({ ...options, tools: this.#tools });
  }

  get url(): string {
    return `http://${this.#hostName}:${this.#port}`;
  }

  get pairingCode(): string {
    return this.#code?.current ?? "";
  }

  /**
   * Counts pairings, not open streams: a copied tab that pairs again adds one.
   */
  get clientCount(): number {
    return this.#pages.length;
  }

  async start(): Promise<{ readonly url: string; readonly pairingCode: string }> {
    if (!this.#code) {
      // The tool server comes first, so agents can hand in calls as soon as a page can start them.
      await this.#tools.start();
      this.#port = await listen(this.#server, this.#port, this.#bindAddress).catch((error: unknown) => {
        // Only a port in use gets the friendlier text; other failures go on as they are.
        if (errorCode(error) !== "EADDRINUSE") throw error;
        throw new Error(`Another program uses port ${this.#port}, probably a bridge that still runs. End it first.`);
      });
      // Made after listening has succeeded, so no code is announced for a bridge that failed to
      // start.
      this.#code = new PairingCode(this.#options.onPairingCode ?? (() => {}), this.#options.pairingCode);
    }
    return { url: this.url, pairingCode: this.pairingCode };
  }

  /**
   * The order matters. Subscriptions end first, so pages get no events from the closing sessions.
   * Waiting calls are answered before the harness closes, so no agent is left waiting for a page.
   * The tool server outlives the harness, whose agents may still use it.
   */
  async stop(): Promise<void> {
    for (const unsubscribe of this.#subscriptions.values()) unsubscribe();
    this.#subscriptions.clear();
    this.#calls.answerAll(toolFailure("The bridge stopped."));
    // The list is emptied before the first page leaves, so none of their tokens is accepted from
    // here on.
    for (const page of this.#pages.splice(0)) page.leave();
    this.#pageOfThread.clear();
    await this.#harness.close();
    await this.#tools.stop();
    await closeServer(this.#server);
  }

  /**
   * An IPv6 address needs brackets before a port: "::1" becomes "[::1]".
   */
  get #hostName(): string {
    return this.#bindAddress.includes(":") ? `[${this.#bindAddress}]` : this.#bindAddress;
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { headers, method } = request;
    const { origin } = headers;
    // Other sites may have a name of theirs lead here.
    if (!this.#isOwnName(headers.host ?? "")) return refuse(response, 403, "Forbidden host.");
    // Requests without an origin, such as those of command-line programs, pass here; the token
    // check further down still applies to them.
    if (origin !== undefined && !this.#allowedOrigins.includes(origin)) {
      return refuse(response, 403, "This web origin may not use the assistant bridge.");
    }
    const cors = corsHeaders(origin);
    // A browser sends this preflight without the token, so it has to be answered before the token
    // is asked for.
    if (method === "OPTIONS") return void response.writeHead(204, cors).end();

    // The base merely lets a relative path be parsed; its host name isn't used.
    const { pathname, searchParams } = new URL(request.url ?? "/", "http://bridge");
    const route = `${method} ${pathname}`;
    const hello = { app: BRIDGE_APP, version: 1, kind: this.#options.kind ?? "cli", build: this.#options.build };
    // Still optional here, since the greeting, the probe and pairing work without a token.
    const page = this.#pages.find(({ token }) => checkToken(headers.authorization, token));
    if (route === "GET /v1/hello") {
      return sendJson(response, 200, JSON.stringify({ ...hello, paired: page !== undefined }), cors);
    }
    if (route === "GET /v1/probe") {
      const probe = probePage(searchParams, this.#allowedOrigins, hello);
      return void response.writeHead(probe.status, probe.headers).end(probe.body);
    }
    if (route === "POST /v1/pair") {
      if (origin === undefined) return refuse(response, 403, "Pair from the web app.");
      const body = await readJson(request, response, cors);
      if (!body) return;
      // A copy of a paired tab needs no code.
      const mayPair = page !== undefined || (await this.#checkCode(body["code"]));
      if (!mayPair) return refuse(response, 403, "Wrong pairing code.", cors);
      // Even a copied tab gets a page of its own, so the two don't share a token, a stream or a
      // set of sessions.
      return sendJson(response, 200, JSON.stringify({ token: this.#addPage().token }), cors);
    }
    if (!page) return refuse(response, 401, "Not paired with this bridge.", cors);
    if (route === "GET /v1/events") {
      response.writeHead(200, {
        ...cors,
        "Content-Type": "text/event-stream; charset=utf-8",
        "Cache-Control": "no-store",
        Connection: "keep-alive",
        "X-Content-Type-Options": "nosniff",
      });
      // The response stays open, and the page writes its events to it from now on.
      return page.listen(response);
    }
    // Everything that remains is a POST, which is why #answer needs the path alone.
    if (method !== "POST") return refuse(response, 404, "Not found.", cors);
    const body = await readJson(request, response, cors);
    if (!body) return;
    try {
      const answer = await this.#answer(page, pathname, body);
      if (answer) sendJson(response, 200, JSON.stringify(answer), cors);
      else refuse(response, 404, "Not found.", cors);
    } catch (error) {
      // A session of another page gives 403. Whatever else fails, the harness included, is
      // reported as 400 with its message.
      const status = error instanceof ForeignSessionError ? 403 : 400;
      refuse(response, status, errorText(error), cors);
    }
  }

  #isOwnName(host: string): boolean {
    // The name "localhost" is added only when bound to the loopback address. On port 5000,
    // "localhost:5000" then passes and "localhost:6000" doesn't.
    const names = this.#bindAddress === LOOPBACK ? [this.#hostName, "localhost"] : [this.#hostName];
    const { allowedHostNames = [] } = this.#options;
    // A proxy in front of the bridge keeps the name and drops the port.
    return (
      [...names, ...allowedHostNames].some((name) => host === `${name}:${this.#port}`) ||
      allowedHostNames.includes(host)
    );
  }

  async #checkCode(code: unknown): Promise<boolean> {
    // Spaces around the code are dropped. Before there is a code the optional call gives
    // undefined, which counts as wrong.
    return (await this.#code?.check(typeof code === "string" ? code.trim() : "")) === true;
  }

  #addPage(): PairedPage {
    // The callback refers to the constant being assigned, so PairedPage must not call it from its
    // constructor.
    const page = new PairedPage(() => void this.#closeSessions(page));
    this.#pages.push(page);
    return page;
  }

  /** Null for what there is not. */
  async #answer(page: PairedPage, path: string, body: Fields): Promise<object | null> {
    const sessionId = String(body["sessionId"]);
    switch (path) {
      case "/v1/request": {
        // The ids of sessions are secrets of the pages that have opened them.
        const answer = await this.#harness.request(body);
        // Opening is what makes a session the page's own, and the cases below go by that set. When
        // a second page opens the same thread, the thread's tool calls move to it.
        if (answer.kind === "sessionOpened") {
          page.sessions.add(String(answer["hostSessionId"]));
          this.#pageOfThread.set(String(answer["providerThreadId"]), page);
        }
        return answer;
      }
      case "/v1/subscribe":
        if (!page.sessions.has(sessionId)) throw new ForeignSessionError("Unknown session.");
        // Without this, a second subscription would double the events, and the first could no
        // longer be ended.
        this.#unsubscribe(sessionId);
        this.#subscriptions.set(
          sessionId,
          this.#harness.subscribe(sessionId, (payload) => page.send("harness", { sessionId, payload })),
        );
        return { ok: true };
      case "/v1/unsubscribe":
        // The id of a foreign session is ignored, and the answer doesn't give that away.
        if (page.sessions.has(sessionId)) this.#unsubscribe(sessionId);
        return { ok: true };
      case "/v1/toolResult":
        // A result counts only from the page that was asked, and only while the question is open.
        // Others get the same answer without effect.
        if (this.#askedPages.get(body["id"]) === page) this.#calls.answer(body["id"], body["result"]);
        return { ok: true };
      default:
        return null;
    }
  }

  #unsubscribe(sessionId: string): void {
    this.#subscriptions.get(sessionId)?.();
    this.#subscriptions.delete(sessionId);
  }

  async #closeSessions(page: PairedPage): Promise<void> {
    // The sessions are closed side by side, so a slow one doesn't hold up the rest.
    await Promise.all(
      [...page.sessions].map((sessionId) => this.#harness.request({ kind: "closeSession", sessionId })),
    );
  }

  async #askPage(threadId: string, request: object): Promise<unknown> {
    const page = this.#pageOfThread.get(threadId);
    if (!page) return toolFailure("The web app that started this turn is gone.");
    let question = "";
    const answer = await this.#calls.ask(async (id) => {
      question = id;
      // Noted before sending, since the result is accepted only from the page found here.
      this.#askedPages.set(id, page);
      page.send("tool", { id, request });
    });
    // Once the wait is over the id is forgotten, so a late result finds no asked page.
    this.#askedPages.delete(question);
    return answer ?? toolFailure("The web app did not answer in time.");
  }
}

/** The page asks for what another one has opened. */
class ForeignSessionError extends Error {}

/** Lets the page of that origin read the answer. */
const corsHeaders = (origin: string | undefined): OutgoingHttpHeaders =>
  origin === undefined
    ? {}
    : {
        "Access-Control-Allow-Origin": origin,
        Vary: "Origin",
        "Access-Control-Allow-Headers": "Authorization, Content-Type",
        "Access-Control-Allow-Methods": "GET, POST",
        "Access-Control-Max-Age": "600",
        // Browsers ask this before a public page may reach a server on the user's computer.
        "Access-Control-Allow-Private-Network": "true",
      };

/**
 * Without the CORS headers a web page can't read the error text, only that the request failed.
 */
const refuse = (response: ServerResponse, status: number, error: string, headers?: OutgoingHttpHeaders): void =>
  sendJson(response, status, JSON.stringify({ error }), headers);

/** Answers null when the request was refused. */
async function readJson(
  request: IncomingMessage,
  response: ServerResponse,
  cors: OutgoingHttpHeaders,
): Promise<Fields | null> {
  const text = await readBody(request, MAX_BODY_BYTES);
  if (text === null) {
    // The answer goes out before the connection is given up, so the caller can learn the reason.
    refuse(response, 413, "Request too large.", cors);
    hangUpSoon(request);
    return null;
  }
  try {
    // An empty body counts as an empty object, so a POST without fields isn't an error.
    const value: unknown = JSON.parse(text || "{}");
    return fieldsOf(value);
  } catch {
    refuse(response, 400, "Invalid JSON.", cors);
    return null;
  }
}
