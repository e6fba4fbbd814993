/*
 * Runs the assistant from end to end with a scripted agent in place of a real one, through the
 * same requests that the window sends. Each test writes a script of what the agent says and calls,
 * opens a session, runs turns, and compares the payloads and tool calls that the client has
 * gathered. The folder is shared by all tests and removed at the end, while the client is made
 * anew for each test and stopped after it.
 */
import { EventEmitter, once } from "node:events";
import { mkdtempSync, readFileSync, rmSync, statSync } from "node:fs";
import { request as sendRequest } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { type AgentScript, SCRIPTED_AGENT, writeAgentScript } from "../../test/support/agents/agent-script.ts";
import { AssistantClient, type OpenedSession } from "../../test/support/agents/assistant-client.ts";
import { buildToolServerScript } from "../../test/support/agents/tool-server-script.ts";

let folder: string;
let mcpServerScript: string;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), "korvath-assistant-"));
  mcpServerScript = await buildToolServerScript(folder);
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

let client: AssistantClient;
// Assigns client, so a test that calls startProgram itself must stop the former client first;
// afterEach only reaches the latest one.
beforeEach(() => startProgram());
afterEach(() => client.assistant.stop());

/** As after each start of the program; the scripted agent is all that it finds. */
function startProgram(): void {
  const env = { SCRIPTED_AGENT: join(folder, "agent-script.json") };
  client = new AssistantClient(folder, { mcpServerScript, testHarness: SCRIPTED_AGENT, env });
}

const write = (script: AgentScript) => writeAgentScript(folder, script);

/** How the agent of the thread's last turn has reached the tools. */
function toolAccess({ threadId }: OpenedSession): { readonly url: string; readonly token: string } {
  const file = join(folder, "assistant", "threads", threadId, "orvk-mcp.json");
  // The mask leaves the permission bits without the file type. The file holds a token, so nobody
  // but its owner may read or write it.
  expect(statSync(file).mode & 0o777).toBe(0o600);
  const { ORVK_TOOL_URL, ORVK_TOOL_TOKEN } = JSON.parse(readFileSync(file, "utf8")).mcpServers.orvk.env;
  return { url: ORVK_TOOL_URL, token: ORVK_TOOL_TOKEN };
}

it("runs an agent with the window's tools, and continues the conversation after a restart", async () => {
  write({ Look: ["First:", { call: "orvk_call", arguments: { method: "document.get" } }], Again: ["Yes"] });
  client.answerTool = () => ({ content: [{ type: "text", text: "Größe: 5" }] });
  const { sessionId, threadId } = await client.openSession();
  expect(await client.runTurn(sessionId, "Look")).toEqual({ type: "turn.completed", turn_id: "Look", exit_code: 0 });
  expect(client.calls).toEqual([{ threadId, name: "orvk_call", arguments: { method: "document.get" } }]);
  const types = ["turn.started", "system", "assistant", "assistant", "user", "result", "turn.completed"];
  // The order counts too: what the agent prints has to lie between the start and the end of its
  // turn.
  expect(client.payloads.map(({ type }) => type)).toEqual(types);
  // The ö and the ß take two bytes each in UTF-8, so a wrong decoding anywhere between the
  // window's answer and the agent's output would show here.
  expect(JSON.stringify(client.payloads)).toContain("Größe: 5");

  // Stopping waits until the thread bindings are written. The new client reads them from the same
  // folder, and couldn't resume the thread without them.
  await client.assistant.stop();
  startProgram();
  const again = await client.openSession("claude", { resumeThreadId: threadId });
  expect(again.threadId).toBe(threadId);
  await expect(client.openSession("claude", { resumeThreadId: threadId })).rejects.toThrow("already open");
  // The stand-in fails when it is to continue what it doesn't know.
  expect(await client.runTurn(again.sessionId, "Again")).toMatchObject({ type: "turn.completed" });
});

