import { randomUUID } from "node:crypto";

import { isRecord } from "#foundation/basics/values/value-tests.ts";
import { isValidEffortId, isValidModelId } from "#foundation/model/assistant/agent-providers.ts";

import { type AgentProgram, type AuthState, type ModelListing, UNKNOWN_AUTH } from "./agent-program.ts";

/** A login through a cloud provider. */
const CLOUDS: ReadonlyMap<string, string> = new Map([
  ["bedrock", "Amazon Bedrock"],
  ["vertex", "Google Vertex AI"],
  ["foundry", "Microsoft Foundry"],
]);

/** Only the tools of this program, without asking; and a message that begins with a slash is no command. */
const FIXED_OPTIONS = [
  ..."-p --verbose --output-format stream-json --input-format text --permission-mode dontAsk --tools".split(" "),
  "",
  ..."--allowedTools mcp__orvk --disable-slash-commands --strict-mcp-config".split(" "),
];

export const claude: AgentProgram = {
  displayName: "Claude Code",
  capability: "claudeJson",
  lostConversation: "No conversation found",

  turn: ({ model, effort, toolServerFile, systemPrompt, nativeId }) => ({
    args: [
      ...(model === undefined ? [] : ["--model", model]),
      ...(effort === undefined ? [] : ["--effort", effort]),
      ...FIXED_OPTIONS,
      "--mcp-config",
      toolServerFile,
      "--append-system-prompt",
      systemPrompt,
      ...(nativeId === null ? ["--session-id", randomUUID()] : ["--resume", nativeId]),
    ],
    env: {
      CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: "1",
      // It would attach every file that the message names with an "@", such as in the name of a body.
      CLAUDE_CODE_DISABLE_ATTACHMENTS: "1",
      // What the user has told it about their own code is of no use here, and none of the model's business.
      CLAUDE_CODE_DISABLE_CLAUDE_MDS: "1",
      CLAUDE_CODE_DISABLE_AUTO_MEMORY: "1",
    },
  }),
  nativeIdOf: (record) => (record["type"] === "system" ? record["session_id"] : null),

  modelsArgs: ["--help"],
  /** The help names some models and all levels of effort as examples. */
  parseModels(output): ModelListing {
    const efforts = /--effort\s+<level>(.{0,200})/su.exec(output)?.[1]?.match(/\(([a-z,\s]+)\)/u)?.[1] ?? "";
    const examples = /--model\s+<model>(.{0,400})/su.exec(output)?.[1]?.match(/\(e\.g\.([^)]{0,200})\)/u)?.[1] ?? "";
    const ids = [...examples.matchAll(/'([A-Za-z0-9._-]+)'/gu)].map((match) => match[1]).filter(isValidModelId);
    return {
      models: ids.map((id) => ({ id, label: `${id.charAt(0).toUpperCase()}${id.slice(1)} (latest)` })),
      efforts: efforts
        .split(",")
        .map((effort) => effort.trim())
        .filter(isValidEffortId),
    };
  },

  authArgs: ["auth", "status", "--json"],
  parseAuth(_exitCode, output): AuthState {
    let status: unknown;
    try {
      status = JSON.parse(output.slice(output.indexOf("{"), output.lastIndexOf("}") + 1));
    } catch {
      return UNKNOWN_AUTH;
    }
    if (!isRecord(status) || typeof status["loggedIn"] !== "boolean") return UNKNOWN_AUTH;
    return { signedIn: status["loggedIn"], method: status["loggedIn"] ? safeLabel(loginMethod(status)) : null };
  },
};

function loginMethod({ apiProvider, authMethod }: Readonly<Record<string, unknown>>): string {
  if (typeof apiProvider === "string" && apiProvider !== "" && apiProvider !== "firstParty") {
    return CLOUDS.get(apiProvider.toLowerCase()) ?? apiProvider;
  }
  if (typeof authMethod !== "string") return "";
  return /api.?key/iu.test(authMethod) ? "API key" : authMethod;
}

/** Nothing that could be an address or a path. */
const safeLabel = (label: string): string | null => (label === "" || /[@/\\]/u.test(label) ? null : label.slice(0, 32));
