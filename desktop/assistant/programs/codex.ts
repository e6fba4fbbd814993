import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { isValidEffortId, isValidModelId } from "#foundation/model/assistant/agent-providers.ts";

import {
  type AgentProgram,
  type AuthState,
  type ModelEntry,
  type ModelListing,
  NO_MODELS,
  UNKNOWN_AUTH,
} from "./agent-program.ts";
import { makeCodexHome } from "./codex-home.ts";

const MOST_MODELS = 100;
const LONGEST_LABEL = 80;
/** A call may wait for the user, so this is more than the program's own limits. */
const TOOL_TIMEOUT_S = 370;

/** A setting as it would stand in the program's configuration file, where JSON's texts and lists mean the same. */
const setting = (key: string, value: unknown): readonly string[] => ["-c", `${key}=${JSON.stringify(value)}`];

export const codex: AgentProgram = {
  displayName: "Codex",
  capability: "codexExecJson",
  lostConversation: "no rollout found",

  turn: ({ model, effort, workspace, systemPrompt, toolServer, nativeId }) => ({
    args: [
      "exec",
      "--json",
      ...(model === undefined ? [] : ["-m", model]),
      ...(effort === undefined ? [] : setting("model_reasoning_effort", effort)),
      ..."--skip-git-repo-check --ignore-user-config -s read-only -C".split(" "),
      workspace,
      ...setting("approval_policy", "never"),
      // The sandbox keeps its shell from writing, but not from reading every file of the user.
      ...setting("features.shell_tool", false),
      ...setting("features.view_image", false),
      // With an account of the maker's, these reach the user's mail, drives and so on.
      ...setting("features.apps", false),
      ...setting("features.plugins", false),
      ...setting("web_search", "disabled"),
      // What the user has told it about their own code is of no use here.
      ...setting("project_doc_max_bytes", 0),
      ...setting("skills.include_instructions", false),
      ...setting("developer_instructions", systemPrompt),
      ...setting("mcp_servers.orvk.command", toolServer.command),
      ...setting("mcp_servers.orvk.args", [toolServer.script]),
      // Otherwise it asks before each call, and takes the lack of an answer as a refusal.
      ...setting("mcp_servers.orvk.default_tools_approval_mode", "approve"),
      ...setting("mcp_servers.orvk.tool_timeout_sec", TOOL_TIMEOUT_S),
      // Otherwise it asks the model before the tools are there, whenever the computer is busy.
      ...setting("mcp_servers.orvk.required", true),
      // Only the names: every user of the computer can read the arguments of a program.
      ...setting("mcp_servers.orvk.env_vars", Object.keys(toolServer.env)),
      ...(nativeId === null ? [] : ["resume", nativeId]),
      "-",
    ],
    env: toolServer.env,
  }),
  makeHome: makeCodexHome,
  nativeIdOf: (record) => (record["type"] === "thread.started" ? record["thread_id"] : null),

  modelsArgs: ["debug", "models"],
  parseModels(output): ModelListing {
    let catalogue: unknown;
    try {
      catalogue = JSON.parse(output);
    } catch {
      return NO_MODELS;
    }
    if (!isRecord(catalogue) || !Array.isArray(catalogue["models"])) return NO_MODELS;
    const models = catalogue["models"].flatMap(listedModel).slice(0, MOST_MODELS);
    return { models, efforts: [...new Set(models.flatMap(({ efforts = [] }) => efforts))] };
  },

  authArgs: ["login", "status"],
  /** The line may go on with a part of the key, so only these words leave. */
  parseAuth(exitCode, output): AuthState {
    if (/not logged in/iu.test(output)) return { signedIn: false, method: null };
    if (exitCode !== 0) return UNKNOWN_AUTH;
    if (!/logged in/iu.test(output)) return { signedIn: true, method: null };
    if (/chatgpt/iu.test(output)) return { signedIn: true, method: "ChatGPT" };
    if (/api.?key/iu.test(output)) return { signedIn: true, method: "API key" };
    return { signedIn: true, method: /access token/iu.test(output) ? "access token" : null };
  },
};

function listedModel(record: unknown): readonly ModelEntry[] {
  if (!isRecord(record) || !isValidModelId(record["slug"])) return [];
  const { slug: id, visibility = "list", display_name: label, supported_reasoning_levels: levels } = record;
  if (visibility !== "list") return [];
  const { default_reasoning_level: defaultEffort, context_window: contextWindow } = record;
  const efforts = (Array.isArray(levels) ? levels : [])
    .map((level: unknown) => (isRecord(level) ? level["effort"] : null))
    .filter(isValidEffortId);
  return [
    {
      id,
      label: typeof label === "string" ? label.slice(0, LONGEST_LABEL) : id,
      ...(efforts.length > 0 && { efforts }),
      ...(isValidEffortId(defaultEffort) && { defaultEffort }),
      ...(typeof contextWindow === "number" && Number.isInteger(contextWindow) && { contextWindow }),
    },
  ];
}
