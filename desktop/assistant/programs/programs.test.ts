/*
 * Tests how agent programs are found on the search path and how their printed output is turned
 * into model lists and sign-in states. Tests that need files write them into a temporary folder,
 * made before each test and removed after it. The parsing tests work on texts alone.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";

import type { AuthState } from "./agent-program.ts";
import { AGENT_PROGRAMS } from "./agent-programs.ts";
import { launchFromCmdShim, resolveLaunch } from "./find-program.ts";

const { claude, codex, opencode } = AGENT_PROGRAMS;

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "korvath-programs-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

function write(name: string, text = "", mode = 0o755): string {
  const path = join(folder, name);
  mkdirSync(join(path, ".."), { recursive: true });
  writeFileSync(path, text);
  // This sets the exact mode, whatever the umask of the process is.
  chmodSync(path, mode);
  return path;
}

const find = (...path: readonly string[]) => resolveLaunch(["claude"], { PATH: path.join(delimiter) }, "linux");

it("takes the first program on the search path that may be run, under its real name", async () => {
  write("unusable/claude", "", 0o644);
  const target = write("real/claude-2");
  mkdirSync(join(folder, "links"));
  symlinkSync(target, join(folder, "links", "claude"));
  write("later/claude");
  const folders = ["links", "unusable", "later"].map((name) => join(folder, name));
  const found = { command: target, prefixArgs: [], identityFile: target };
  // The empty entry and the folder whose file isn't executable are passed over. The folder with
  // the link comes before "later", so the link wins and is answered as the file it points to.
  expect(await find("", join(folder, "unusable"), ...folders)).toEqual(found);
  // A relative folder depends on where this program was started.
  expect(await find("desktop", ".", "")).toBe(null);
});

it("starts what a package installer's command file names, without its interpreter", async () => {
  const script = write("node_modules/agent/cli.js");
  const node = write("bin/node");
  // The second line names an interpreter and the third the script. %dp0% stands for the folder of
  // the command file, so the script is the cli.js written above.
  const shim = write(
    "codex.cmd",
    `@ECHO off\r\nIF EXIST "%dp0%\\node.exe" ( SET "_prog=%dp0%\\node.exe" )\r\n"%_prog%"  "%dp0%\\node_modules\\agent\\cli.js" %*\r\n`,
  );
  const launchWith = (PATH: string) => launchFromCmdShim(shim, { PATH }, "linux");
  expect(await launchWith(join(folder, "bin"))).toEqual({ command: node, prefixArgs: [script], identityFile: script });
  // With no node on the path and none beside the command file, nothing can run the script.
  expect(await launchWith("")).toBe(null);
  // A node.exe in the command file's own folder goes before the one on the path.
  const ownNode = write("node.exe");
  expect(await launchWith(join(folder, "bin"))).toMatchObject({ command: ownNode });
});

it("reads which models the programs offer", () => {
  const help = `--effort <level>   Effort for the session\n  (low, medium,\n  high)\n  --model <model>  An alias (e.g. 'opus' or\n  'claude-x')`;
  expect(claude.parseModels(help)).toEqual({
    models: [
      { id: "opus", label: "Opus (latest)" },
      { id: "claude-x", label: "Claude-x (latest)" },
    ],
    efforts: ["low", "medium", "high"],
  });
  expect(claude.parseModels("--model <model>  A name")).toEqual({ models: [], efforts: [] });

  // Only "low" is expected to survive: the second has a capital letter, and the third is a bare
  // text instead of an object.
  const levels = [{ effort: "low" }, { effort: "High" }, "medium"];
  const models = [
    { slug: "fast", display_name: "Fast", supported_reasoning_levels: levels, default_reasoning_level: "low" },
    { slug: "hidden", visibility: "hide" },
    { slug: "-x" },
    ...Array.from({ length: 150 }, (_, index) => ({ slug: `m${index}`, visibility: "list", context_window: 1000 })),
  ];
  const listing = codex.parseModels(JSON.stringify({ models }));
  // The hidden model and "-x" are left out. Of the 151 that remain, 100 are kept, so m0 comes
  // second.
  expect(listing.models).toHaveLength(100);
  expect(listing.models.slice(0, 2)).toEqual([
    { id: "fast", label: "Fast", efforts: ["low"], defaultEffort: "low" },
    { id: "m0", label: "m0", contextWindow: 1000 },
  ]);
  expect(listing.efforts).toEqual(["low"]);
  expect(codex.parseModels("Not signed in")).toEqual({ models: [], efforts: [] });

  // The heading is no model, spaces around an id are cut, and an id may hold more than one slash.
  expect(opencode.parseModels("Models:\nopencode/big\n a/b/c \n").models.map(({ id }) => id)).toEqual([
    "opencode/big",
    "a/b/c",
  ]);
});

/**
 * A line of text stands before the JSON, so the parser must find the object within the output.
 */
const loggedIn = (fields: object): string => `Status:\n${JSON.stringify({ loggedIn: true, ...fields })}\n`;

// A null for signedIn means that the output doesn't tell. A method that looks like an account
// comes back as null. An environment variable counts as signed in even beside 0 credentials, and
// "10 credentials" must not be taken for "0 credentials".
it.each<[keyof typeof AGENT_PROGRAMS, number, string, AuthState]>([
  ["claude", 0, loggedIn({ authMethod: "claude.ai" }), { signedIn: true, method: "claude.ai" }],
  ["claude", 0, loggedIn({ authMethod: "api_key" }), { signedIn: true, method: "API key" }],
  ["claude", 0, loggedIn({ authMethod: "x", apiProvider: "Bedrock" }), { signedIn: true, method: "Amazon Bedrock" }],
  ["claude", 0, loggedIn({ authMethod: "kim@example.com" }), { signedIn: true, method: null }],
  ["claude", 1, `{"loggedIn": false, "authMethod": "none"}`, { signedIn: false, method: null }],
  ["claude", 1, "unknown command", { signedIn: null, method: null }],
  ["codex", 0, "Logged in using an API key - sk-12***89", { signedIn: true, method: "API key" }],
  ["codex", 1, "Not logged in", { signedIn: false, method: null }],
  ["opencode", 0, "Credentials ~/auth.json\n0 credentials", { signedIn: false, method: null }],
  ["opencode", 0, "0 credentials\nEnvironment\n1 environment variable", { signedIn: true, method: null }],
  ["opencode", 0, "10 credentials", { signedIn: true, method: null }],
])("tells whether %s is signed in, and nothing of the account", (provider, exitCode, output, state) => {
  expect(AGENT_PROGRAMS[provider].parseAuth(exitCode, output)).toEqual(state);
});
