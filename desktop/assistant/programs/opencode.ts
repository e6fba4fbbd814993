import { isValidModelId } from "#foundation/model/assistant/agent-providers.ts";

import { type AgentProgram, type AuthState, type ModelListing, UNKNOWN_AUTH } from "./agent-program.ts";

const MOST_MODELS = 200;
const AGENT = "vovarovad";
/** A call may wait for the user, so this is more than the program's own limit. */
const TOOL_TIMEOUT_MS = 370_000;

const PERMISSION = {
  "*": "deny",
  bash: "deny",
  edit: "deny",
  read: "deny",
  glob: "deny",
  grep: "deny",
  list: "deny",
  task: "deny",
  webfetch: "deny",
  websearch: "deny",
  external_directory: "deny",
  "orvk_*": "allow",
};

export const opencode: AgentProgram = {
  displayName: "OpenCode",
  capability: "openCodeJson",
  lostConversation: "Session not found",

  turn: ({ model, nativeId, toolServer, systemPrompt, workspace }) => ({
    args: [
      "run",
      "--format",
      "json",
      "--agent",
      AGENT,
      ...(model === undefined ? [] : ["--model", model]),
      ...(nativeId === null ? [] : ["--session", nativeId]),
    ],
    env: {
      OPENCODE_CONFIG_CONTENT: withoutReferences({
        autoupdate: false,
        mcp: {
          orvk: {
            type: "local",
            command: [toolServer.command, toolServer.script],
            environment: toolServer.env,
            enabled: true,
            timeout: TOOL_TIMEOUT_MS,
          },
        },
        agent: {
          [AGENT]: {
            description: "VovaroVAD Korvath modeling assistant",
            mode: "primary",
            prompt: systemPrompt,
            permission: PERMISSION,
          },
        },
      }),
      OPENCODE_DISABLE_AUTOUPDATE: "true",
      OPENCODE_DISABLE_DEFAULT_PLUGINS: "true",
      OPENCODE_DISABLE_LSP_DOWNLOAD: "true",
      OPENCODE_DISABLE_CLAUDE_CODE: "true",
      // What the user has told it about their own code is of no use here, and none of the model's business.
      OPENCODE_DISABLE_PROJECT_CONFIG: "true",
      OPENCODE_DISABLE_EXTERNAL_SKILLS: "true",
      OPENCODE_CONFIG_DIR: workspace,
    },
  }),
  nativeIdOf: ({ sessionID, part, properties }) =>
    [sessionID, Object(part).sessionID, Object(properties).sessionID].find((id) => typeof id === "string" && id !== ""),

  modelsArgs: ["models"],
  parseModels(output): ModelListing {
    const ids = output
      .split("\n")
      .map((line) => line.trim())
      .filter((line) => isValidModelId(line) && line.includes("/"))
      .slice(0, MOST_MODELS);
    return { models: ids.map((id) => ({ id, label: id })), efforts: [] };
  },

  authArgs: ["auth", "list"],
  /** It counts its own credentials first, and then the keys that it finds in the environment. */
  parseAuth(exitCode, output): AuthState {
    if (exitCode !== 0) return UNKNOWN_AUTH;
    if (/\b[1-9]\d* environment variable/iu.test(output)) return { signedIn: true, method: null };
    if (/\b0 credentials/iu.test(output)) return { signedIn: false, method: null };
    return /credential/iu.test(output) ? { signedIn: true, method: null } : UNKNOWN_AUTH;
  },
};

/**
 * JSON in which the program finds no "{file:…}" or "{env:…}": it would put the contents of that file in its place, also
 * where the user's project is named so. Braces of the JSON itself have a quotation mark behind them.
 */
const withoutReferences = (settings: object): string => JSON.stringify(settings).replaceAll(/\{(?!")/gu, "\\u007b");
