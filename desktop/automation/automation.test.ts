/*
 * Tests the automation switch and its HTTP server together, with a variable in place of the page.
 * A request travels from the HTTP client through the server to notify, which hands it to the
 * current listener; the answer comes back through the respond handler under the same id. All tests
 * share one automation, which is switched on before each of them and stopped after it, so its port
 * and token are read anew each time. Tests replace the listener to answer late, differently or not
 * at all.
 */
import { Agent, type OutgoingHttpHeaders, request } from "node:http";
import { text } from "node:stream/consumers";
import { setImmediate as nextTurn } from "node:timers/promises";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import type { NotifyPage } from "../contract/bridge-kinds.ts";
import type { AutomationStatus } from "../contract/desktop-bridge.ts";

import { createAutomation } from "./automation-calls.ts";

/**
 * Written out as a number, so that a changed limit in the server makes a test fail.
 */
const MAX_BODY_BYTES = 100_663_296;

type Listener = (id: string, body: string) => void;

/** What listens in the page; null while it loads. */
let listener: Listener | null = null;
/**
 * Answers whether anything listened, as the automation relies on this to tell that the window is
 * missing.
 */
const notify: NotifyPage = async (_kind, ...args) => {
  listener?.(String(args[0]), String(args[1]));
  return listener !== null;
};
const { handlers, forgetPage, stop } = createAutomation(notify);
const respond = handlers["automation.respond"];

let endpoint: AutomationStatus;
beforeEach(async () => {
  // By default the page answers at once, even before notify has returned.
  listener = (id, body) => void respond(id, `answer to ${body}`);
  endpoint = await handlers["automation.setEnabled"](true);
});
afterEach(stop);

interface Post {
  readonly method?: string;
  readonly path?: string;
  readonly headers?: OutgoingHttpHeaders;
  readonly body?: string | Uint8Array;
  /** Keeps the connection. */
  readonly agent?: Agent;
}

/** Asks as an agent does that the user has given the token, but for what is given. */
async function post({ method = "POST", path = "/rpc", headers = {}, body = "{}", agent }: Post = {}) {
  const { port, token } = endpoint;
  // The given headers come last, so a test can replace the token; Host is left to Node.js unless
  // it is given.
  const sent = request({
    port,
    host: "127.0.0.1",
    method,
    path,
    agent,
    headers: { Authorization: `Bearer ${token}`, ...headers },
  });
  // The listeners are attached before the body is sent, so that no early response or error is
  // missed.
  const answered = new Promise<{ status: number | undefined; headers: OutgoingHttpHeaders; body: string }>(
    (resolve, reject) => {
      sent.once("error", reject);
      sent.once("response", (response) => {
        text(response).then(
          (answer) => resolve({ status: response.statusCode, headers: response.headers, body: answer }),
          reject,
        );
      });
    },
  );
  sent.end(body);
  return answered;
}

const ORIGIN = [403, "permissionDenied", "Browser-originated requests are not accepted"] as const;
const HOST = [403, "permissionDenied", "Host header must name the loopback endpoint"] as const;
/**
 * The rows for this refusal include a token without its first character, and one of the right
 * length with a wrong end, so neither a part of the token nor its length is enough. The scheme
 * must be written "Bearer", with a capital.
 */
const TOKEN = [401, "permissionDenied", "Missing or wrong bearer token"] as const;
const PATH = [404, "methodNotFound", "Only POST /rpc is served"] as const;

// Each row builds its request from the current port and token, which aren't known yet when the
// table is made. The last row sends 5 MB to a wrong path: the client must get the refusal although
// nobody asked for that body.
it.each<[string, (port: number, token: string) => Post, readonly [number, string, string]]>([
  ["a web page", () => ({ headers: { Origin: "null" } }), ORIGIN],
  ["a name that leads here", (port) => ({ headers: { Host: `example.org:${port}` } }), HOST],
  ["another port", (port) => ({ headers: { Host: `127.0.0.1:${port + 1}` } }), HOST],
  ["no token", () => ({ headers: { Authorization: "Bearer" } }), TOKEN],
  ["half a token", (_, token) => ({ headers: { Authorization: `Bearer ${token.slice(1)}` } }), TOKEN],
  ["a wrong token", (_, token) => ({ headers: { Authorization: `Bearer ${token.slice(1)}-` } }), TOKEN],
  ["another scheme", (_, token) => ({ headers: { Authorization: `bearer ${token}` } }), TOKEN],
  ["another method", () => ({ method: "PUT" }), PATH],
  ["another path", () => ({ path: "/rpc/", body: Buffer.alloc(5_000_000) }), PATH],
])("refuses %s without telling the window", async (_what, refused, [status, code, message]) => {
  // This listener never answers, so a request that wrongly got through would hang instead of
  // passing for a refusal.
  const heard = vi.fn<Listener>();
  listener = heard;
  const answer = await post(refused(endpoint.port ?? 0, endpoint.token ?? ""));
  expect({ ...answer, body: JSON.parse(answer.body) }).toMatchObject({
    status,
    headers: {
      "content-type": "application/json; charset=utf-8",
      "cache-control": "no-store",
      "x-content-type-options": "nosniff",
      ...(status === 401 && { "www-authenticate": "Bearer" }),
    },
    body: { jsonrpc: "2.0", id: null, error: { code: -32003, message, data: { code, message } } },
  });
  expect(heard).not.toHaveBeenCalled();
});

