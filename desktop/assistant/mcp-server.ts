/**
 * Gives an agent program the tools of the program that runs it. The agent starts this script itself and speaks MCP with
 * it; every call is passed on, with the token of the running turn.
 */
import { request } from "node:http";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";

type Fields = Readonly<Record<string, unknown>>;

const PROTOCOL_VERSIONS: readonly unknown[] = ["2025-06-18", "2025-03-26", "2024-11-05"];
/** A call may wait for the user. */
const CALL_TIMEOUT_MS = 6 * 60_000;
const PARSE_ERROR = -32_700;
const METHOD_NOT_FOUND = -32_601;
const INTERNAL_ERROR = -32_603;

const { ORVK_TOOL_URL = "", ORVK_TOOL_TOKEN = "" } = process.env;

const send = (message: object): void =>
  void process.stdout.write(`${JSON.stringify({ jsonrpc: "2.0", ...message })}\n`);
const fieldsOf = (value: unknown): Fields => (typeof value === "object" && value !== null ? { ...value } : {});
const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** Not by `fetch`, which gives up after five minutes. */
async function forward(question: object): Promise<unknown> {
  const headers = { "Content-Type": "application/json", Authorization: `Bearer ${ORVK_TOOL_TOKEN}` };
  const signal = AbortSignal.timeout(CALL_TIMEOUT_MS);
  const { status, body } = await new Promise<{ status: number; body: string }>((resolve, reject) => {
    request(ORVK_TOOL_URL, { method: "POST", headers, signal })
      .once("error", reject)
      .once("response", (response) => {
        text(response).then((answer) => resolve({ status: response.statusCode ?? 0, body: answer }), reject);
      })
      .end(JSON.stringify(question));
  });
  const answer: unknown = JSON.parse(body);
  if (status >= 200 && status < 300) return answer;
  const { error } = fieldsOf(answer);
  throw new Error(typeof error === "string" ? error : `HTTP ${status}`);
}

async function answerOf(method: unknown, params: Fields): Promise<object> {
  switch (method) {
    case "initialize": {
      const { protocolVersion: wanted } = params;
      const protocolVersion = PROTOCOL_VERSIONS.includes(wanted) ? wanted : PROTOCOL_VERSIONS[0];
      const serverInfo = { name: "orvk", version: "1.0.0" };
      return { result: { protocolVersion, capabilities: { tools: { listChanged: false } }, serverInfo } };
    }
    case "ping":
      return { result: {} };
    case "tools/list":
      return { result: await forward({ op: "list" }) };
    case "tools/call":
      try {
        return { result: await forward({ op: "call", name: params["name"], arguments: params["arguments"] ?? {} }) };
      } catch (error) {
        return { result: { content: [{ type: "text", text: messageOf(error) }], isError: true } };
      }
    default:
      return { error: { code: METHOD_NOT_FOUND, message: `Method not found: ${String(method)}` } };
  }
}

async function serve(line: string): Promise<void> {
  let message: unknown;
  try {
    message = JSON.parse(line);
  } catch {
    send({ id: null, error: { code: PARSE_ERROR, message: "Parse error" } });
    return;
  }
  if (Array.isArray(message)) return;
  const { id, method, params } = fieldsOf(message);
  // Nobody waits for the answer to a notification.
  if (id === undefined) return;
  try {
    send({ id, ...(await answerOf(method, fieldsOf(params))) });
  } catch (error) {
    send({ id, error: { code: INTERNAL_ERROR, message: messageOf(error) } });
  }
}

const input = createInterface({ input: process.stdin });
input.on("line", (line) => {
  if (line.trim() !== "") void serve(line);
});
// The agent has ended, and with it whoever waits for an answer.
input.on("close", () => process.exit(0));