it("begins anew once the agent has lost its conversation", async () => {
  // The key is a part of all three prompts below, so one script serves the whole test.
  write({ plate: ["Done"] });
  const { sessionId, threadId } = await client.openSession();
  await client.runTurn(sessionId, "A plate");
  const nativeId = client.payloads.find(({ type }) => type === "system")?.["session_id"];
  // Takes away the agent's own record of the conversation, while the session still holds its id
  // and will ask to continue it.
  rmSync(join(folder, "assistant", "threads", threadId, `${String(nativeId)}.json`));
  const detail = `No conversation found with session ID: ${String(nativeId)}`;
  // The loss costs one turn, which fails with the agent's own words. The next turn of the same
  // session has to succeed, so it can't ask for the lost id again.
  expect(await client.runTurn(sessionId, "Another plate")).toMatchObject({ type: "turn.failed", exit_code: 1, detail });
  expect(await client.runTurn(sessionId, "A third plate")).toMatchObject({ type: "turn.completed" });
});

it("tells the end of what a failing agent says, without colours and tokens", async () => {
  const session = await client.openSession();
  write({ Go: ["Hm"] });
  await client.runTurn(session.sessionId, "Go");
  write({ Fail: [{ call: "orvk_call" }] });
  client.answerTool = () => {
    // Only now there is a token that the agent could print.
    write({ Fail: [{ call: "orvk_call" }] });
    // Makes the agent receive its own token as the result of a tool, so that the token turns up in
    // what it prints.
    return { content: [{ type: "text", text: toolAccess(session).token }] };
  };
  await client.runTurn(session.sessionId, "Fail");
  expect(JSON.stringify(client.payloads)).toContain("<token>");
  // The file still holds the token of the last turn after that turn has ended, so it can be read
  // here for the comparison.
  expect(JSON.stringify(client.payloads)).not.toContain(toolAccess(session).token);

  // Seven lines go in and the last six come out: "1" is dropped, the colour codes around "7" are
  // gone, and so is the final line break.
  write({ "Fail again": [{ fail: `1\n2\n3\n4\n5\n6\n\u001B[31m7\u001B[0m\n`, code: 3 }] });
  expect(await client.runTurn(session.sessionId, "Fail again")).toEqual({
    type: "turn.failed",
    turn_id: "Fail again",
    exit_code: 3,
    detail: "2\n3\n4\n5\n6\n7",
  });
});

it("stops an agent at any moment, which then can't reach the window", async () => {
  write({ Wait: [{ call: "orvk_call" }, "Never"], Go: ["On"] });
  client.answerTool = () => undefined;
  const session = await client.openSession();
  const { sessionId } = session;
  const interrupt = () => client.request({ kind: "interrupt", sessionId });

  // While the program is still checked, and before anything has started.
  const starting = client.runTurn(sessionId, "Wait", "early");
  await expect(client.runTurn(sessionId, "Wait", "second")).rejects.toThrow("already running");
  await interrupt();
  // The exit code is null because no program has run that could have given one.
  expect(await starting).toEqual({ type: "turn.interrupted", turn_id: "early", exit_code: null });

  const turn = client.runTurn(sessionId, "Wait", "late");
  // Once the call has arrived, the agent is surely running and in the middle of its turn, which is
  // the other moment to interrupt.
  await vi.waitFor(() => expect(client.calls).toHaveLength(1), { timeout: 20_000 });
  await interrupt();
  expect(await turn).toMatchObject({ type: "turn.interrupted", turn_id: "late" });
  // The file outlives the turn, but its token doesn't: the tool server has to refuse it with 401
  // although it was valid a moment ago.
  const { url, token } = toolAccess(session);
  const answer = await fetch(url, { method: "POST", headers: { Authorization: `Bearer ${token}` }, body: "{}" });
  expect([answer.status, await answer.json()]).toEqual([
    401,
    { error: "No assistant turn is running for this token." },
  ]);
  expect(await client.runTurn(sessionId, "Go")).toMatchObject({ type: "turn.completed" });
});

