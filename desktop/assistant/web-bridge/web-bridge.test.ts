/*
 * Tests the bridge server over real HTTP on the loopback address, in the roles of the web app, of
 * foreign pages and of plain programs. The data folder and the built MCP server script serve all
 * tests, while a new bridge with its own port and pairing code is started before each one.
 * Requests go through one helper that poses as the web app by default; pairing yields the token
 * that later requests carry, and events are read from a separate stream.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { SCRIPTED_AGENT, writeAgentScript } from "../../../test/support/agents/agent-script.ts";
import { buildToolServerScript } from "../../../test/support/agents/tool-server-script.ts";

import { AssistantBridgeServer } from "./bridge-server.ts";

const ORIGIN = "http://localhost:5175";

let folder: string;
let mcpServerScript: string;
// The script is built once for all tests, since it doesn't depend on the bridge that runs it.
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "korvath-bridge-"));
  mcpServerScript = await buildToolServerScript(folder);
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

let codes: string[];
let bridge: AssistantBridgeServer;
let port: string;
// Port 0 lets the system choose a free port, so the real one has to be read from the URL that
// start answers.
beforeEach(async () => {
  codes = [];
  bridge = new AssistantBridgeServer({
    port: 0,
    dataDir: folder,
    mcpServerCommand: process.execPath,
    mcpServerScript,
    testHarness: SCRIPTED_AGENT,
    env: { SCRIPTED_AGENT: join(folder, "agent-script.json") },
    allowedHostNames: ["proxy.example"],
    // The first code is already told while the bridge is being created, so the list must be
    // emptied before that.
    onPairingCode: (code) => codes.push(code),
  });
  port = new URL((await bridge.start()).url).port;
});
// The agent test has stopped its bridge by then, so a second stop has to settle too.
afterEach(() => bridge.stop());

interface Question {
  readonly body?: unknown;
  readonly token?: string | undefined;
  /** Null asks as a program does. */
  readonly origin?: string | null;
  readonly host?: string;
}

/** Asks as the web app does, but for what is given. */
function ask(route: string, { body, token, origin = ORIGIN, host = `127.0.0.1:${port}` }: Question = {}) {
  // Without a token this sends the text "Bearer undefined", which stands for a page that isn't
  // paired.
  const headers = { Host: host, ...(origin !== null && { Origin: origin }), Authorization: `Bearer ${token}` };
  return new Promise<{ status: number | undefined; headers: object; body: string }>((resolve, reject) => {
    // A body decides the method: an empty object still makes a POST, no body makes a GET.
    const sent = request({ port, host: "127.0.0.1", path: `/v1/${route}`, method: body ? "POST" : "GET", headers });
    sent.once("error", reject).once("response", (response) => {
      const { statusCode: status, headers: answered } = response;
      text(response).then((answer) => resolve({ status, headers: answered, body: answer }), reject);
    });
    sent.end(body && JSON.stringify(body));
  });
}

async function pair(): Promise<string> {
  const { body } = await ask("pair", { body: { code: bridge.pairingCode } });
  return JSON.parse(body).token;
}

/** Collects what the page hears until the stream ends. */
async function listen(token: string) {
  const events: string[] = [];
  const response = await fetch(`http://127.0.0.1:${port}/v1/events`, { headers: { Authorization: `Bearer ${token}` } });
  // Reading goes on in the background, so a test can look at the events while the stream is open.
  // An error at its end is swallowed, as only the end matters.
  const ended = (async () => {
    const decoder = new TextDecoder();
    for await (const chunk of response.body ?? []) events.push(decoder.decode(chunk));
  })().catch(() => {});
  return { events, ended };
}

const FOREIGN_ORIGIN = [403, "This web origin may not use the assistant bridge."] as const;
const FOREIGN_HOST = [403, "Forbidden host."] as const;

it.each<[string, string, Question, readonly [number, string]]>([
  ["a page of another site", "hello", { origin: "https://example.com" }, FOREIGN_ORIGIN],
  ["a frame without an origin", "pair", { origin: "null", body: {} }, FOREIGN_ORIGIN],
  ["a name that leads here", "hello", { host: "example.com" }, FOREIGN_HOST],
  ["a program without the code", "pair", { origin: null, body: {} }, [403, "Pair from the web app."]],
  ["a page that only claims to be paired", "pair", { token: "forged", body: {} }, [403, "Wrong pairing code."]],
  ["a page that isn't paired", "request", { body: { kind: "discover" } }, [401, "Not paired with this bridge."]],
])("refuses %s", async (_who, route, question, [status, error]) => {
  const answer = await ask(route, question);
  expect([answer.status, JSON.parse(answer.body)]).toEqual([status, { error }]);
  // Only the web app's pages may read even that.
  const readableBy = [ORIGIN, undefined][Number("origin" in question || "host" in question)];
  // A row that changes the origin or the host gives index 1, so no origin may read the answer. The
  // last two rows change neither, which gives index 0 and the web app's origin: its page can read
  // why it was refused.
  expect(Object(answer.headers)["access-control-allow-origin"]).toBe(readableBy);
});

