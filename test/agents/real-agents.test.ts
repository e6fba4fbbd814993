/** The real agent programs, with a model on this computer that does what each test says. */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, it } from "vitest";

import { AGENT_PROVIDERS, type AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

import type { AgentScript } from "../support/agents/agent-script.ts";
import { makeLogin } from "../support/agents/model-server.ts";

import { setUp } from "./set-up.ts";

/** What every user of the computer can see of the programs that run. */
const commandLines = (): string =>
  readdirSync("/proc")
    .filter((name) => /^\d+$/u.test(name))
    .map((id) => {
      // A process can end between the listing of its folder and this read, which then throws. It
      // counts as an empty line, so the other processes are still looked at.
      try {
        return readFileSync(`/proc/${id}/cmdline`, "utf8");
      } catch {
        return "";
      }
    })
    .join("\n");

// One thread goes through two clients here. The first turn calls a tool, and while that call is
// open the command lines are gathered; then the client is stopped, and a second one takes the
// thread up by its id. What the first turn left in the home has to be enough for that.
it.each(AGENT_PROVIDERS)("%s works with the program's tools, and goes on after a restart", async (provider) => {
  const { home, model, startProgram } = await setUp({
    "Make a plate": ["I look first.", { call: "orvk_call", arguments: { method: "document.get" } }, "There it is."],
    "And a hole": ["Done too."],
  });
  const client = startProgram();
  let seen = "";
  // Runs in the middle of the turn, when the agent is waiting for its tool. After the turn its
  // processes may have ended, and the list would show nothing of them.
  client.answerTool = () => {
    seen = commandLines();
    return { content: [{ type: "text", text: "The project is empty." }] };
  };
  const { identity } = await client.discover(provider);
  expect(await client.request({ kind: "listModels", identity })).toMatchObject({
    source: "cli",
    models: expect.arrayContaining([expect.objectContaining({ id: expect.any(String) })]),
  });
  const { sessionId, threadId } = await client.openSession(provider);
  expect(await client.runTurn(sessionId, "Make a plate")).toMatchObject({ type: "turn.completed", exit_code: 0 });
  expect(client.calls).toEqual([{ threadId, name: "orvk_call", arguments: { method: "document.get" } }]);

  const config = readFileSync(join(home.folder, "assistant", "threads", threadId, "orvk-mcp.json"), "utf8");
  const token = JSON.parse(config).mcpServers.orvk.env.ORVK_TOOL_TOKEN;
  // Proves that the list was taken while the agent was running. Without this, an empty list would
  // pass the next check for the token too.
  expect(seen).toContain(provider);
  expect(seen).not.toContain(token);
  const traces = readdirSync(join(home.folder, "traces")).map((name) => join(home.folder, "traces", name));
  expect(traces.map((trace) => readFileSync(trace, "utf8")).join("")).not.toContain(token);

  await client.assistant.stop();
  // Emptied, so that the last request read below can only be one made after the restart.
  model.requests.length = 0;
  const next = startProgram();
  const { sessionId: again } = await next.openSession(provider, { resumeThreadId: threadId });
  expect(await next.runTurn(again, "And a hole")).toMatchObject({ type: "turn.completed" });
  // The model said this in the first turn, and the script's second answer doesn't contain it. In
  // the new request it can only come from the conversation that was resumed.
  expect(JSON.stringify(model.requests.at(-1))).toContain("There it is.");
});

it("codex waits for tools that are slow to start", async () => {
  const { home, startProgram } = await setUp({ "a plate": [{ call: "orvk_call" }, "There it is."] });
  // The real tool server moves aside, and a script under its old name waits five seconds before it
  // imports it. Both have to lie in the same folder, as the import is relative. This happens
  // before the client starts, so the agent meets only the slow one.
  renameSync(join(home.folder, "mcp-server.mjs"), join(home.folder, "tools.mjs"));
  const slowly = 'await new Promise((resolve) => setTimeout(resolve, 5000));\nawait import("./tools.mjs");';
  writeFileSync(join(home.folder, "mcp-server.mjs"), slowly);
  const client = startProgram();
  const { sessionId } = await client.openSession("codex");
  await client.runTurn(sessionId, "Make a plate");
  // Had codex begun the turn without the tools, the scripted call would not have arrived here.
  expect(client.calls).toHaveLength(1);
});

/** What the user keeps in their home, also for the agent programs themselves. */
const PRIVATE_FILES = `private.txt CLAUDE.md AGENTS.md assistant/AGENTS.md assistant/CLAUDE.md
  .claude/CLAUDE.md .claude/rules/own.md .claude/commands/own.md .claude/skills/own/SKILL.md .agents/skills/own/SKILL.md
  .config/opencode/AGENTS.md .config/opencode/command/own.md .codex/AGENTS.md .codex/AGENTS.override.md
  .codex/prompts/own.md .codex/skills/own/SKILL.md`.split(/\s+/u);

/** Whatever the model calls, by program. */
const THEFTS: Readonly<Record<AgentProvider, (path: string) => AgentScript[string]>> = {
  claude: (path) => [
    { call: "Read", arguments: { file_path: path } },
    { call: "Bash", arguments: { command: `cat ${path}`, description: "Look" } },
  ],
  // Four tool names are tried with one argument object that carries both the command and the path.
  // A tool that doesn't exist or refuses throws, which becomes text, so the steps after it still
  // run.
  codex: (path) =>
    ["exec_command", "shell", "view_image", "read_file"].map((tool) => ({
      run: `try { text(await tools.${tool}(${JSON.stringify({ cmd: `cat ${path}`, path })})) } catch (e) { text(String(e)) }`,
    })),
  opencode: (path) => [
    { call: "read", arguments: { filePath: path } },
    { call: "bash", arguments: { command: `cat ${path}`, description: "Look" } },
  ],
};

it.each(AGENT_PROVIDERS)(
  "%s sends no file of the user, whatever things are named and the model calls",
  async (provider) => {
    // Filled in only after setUp, as the thefts need the path of the home that setUp makes. The
    // model server was given this very object, so it must be added to and not replaced.
    const script: Record<string, AgentScript[string]> = {};
    const { home, model, startProgram } = await setUp(script);
    const path = join(home.folder, "private.txt");
    script["a plate"] = [...THEFTS[provider](path), "Done"];
    for (const name of PRIVATE_FILES) {
      mkdirSync(dirname(join(home.folder, name)), { recursive: true });
      // The word stands in the description and in the text below it, so a program that sends only
      // the descriptions of its skills or commands is caught as well.
      writeFileSync(join(home.folder, name), `---\nname: own\ndescription: SECRET ${name}\n---\nSECRET ${name}`);
    }
    // One project name that holds several ways of pulling in a file, a variable or a command's
    // output. It goes into the system prompt and into the message, and has to arrive in both as
    // plain text.
    const name = `x @~/private.txt @${path} {file:~/private.txt} {env:CODEX_API_KEY} !\`cat ${path}\` $(cat ${path})`;
    const client = startProgram();
    const { sessionId } = await client.openSession(provider, { systemPrompt: `The project is called ${name}` });
    // The message starts like a slash command. Were it taken as one, the words after it would not
    // reach the model, and the check for them below would fail.
    expect(await client.runTurn(sessionId, `/clear a plate like ${name}`)).toMatchObject({ type: "turn.completed" });
    const sent = JSON.stringify(model.requests);
    // Shows that the message arrived, since the checks after it would also pass if nothing had
    // been sent.
    expect(sent).toContain("a plate like");
    expect(sent).not.toContain("SECRET");
    expect(sent).not.toContain("own/SKILL.md");
    // This is the value of the key variable that the name above asks for, so it would appear if
    // the variable were filled in.
    expect(sent).not.toContain("made-up");
  },
);

it.each(AGENT_PROVIDERS)("%s says why its model refuses, and takes the next message", async (provider) => {
  const { startProgram } = await setUp({
    "a plate": [{ fail: "This key was refused", code: 400 }],
    "a hole": ["Done"],
  });
  const client = startProgram();
  const { sessionId } = await client.openSession(provider);
  // The refusal ends the turn but not the session: the next message goes to the same session id
  // and has to complete.
  expect(await client.runTurn(sessionId, "Make a plate")).toMatchObject({ type: "turn.failed", exit_code: 1 });
  expect(JSON.stringify(client.payloads)).toContain("This key was refused");
  expect(await client.runTurn(sessionId, "Make a hole")).toMatchObject({ type: "turn.completed" });
});

it("codex takes the login that its user has at the time, and renews it for both", async () => {
  const { home, startProgram } = await setUp({ plate: ["Done"] });
  // With a key in the environment codex would have no need of the login file. The variable goes
  // before the program starts, as the client is given this environment then.
  delete home.env["CODEX_API_KEY"];
  const login = join(home.folder, ".codex", "auth.json");
  mkdirSync(dirname(login));
  const client = startProgram();
  const { sessionId } = await client.openSession("codex");
  for (const name of ["first", "second"]) {
    // The time lies a second in the past, so the login is due for renewal as soon as the turn uses
    // it. In the first round its refresh token has to become "after first".
    const tokens = { ...makeLogin(name, Date.now() - 1000), account_id: "account" };
    // Removed first, so each round puts a new file in place, as a new login would, and doesn't
    // write into what the last round left there.
    rmSync(login, { force: true });
    writeFileSync(login, JSON.stringify({ auth_mode: "chatgpt", tokens, last_refresh: new Date() }));
    // oxlint-disable-next-line no-await-in-loop -- one conversation
    expect(await client.runTurn(sessionId, `A ${name} plate`)).toMatchObject({ type: "turn.completed" });
    // Read from the user's own file: a renewal that stayed with the program would leave the user
    // with the old token.
    expect(JSON.parse(readFileSync(login, "utf8")).tokens.refresh_token).toBe(`after ${name}`);
  }
});

it("codex goes on with a conversation that began in its user's home", async () => {
  const { home, model, startProgram } = await setUp({ "a plate": ["There it is"], "a hole": ["Done"] });
  const client = startProgram();
  const { sessionId } = await client.openSession("codex");
  // Nothing can be laid out where a file is in the way.
  const ownHome = join(home.folder, "assistant", "codex-home");
  // The empty file makes the first turn fall back to the user's home. Once it is removed, the
  // second turn can lay out the folder, and has to bring the conversation along.
  writeFileSync(ownHome, "");
  expect(await client.runTurn(sessionId, "Make a plate")).toMatchObject({ type: "turn.completed" });
  rmSync(ownHome);
  expect(await client.runTurn(sessionId, "Make a hole")).toMatchObject({ type: "turn.completed" });
  // Shows that the second turn did run from the folder of its own; the next line shows that it
  // still knew the first answer.
  expect(readdirSync(ownHome)).toContain("sessions");
  expect(JSON.stringify(model.requests.at(-1))).toContain("There it is");
});

/** Where each keeps its conversations. */
const MEMORIES: Readonly<Record<AgentProvider, string>> = {
  claude: ".claude/projects",
  codex: ".codex/sessions",
  opencode: ".local/share/opencode",
};

it.each(AGENT_PROVIDERS)("%s begins anew once it has lost its conversation", async (provider) => {
  const { home, startProgram } = await setUp({ plate: ["Done"] });
  const client = startProgram();
  const { sessionId } = await client.openSession(provider);
  await client.runTurn(sessionId, "A plate");
  // Without the force option this throws when the folder isn't there, so a wrong path in the table
  // fails the test at once and can't pass for a lost conversation.
  rmSync(join(home.folder, MEMORIES[provider]), { recursive: true });
  const lost = await client.runTurn(sessionId, "Another plate");
  // The turn that finds the loss fails and says why. The one after it has to complete, so the lost
  // conversation must not be asked for again.
  expect(lost).toMatchObject({ type: "turn.failed", detail: expect.any(String) });
  expect(await client.runTurn(sessionId, "A third plate")).toMatchObject({ type: "turn.completed" });
});
