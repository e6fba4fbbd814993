/** Stands in for the model services behind the real agent programs: answers what the test's script says. */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { json } from "node:stream/consumers";

import type { AgentScript, AgentStep } from "./agent-script.ts";

type Fields = Readonly<Record<string, unknown>>;
/**
 * The steps that go out together in one response.
 */
type Reply = readonly AgentStep[];

export interface ModelServer {
  readonly url: string;
  /** The bodies of all that the programs have asked the model. */
  readonly requests: Fields[];
  close(): void;
}

/** Texts and calls up to a call are one reply; after its result the next one follows. */
function repliesOf(steps: readonly AgentStep[]): readonly Reply[] {
  // Each step that isn't text ends a reply. ["a", call, "b"] has the end 2, hence the starts 0 and
  // 2 and the replies ["a", call] and ["b"]. If a call comes last, an empty reply follows it.
  const ends = steps.flatMap((step, index) => (typeof step === "string" ? [] : [index + 1]));
  return [0, ...ends].map((start, index) => steps.slice(start, ends[index]));
}

/** What comes next in the conversation, of which `items` are the messages and calls so far. */
function nextReply(script: AgentScript, items: readonly Fields[]): Reply {
  // Finds the user messages that contain a key of the script. They are searched as JSON, so a
  // quote or line break in a key would have to match its escaped form. Tool results in the
  // Messages format have the user's role too, so a key that occurs in one counts as a new message.
  const asked = items.flatMap((item, index) => {
    const text = item["role"] === "user" ? JSON.stringify(item["content"]) : "";
    // A message that came to nothing stands before the next one.
    const [message] = Object.keys(script)
      .filter((key) => text.includes(key))
      .toSorted((a, b) => text.lastIndexOf(b) - text.lastIndexOf(a));
    return message === undefined ? [] : [{ message, index }];
  });
  const last = asked.at(-1);
  // Requests without any message of the script, or without a list of messages, still get a text.
  if (!last) return ["A title"];
  // Counts the calls since that message. A reply holds at most one call, so their number is also
  // the index of the next reply: none made gives the first, one made gives the second.
  const calls = items.slice(last.index).filter(({ type, content }) => {
    const blocks: readonly unknown[] = Array.isArray(content) ? content : [];
    // Codex lists calls as items of their own, whereas the Messages format has them as blocks
    // within a message. The `$` keeps out the items that hold results, whose type goes on with
    // "_output".
    return (
      /^(function|custom_tool)_call$/u.test(String(type)) || blocks.some((block) => Object(block).type === "tool_use")
    );
  });
  return repliesOf(script[last.message] ?? []).at(calls.length) ?? ["Nothing more to say."];
}

const callOf = (step: AgentStep) => (typeof step === "object" && "call" in step ? step : null);

/**
 * Writes all events at once and ends the response. The blank line after each is what separates
 * server-sent events.
 */
function sendEvents(response: ServerResponse, events: readonly Fields[]): void {
  response.writeHead(200, { "Content-Type": "text/event-stream" });
  response.end(events.map((event) => `event: ${String(event["type"])}\ndata: ${JSON.stringify(event)}\n\n`).join(""));
}

/** As Claude Code and OpenCode speak. Each names the program's tools in its own way. */
function answerMessages(response: ServerResponse, reply: Reply, { tools = [], model }: Fields): void {
  const names = (Array.isArray(tools) ? tools : []).map((tool) => String(Object(tool).name));
  // Each step becomes a block of three events, start, delta and stop, which its index ties
  // together.
  const blocks = reply.flatMap((step, index): Fields[] => {
    const call = callOf(step);
    const start = { type: "content_block_start", index };
    const change = { type: "content_block_delta", index };
    const stop = { type: "content_block_stop", index };
    if (!call) {
      const delta = { type: "text_delta", text: step };
      return [{ ...start, content_block: { type: "text", text: "" } }, { ...change, delta }, stop];
    }
    // A listed name that ends with the script's name is taken, so "orvk_call" also finds a tool
    // with a prefix before it. If none fits, the name is used as it stands.
    const name = names.find((each) => each.endsWith(call.call)) ?? call.call;
    const tool = { type: "tool_use", id: `toolu_${randomUUID()}`, name, input: {} };
    // The arguments travel as JSON text in the delta; the block's start has an empty input.
    const delta = { type: "input_json_delta", partial_json: JSON.stringify(call.arguments ?? {}) };
    return [{ ...start, content_block: tool }, { ...change, delta }, stop];
  });
  const usage = { input_tokens: 10, output_tokens: 5 };
  const message = { id: `msg_${randomUUID()}`, type: "message", role: "assistant", model, content: [], usage };
  // "tool_use" has the client run the tool and ask again with the result; "end_turn" ends its
  // turn.
  const stopReason = reply.some(callOf) ? "tool_use" : "end_turn";
  sendEvents(response, [
    { type: "message_start", message: { ...message, stop_reason: null, stop_sequence: null } },
    ...blocks,
    { type: "message_delta", delta: { stop_reason: stopReason, stop_sequence: null }, usage },
    { type: "message_stop" },
  ]);
}