it("tells who asks that it is there, but only the web app's frame who it is", async () => {
  // This host name is accepted because the bridge was started with it in allowedHostNames;
  // example.com above was not.
  expect(JSON.parse((await ask("hello", { host: "proxy.example" })).body)).toEqual({
    app: "orvk-assistant-bridge",
    version: 1,
    kind: "cli",
    paired: false,
  });
  const probe = (origin: string, nonce: string) =>
    ask(`probe?${new URLSearchParams({ origin, nonce }).toString()}`, { origin: null });
  const page = await probe(ORIGIN, "nonce-123");
  expect(page).toMatchObject({ status: 200, headers: { "referrer-policy": "no-referrer" } });
  // The pattern is anchored at the end, so no further origin may follow the web app's in the
  // policy.
  expect(Object(page.headers)["content-security-policy"]).toMatch(/frame-ancestors http:\/\/localhost:5175$/u);
  expect(page.body).toContain("nonce-123");
  // The first pair has a foreign origin. The other two fail on the nonce alone: "short" has 5
  // characters where 8 are needed, and "</script>" is long enough with 9 but has characters that
  // could break out of the page's script.
  for (const [origin, nonce] of [
    ["https://example.com", "nonce-123"],
    [ORIGIN, "short"],
    [ORIGIN, "</script>"],
  ] as const) {
    expect(await probe(origin, nonce)).toMatchObject({ status: 403, body: "" });
  }
});

it("pairs one page with each code, and replaces a code after five wrong ones", async () => {
  const first = bridge.pairingCode;
  expect(first).toMatch(/^\d{8}$/u);
  const token = await pair();
  expect(JSON.parse((await ask("hello", { token })).body)).toMatchObject({ paired: true });
  // Pairing has used up the first code, so this is already its successor.
  const second = bridge.pairingCode;
  // The guess must differ from the current code, which is random and could be all zeros.
  const wrong = second === "00000000" ? "00000001" : "00000000";
  const startedAt = performance.now();
  const answers = await Promise.all(Array.from({ length: 5 }, () => ask("pair", { body: { code: wrong } })));
  // The fifth failure counts as wrong too; it is refused before the new code could be of use to
  // it.
  expect(answers.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403]);
  // Also when they are sent at once, guesses are slow.
  expect(performance.now() - startedAt).toBeGreaterThan(900);
  // Three codes were told: one at the start, one after the pairing and one after the fifth
  // failure. The 900 ms above come from five waits of 200 ms in a row, 1000 ms in all, less some
  // slack for timers; side by side they would take about 200 ms.
  expect(codes).toEqual([first, second, bridge.pairingCode]);
  // Five failed attempts leave no client behind.
  expect(bridge.clientCount).toBe(1);
});

it("runs an agent for a page, whose tools answer it, and keeps that from other pages", async () => {
  writeAgentScript(folder, { Go: [{ call: "orvk_call" }, "Done"] });
  // The two pairings run one after the other, as each uses up the code that the next one replaces.
  const [token, other] = [await pair(), await pair()];
  const post = async (route: string, body: object, by = token) =>
    JSON.parse((await ask(route, { body, token: by })).body);
  const { identity } = await post("request", { kind: "discover", provider: "claude", executableNames: ["claude"] });
  const session = { identity, mode: "claudeJson", systemPrompt: "Help." };
  const { hostSessionId: sessionId } = await post("request", { kind: "openSession", ...session });
  // A session belongs to the page that opened it. To another page it looks as if it didn't exist.
  expect(await post("subscribe", { sessionId }, other)).toEqual({ error: "Unknown session." });
  await post("subscribe", { sessionId });
  // The turn is sent before any stream is open, so its first events must go through the page's
  // backlog.
  await post("request", { kind: "sendTurn", sessionId, turnId: "1", prompt: "Go" });

  // What comes before the page listens waits for it.
  const { events, ended } = await listen(token);
  const toolCall = (name: string) =>
    vi.waitFor(() => {
      // The pattern takes the call's id from the raw event text. It is matched against all chunks
      // joined, because an event may be split between two of them.
      const found = new RegExp(
        `event: tool\ndata: \\{"id":"([^"]+)","request":\\{"threadId":"\\w+","name":"${name}"`,
        "u",
      );
      const id = found.exec(events.join(""))?.[1];
      // Throwing makes waitFor try again until the event has come.
      if (id === undefined) throw new Error(`No call of ${name}`);
      return id;
    });
  // The agent first asks which tools there are, and gets to its call only after this answer.
  await post("toolResult", { id: await toolCall("tools/list"), result: { tools: [] } });
  const id = await toolCall("orvk_call");
  // The forged answer is sent and awaited first. If the bridge took answers from any paired page,
  // this one would win and the genuine one would come too late.
  await post("toolResult", { id, result: { content: [{ type: "text", text: "forged" }] } }, other);
  await post("toolResult", { id, result: { content: [{ type: "text", text: "genuine" }] } });
  await vi.waitFor(() => expect(events.join("")).toContain("turn.completed"));
  // The result shows up in the page's own events, which tells which of the two answers reached the
  // agent.
  expect(events.join("")).toContain("genuine");
  expect(events.join("")).not.toContain("forged");
  // Stopping the bridge has to end the open stream, or the next line would wait until the test
  // times out.
  await bridge.stop();
  await ended;
});

it("says in words that another bridge has its port", async () => {
  // This one asks for the very port that the running bridge holds, so its start must fail.
  const second = new AssistantBridgeServer({
    port: Number(port),
    dataDir: folder,
    mcpServerCommand: process.execPath,
    mcpServerScript,
  });
  await expect(second.start()).rejects.toThrow(`Another program uses port ${port}`);
  // Stopping must also work for a bridge that never came to listen.
  await second.stop();
});