it("stops an agent that prints without end, and says so once", async () => {
  // 36 prints of 1 MiB exceed the 32 MiB that a turn may write. The wait afterwards keeps the
  // agent alive, so that it ends by being stopped and not by itself.
  write({ Go: [...Array.from({ length: 36 }, () => ({ print: "x".repeat(2 ** 20) })), { wait: 60_000 }] });
  const { sessionId } = await client.openSession();
  expect(await client.runTurn(sessionId, "Go")).toMatchObject({ type: "turn.failed" });
  const message = "The agent CLI wrote too much output and was stopped.";
  // Output may still arrive after the limit is passed, and each further chunk is over it as well;
  // still only one error may be told.
  expect(client.payloads.filter(({ type }) => type === "error")).toEqual([
    { type: "error", code: "outputLimit", message },
  ]);
});

it("refuses what it can't do in a sentence for the user", async () => {
  const { sessionId } = await client.openSession();
  // Every plain object inherits something named "constructor", so this id would be found if the
  // programs were looked up in an object and not in a Map.
  const identity = { executableId: "constructor", canonicalExecutableHash: "" };
  // Each request stands beside the sentence that it must be refused with. The last prompt has one
  // character more than the 262,144 allowed, and the one before it is blank once trimmed.
  const refused: readonly (readonly [unknown, string])[] = [
    [[], "Invalid assistant host request."],
    [{ kind: "format" }, "Unknown assistant host request."],
    [{ kind: "discover", provider: "bash" }, "Unknown provider."],
    [{ kind: "openSession", identity }, "The agent CLI was not found by this app session; refresh the list."],
    [{ kind: "sendTurn", sessionId: "other", prompt: "Go" }, "Unknown assistant session."],
    [{ kind: "sendTurn", sessionId, prompt: " \n" }, "The message is empty or too long."],
    [{ kind: "sendTurn", sessionId, prompt: "x".repeat(262_145) }, "The message is empty or too long."],
  ];
  const answers = refused.map(async ([request]) => client.assistant.handlers["harness.request"](request));
  // allSettled keeps the order of the requests, so reasons and sentences match by position. A
  // request that was wrongly accepted has no reason and shows up as undefined.
  const reasons = (await Promise.allSettled(answers)).map((answer) => Object(answer).reason?.message);
  expect(reasons).toEqual(refused.map(([, reason]) => reason));
});

it("closes its tools to web pages and to whoever has no token", async () => {
  write({ Wait: [{ call: "orvk_call" }, "Done"] });
  const user = new EventEmitter();
  // Holds the tool call open until the event below, so the turn goes on and its token stays valid
  // during all the posts.
  client.answerTool = () => once(user, "answered");
  const session = await client.openSession();
  const turn = client.runTurn(session.sessionId, "Wait");
  await vi.waitFor(() => expect(client.calls).toHaveLength(1), { timeout: 20_000 });
  const { url, token } = toolAccess(session);

  // Sends a valid token unless a case replaces it, so that each refusal has just one cause. The
  // request of node:http sends Host and Origin as they are given.
  const post = (headers: object, body = "{}", path = "/tool") =>
    new Promise<unknown>((resolve, reject) => {
      const sent = sendRequest(new URL(path, url), {
        method: "POST",
        headers: { Authorization: `Bearer ${token}`, ...headers },
      });
      sent.once("error", reject).once("response", (response) => {
        text(response).then((json) => resolve([response.statusCode, JSON.parse(json).error]), reject);
      });
      sent.end(body);
    });
  expect(await post({ Origin: "http://localhost:5175" })).toEqual([403, "Forbidden"]);
  expect(await post({ Host: "example.com" })).toEqual([403, "Forbidden"]);
  expect(await post({ Authorization: "Bearer x" })).toEqual([401, "No assistant turn is running for this token."]);
  expect(await post({}, "{}", "/")).toEqual([404, "Only POST /tool is served."]);
  expect(await post({}, "{")).toEqual([400, "Invalid JSON."]);
  expect(await post({})).toEqual([400, `Expected {op: "list"} or {op: "call", name, arguments}.`]);
  // One byte more than 8 MiB.
  expect(await post({}, " ".repeat(8_388_609))).toEqual([413, "Request too large."]);
  user.emit("answered");
  expect(await turn).toMatchObject({ type: "turn.completed" });
});
