/*
 * Runs a named tool for an agent and turns what comes of it, a result or a thrown error, into a
 * tool answer. `runAssistantTool` finds the tool in `TOOLS`; tools that need an API method go
 * through `callApiMethod`, which lets the context put calls in order, and then `callWithConsent`,
 * which asks for approval, runs the method on the session and reports it. The result goes back as
 * text, and PNG images found on the way are also handed to `onImage`.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ToolContent, ToolResult } from "#interface/host/assistant-bridge.ts";

import type { ApprovalRequest } from "../runtime/destructive-steps.ts";
import { normalizePickRequest, type PickRequest, type PickResult } from "../runtime/picks/pick-request.ts";
import { SKILL_PAGE_MAX_CHARS } from "../skills/find-skills.ts";

import { TOOL_NAMES, type ToolName } from "./assistant-tools.ts";
import { methodsLookup } from "./methods-lookup.ts";
import { resultImages, toolErrorResult, toolTextContent } from "./tool-content.ts";

type Params = Readonly<Record<string, unknown>>;

export interface AgentImage {
  readonly mediaType: string;
  /** In Base64. */
  readonly data: string;
  /** The method that made it. */
  readonly label: string;
}

/** What tools work on, and whom they ask. */
export interface ToolContext {
  readonly session: { handle(method: string, params: Params): Promise<unknown> };
  /** Begins the call once `classify` can tell what the method would do. */
  inOrder?(method: string, call: () => Promise<unknown>): Promise<unknown>;
  /**
   * A request means that the call waits for approval; null, or no `classify` at all, lets it run
   * unasked.
   */
  classify?(method: string, params: Params): ApprovalRequest | null;
  /** Without it nothing is approved. */
  approve?(request: ApprovalRequest): Promise<boolean>;
  pick?(request: PickRequest): Promise<PickResult>;
  /** Called after each method that succeeded. */
  onMethod?(method: string, params: Params, result: unknown): void;
  onImage?(image: AgentImage): void;
}

/** Runs a tool for an agent, which gets every failure as an answer. */
export async function runAssistantTool(context: ToolContext, name: string, given: unknown): Promise<ToolResult> {
  try {
    // Going through the list narrows `name` to `ToolName`, and keeps an inherited key such as
    // "toString" from being looked up in `TOOLS`.
    const tool = TOOL_NAMES.find((known) => known === name);
    if (!tool) {
      throw new ApiError("methodNotFound", `Unknown tool "${name}"`, { details: { candidates: TOOL_NAMES } });
    }
    // Awaited inside the `try`, so that a tool's rejection also ends up as an answer in the
    // `catch`.
    return { content: await TOOLS[tool](context, fieldsOf(given)) };
  } catch (error) {
    return toolErrorResult(error);
  }
}

type Tool = (context: ToolContext, given: Params) => Promise<readonly ToolContent[]>;

/**
 * `orvk_call` picks images only out of these methods' results; the results of other methods go out
 * as text alone.
 */
const METHODS_WITH_IMAGES: ReadonlySet<string> = new Set(["view.render", "view.inspect", "assistant.attachment"]);

const lookWith =
  (method: string): Tool =>
  async (context, given) => {
    const { params } = given;
    // Some agents wrap the parameters, as orvk_call takes them.
    const isWrapped = isRecord(params) && Object.keys(given).length === 1;
    // Given `{ params: { width: 800 } }`, the inner record is sent. With a second key beside
    // `params`, the whole of `given` is sent as it came.
    const result = await callApiMethod(context, method, isWrapped ? params : given);
    return [...showImages(context, method, result), toolTextContent(result)];
  };

const TOOLS: Readonly<Record<ToolName, Tool>> = {
  async orvk_call(context, { method, params }) {
    if (!isString(method) || method === "") {
      throw new ApiError("invalidParams", "orvk_call needs {method, params}");
    }
    const result = await callApiMethod(context, method, fieldsOf(params));
    const images = METHODS_WITH_IMAGES.has(method) ? showImages(context, method, result) : [];
    return [toolTextContent(result ?? null), ...images];
  },
  orvk_methods: async (_, given) => [methodsLookup(given)],
  view_render: lookWith("view.render"),
  view_inspect: lookWith("view.inspect"),
  async user_pick(context, given) {
    if (!context.pick) {
      throw new ApiError("unsupported", "user_pick needs the desktop app (no user is at this server)", {
        hint: "Ask the user in your reply which face or body they mean, or use faces.list names.",
      });
    }
    return [toolTextContent(await context.pick(normalizePickRequest(given)))];
  },
  skills_list: async (context, given) => [toolTextContent(await callApiMethod(context, "skills.list", given))],
  async skills_read(context, given) {
    // A missing `maxChars`, or one that isn't a finite number, such as the string "500", falls
    // back to the page size. It stands after the spread below, so it replaces what the agent gave.
    const maxChars = isFiniteNumber(given.maxChars) ? given.maxChars : SKILL_PAGE_MAX_CHARS;
    return [toolTextContent(skillPage(await callApiMethod(context, "skills.read", { ...given, maxChars })))];
  },
};

function callApiMethod(context: ToolContext, method: string, params: Params): Promise<unknown> {
  // Handed on without being started, so that `inOrder` decides when the call begins, and with it
  // when `classify` looks at the method.
  const call = (): Promise<unknown> => callWithConsent(context, method, params);
  // `??` falls through only when the context has no `inOrder`; its promise is never nullish, so
  // the call isn't made twice.
  return context.inOrder?.(method, call) ?? call();
}

async function callWithConsent(context: ToolContext, method: string, params: Params): Promise<unknown> {
  const request = context.classify?.(method, params) ?? null;
  // Without `approve` the awaited value is undefined, which counts as a refusal. The error is
  // thrown before the session is reached, so a refused step changes nothing through it.
  if (request && !(await context.approve?.(request))) {
    throw new ApiError("permissionDenied", `The user did not approve: ${request.title}`, {
      hint: "Continue without this step, or ask the user what to do instead.",
    });
  }
  const result = await context.session.handle(method, params);
  // Skipped when `handle` rejects. An exception from here would give the agent an error although
  // the method has already run.
  context.onMethod?.(method, params, result);
  return result;
}

function showImages(context: ToolContext, method: string, result: unknown): readonly ToolContent[] {
  const images = resultImages(result);
  for (const { data, mimeType } of images) context.onImage?.({ mediaType: mimeType, data, label: method });
  return images;
}

function skillPage(page: unknown): string {
  const { id, scope, version, offset, total, text, nextOffset } = fieldsOf(page);
  // The range counts from the offset and excludes its end: 1500 characters from offset 4000 read
  // as "characters 4000–5500". A finite `nextOffset` adds the offset from which the agent can go
  // on; otherwise that hint is left out.
  const start = Number(offset);
  const shown = isString(text) ? text : "";
  const range = `characters ${start}–${start + shown.length} of ${String(total)}`;
  const more = isFiniteNumber(nextOffset) ? ` — continue with offset ${nextOffset}` : "";
  return `Skill ${String(id)} (${String(scope)}, v${String(version)}), ${range}${more}\n\n${shown}`;
}