it("hands requests to the window and answers what that says, whatever the order", async () => {
  const heard: [id: string, body: string][] = [];
  listener = (...question) => void heard.push(question);
  // The server also goes by the name localhost, and blanks after the token do no harm.
  const localhost = { Host: `localhost:${endpoint.port}`, Authorization: `Bearer ${endpoint.token}  ` };
  // The umlauts show that the text survives as UTF-8 in both directions.
  const answers = [post({ body: "Größe" }), post({ path: "/rpc?x=1", headers: localhost, body: "notice" })];
  await vi.waitFor(() => expect(heard).toHaveLength(2));
  // An answer to an unknown id must leave the waiting requests alone.
  void respond("nobody's", "lost");
  // Answering in reverse shows that answers are matched by id and not by order. The empty one
  // becomes a 204.
  for (const [id, body] of heard.toReversed()) void respond(id, body === "notice" ? "" : `${body}: 5`);
  expect(await Promise.all(answers)).toMatchObject([
    { status: 200, body: "Größe: 5" },
    { status: 204, body: "" },
  ]);
});

it("takes requests of up to 96 MiB, and lets others read why theirs is refused", async () => {
  const lengths: number[] = [];
  listener = (id, body) => {
    lengths.push(body.length);
    void respond(id, "{}");
  };
  // Exactly the limit must still pass; spaces take one byte each, so length and byte count agree.
  const largest = Buffer.alloc(MAX_BODY_BYTES, " ");
  expect(await post({ body: largest })).toMatchObject({ status: 200 });
  // These are 100,000 bytes too many.
  const { status, body } = await post({ body: Buffer.concat([largest, Buffer.alloc(1e5)]) });
  expect([status, JSON.parse(body).error.data]).toEqual([
    413,
    { code: "invalidRequest", message: "Request body exceeds 100663296 bytes" },
  ]);
  // Only the first body reached the window.
  expect(lengths).toEqual([MAX_BODY_BYTES]);
});

it("doesn't cut off the request that follows a refused one", async () => {
  // With a single kept connection the second request uses the same socket as the refused one,
  // provided that this is still open.
  const agent = new Agent({ keepAlive: true, maxSockets: 1 });
  // Only setTimeout is faked, so network events go on while the test decides when a delay has
  // passed.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  try {
    expect(await post({ agent, body: Buffer.alloc(MAX_BODY_BYTES + 1e5) })).toMatchObject({ status: 413 });
    listener = (id) => {
      // The second request is under way at this moment. A timer left over from the refused one
      // would fire now and cut the connection before the answer.
      vi.advanceTimersByTime(10_000);
      void respond(id, "{}");
    };
    expect(await post({ agent })).toMatchObject({ status: 200 });
  } finally {
    // Real timers come back even after a failure, or later tests would wait for a clock that
    // stands still.
    vi.useRealTimers();
    agent.destroy();
  }
});

async function failure(): Promise<unknown> {
  const { status, body } = await post();
  return { status, ...JSON.parse(body).error };
}
const internal = (message: string) => ({ status: 500, code: -32603, message, data: { code: "internal", message } });

it("says when the window can't answer", async () => {
  // Without a listener, notify answers false and the request fails at once instead of waiting.
  listener = null;
  expect(await failure()).toEqual(internal("The Korvath window is not available"));

  const heard = vi.fn<Listener>();
  listener = heard;
  const lost = failure();
  // The request has to be waiting in the window before the page is forgotten, otherwise there
  // would be nothing to fail.
  await vi.waitFor(() => expect(heard).toHaveBeenCalled());
  forgetPage();
  expect(await lost).toEqual(internal("The Korvath window was loaded again before it could answer"));

  // These must be faked before the request is made, as its timeout starts with it. setImmediate
  // stays real, since the loop below needs it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const late = failure();
  // The mock has one call from the lost request, so a second one means that the late request has
  // arrived and its timeout is running.
  while (heard.mock.calls.length === 1) await nextTurn();
  // This is the full limit of 5 * 60,000 ms.
  vi.advanceTimersByTime(300_000);
  vi.useRealTimers();
  expect(await late).toEqual(internal("The command did not complete in time"));
});

it("ends with everything that waits, and starts with another token", async () => {
  const { "automation.setEnabled": setEnabled, "automation.status": status } = handlers;
  // Switching on what is already on keeps the server, so the port and token that the user has
  // handed out stay valid.
  expect([await status(), await setEnabled(true)]).toEqual([endpoint, endpoint]);
  const heard = vi.fn<Listener>();
  listener = heard;
  const waiting = post();
  await vi.waitFor(() => expect(heard).toHaveBeenCalled());
  const off = { enabled: false, url: null, port: null, token: null };
  // Only the value true switches on, so the text "true" switches off here. The waiting request is
  // watched in the same step, as its connection breaks while the server stops.
  const [, stopped] = await Promise.all([expect(waiting).rejects.toThrow("socket hang up"), setEnabled("true")]);
  expect(stopped).toEqual(off);
  await expect(post()).rejects.toThrow("ECONNREFUSED");

  // Only the last of many quick switches counts.
  await Promise.all([true, false, true, false, true].map(async (isOn) => setEnabled(isOn)));
  // The five calls end with true, so the server must be running, whatever the switches in between
  // did.
  const next = await status();
  expect(next).toMatchObject({ enabled: true, url: `http://127.0.0.1:${next.port}/rpc`, token: expect.any(String) });
  // A token from before the switch must not open the new server.
  expect(next.token).not.toBe(endpoint.token);
});
