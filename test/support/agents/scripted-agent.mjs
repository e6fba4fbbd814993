/**
 * Stands in for Claude Code: takes its arguments, prints its records and calls the program's real tools. What it does
 * is in the file that `SCRIPTED_AGENT` names, made by `agent-script.ts`.
 */
import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";
import { setTimeout as delay } from "node:timers/promises";
import { parseArgs } from "node:util";

/** @typedef {import("./agent-script.ts").AgentStep} AgentStep */

const option = /** @type {const} */ ({ type: "string" });
const { values: options } = parseArgs({
  strict: false,
  options: { "mcp-config": option, "session-id": option, resume: option, model: option },
});
if (options["version"] === true) {
  console.log("1.0.0 (Scripted agent)");
  process.exit(0);
}

/** @type {(record: object) => void} */
const print = (record) => console.log(JSON.stringify(record));

const sessionId = String(options["resume"] ?? options["session-id"]);
/** The thread's folder is the working folder, so a conversation can go on there. */
const memory = `${sessionId}.json`;
if (options["resume"] !== undefined && !existsSync(memory)) {
  console.error(`No conversation found with session ID: ${sessionId}`);
  process.exit(1);
}
/** @type {string[]} */
const prompts = existsSync(memory) ? JSON.parse(readFileSync(memory, "utf8")) : [];
// Tests look whether it still runs.
writeFileSync("pid", String(process.pid));
const prompt = await text(process.stdin);
prompts.push(prompt);
writeFileSync(memory, JSON.stringify(prompts));

const server = await startToolServer(String(options["mcp-config"]));
await server.ask("initialize", { protocolVersion: "2025-06-18" });
const { tools } = await server.ask("tools/list", {});
print({
  type: "system",
  subtype: "init",
  cwd: process.cwd(),
  session_id: sessionId,
  model: options["model"] ?? "scripted",
  tools: tools.map((/** @type {{ name: string }} */ { name }) => `mcp__orvk__${name}`),
  mcp_servers: [{ name: "orvk", status: "connected" }],
});

let lastText = "";
// oxlint-disable-next-line no-await-in-loop -- each waits for the one before
for (const step of stepsFor(prompt)) await take(step);
print({ type: "result", subtype: "success", is_error: false, result: lastText, session_id: sessionId, num_turns: 1 });
// A long answer may still be on its way.
process.stdout.write("", () => process.exit(0));

/** @type {(asked: string) => AgentStep[]} */
function stepsFor(asked) {
  /** @type {Record<string, AgentStep[]>} */
  const script = JSON.parse(readFileSync(String(process.env["SCRIPTED_AGENT"]), "utf8"));
  // The message itself comes after what the window tells of the project.
  const [found] = Object.entries(script)
    .map(([message, steps]) => ({ steps, place: asked.lastIndexOf(message) }))
    .filter(({ place }) => place >= 0)
    .toSorted((a, b) => b.place - a.place);
  return found?.steps ?? [`Nobody told me what to do about: ${asked}`];
}

/** @type {(step: AgentStep) => Promise<void>} */
async function take(step) {
  if (typeof step === "string") {
    lastText = step;
    say("assistant", { type: "text", text: step });
  } else if ("call" in step) {
    const id = `toolu_${randomUUID()}`;
    say("assistant", { type: "tool_use", id, name: `mcp__orvk__${step.call}`, input: step.arguments ?? {} });
    const { content, isError } = await server.ask("tools/call", { name: step.call, arguments: step.arguments });
    say("user", { type: "tool_result", tool_use_id: id, content, ...(isError && { is_error: true }) });
  } else if ("print" in step) {
    console.log(typeof step.print === "string" ? step.print : JSON.stringify(step.print));
  } else if ("wait" in step) {
    await delay(step.wait);
  } else if ("fail" in step) {
    console.error(step.fail);
    process.exit(step.code ?? 1);
  }
}

/** @type {(role: "assistant" | "user", block: object) => void} */
function say(role, block) {
  const message = { role, content: [block], ...(role === "assistant" && { id: `msg_${randomUUID()}` }) };
  print({ type: role, message, session_id: sessionId, parent_tool_use_id: null });
}

/** @param {string} configFile */
async function startToolServer(configFile) {
  const { command, args, env } = JSON.parse(readFileSync(configFile, "utf8")).mcpServers.orvk;
  const child = spawn(command, args, { env: { ...process.env, ...env }, stdio: ["pipe", "pipe", "inherit"] });
  /** @type {Map<number, (result: any) => void>} */
  const waiting = new Map();
  createInterface({ input: child.stdout }).on("line", (line) => {
    const { id, result, error } = JSON.parse(line);
    waiting.get(id)?.(result ?? { tools: [], content: [{ type: "text", text: error.message }], isError: true });
  });
  return {
    /** @type {(method: string, params: object) => Promise<any>} */
    ask(method, params) {
      const id = waiting.size;
      const answered = new Promise((resolve) => void waiting.set(id, resolve));
      child.stdin.write(`${JSON.stringify({ jsonrpc: "2.0", id, method, params })}\n`);
      return answered;
    },
  };
}