/** As Codex speaks. */
function answerResponses(response: ServerResponse, reply: Reply): void {
  // Items are sent whole when done, without deltas.
  const items = reply.map((step) => {
    if (typeof step === "object" && "run" in step) {
      // A custom tool takes its input as plain text, so the JavaScript isn't wrapped in JSON as a
      // function's arguments are.
      return { type: "custom_tool_call", call_id: `call_${randomUUID()}`, name: "exec", input: step.run };
    }
    const call = callOf(step);
    if (!call) {
      const content = [{ type: "output_text", text: step, annotations: [] }];
      return { type: "message", role: "assistant", id: `msg_${randomUUID()}`, content };
    }
    const fields = {
      call_id: `call_${randomUUID()}`,
      name: call.call,
      arguments: JSON.stringify(call.arguments ?? {}),
    };
    return { type: "function_call", id: `fc_${randomUUID()}`, namespace: "mcp__orvk", ...fields };
  });
  const id = `resp_${randomUUID()}`;
  const usage = { input_tokens: 10, output_tokens: 5, total_tokens: 15 };
  sendEvents(response, [
    { type: "response.created", response: { id } },
    ...items.map((item) => ({ type: "response.output_item.done", item })),
    { type: "response.completed", response: { id, usage } },
  ]);
}

/** What Codex gets when its user logs in, and again in exchange for the `refresh_token`, which is then void. */
export function makeLogin(refreshToken: string, expiresAt: number) {
  const account = { chatgpt_account_id: "account", chatgpt_user_id: "user", chatgpt_plan_type: "pro" };
  // `exp` counts seconds and `expiresAt` milliseconds: 5500 becomes 5.
  const claims = { exp: Math.floor(expiresAt / 1000), "https://api.openai.com/auth": account };
  const token = [{ alg: "none" }, claims].map((part) => Buffer.from(JSON.stringify(part)).toString("base64url"));
  // A JWT has three parts between dots. The last is a fixed word here, not computed from the
  // others.
  const signed = [...token, "signature"].join(".");
  return { id_token: signed, access_token: signed, refresh_token: refreshToken };
}

/** The script says what the model answers to which message; it may be changed meanwhile. */
export async function startModelServer(script: AgentScript): Promise<ModelServer> {
  const requests: Fields[] = [];
  const serve = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const path = (request.url ?? "").split("?", 1)[0];
    const answer = (items: unknown, send: (reply: Reply) => void): void => {
      const reply = nextReply(script, fieldsList(items));
      // One failing step refuses the whole reply, so texts before it in the same reply aren't
      // sent. The status is 400 unless the step has a code.
      const refusal = reply.find((step) => typeof step === "object" && "fail" in step);
      if (!refusal) return send(reply);
      const error = { type: "invalid_request_error", message: refusal.fail };
      response.writeHead(refusal.code ?? 400, { "Content-Type": "application/json" });
      response.end(JSON.stringify({ type: "error", error }));
    };
    if (request.method !== "POST") return void response.writeHead(404).end();
    // A body that isn't JSON rejects here, and the connection is then destroyed by the handler
    // below.
    const body: Fields = Object(await json(request));
    if (path === "/login") {
      response.writeHead(200, { "Content-Type": "application/json" });
      // The new token contains the old one, so a test can tell which was exchanged. It is good for
      // an hour.
      const renewed = makeLogin(`after ${String(body["refresh_token"])}`, Date.now() + 3_600_000);
      return void response.end(JSON.stringify(renewed));
    }
    if (path === "/v1/messages") {
      // Recorded before the answer is chosen, so requests that get refused are in the list too.
      requests.push(body);
      return answer(body["messages"], (reply) => answerMessages(response, reply, body));
    }
    if (path === "/v1/responses") {
      requests.push(body);
      return answer(body["input"], (reply) => answerResponses(response, reply));
    }
    response.writeHead(404).end();
  };
  const server = createServer((request, response) => void serve(request, response).catch(() => response.destroy()));
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(server.listen(0, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${Object(server.address()).port}`,
    requests,
    close() {
      // `close` alone would wait for connections that the programs keep open.
      server.closeAllConnections();
      server.close();
    },
  };
}

const fieldsList = (value: unknown): readonly Fields[] =>
  Array.isArray(value) ? value.map((item) => Object(item)) : [];
