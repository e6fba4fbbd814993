/*
 * Turns the command text, state and detail of a row into the words, icon and state to show. The
 * command is split into tool and argument, `toolStepLabel` words them, and a failure also gets a
 * short error drawn from the detail.
 */
import type { StepIcon } from "./method-labels.ts";
import type { CommandRow } from "./prepare-rows.ts";
import { textField, toolStepLabel } from "./tool-step-label.ts";

export type StepStatus = { readonly text: string; readonly icon: StepIcon } & (
  | { readonly state: "running" | "done" }
  | { readonly state: "failed"; readonly error: string }
);

const SEPARATOR = " · ";
/**
 * Either prefix is dropped: `mcp__orvk__view_render` and `orvk.view_render` both become
 * `view_render`, the form that `toolStepLabel` switches on.
 */
const SERVER_PREFIX = /^(?:mcp__orvk__|orvk\.)/;
/** The API answers a refused call like this, and the agent's program takes that for success. */
const API_ERROR = /^\s*\{\s*"code"\s*:\s*"[A-Za-z]+"\s*,\s*"message"/;
const MAX_ERROR = 200;

/**
 * `orvk_call · feature.create` gives the tool `orvk_call` and the argument `feature.create`.
 * Further separators belong to the argument, hence the join. A command that is blank before the
 * first separator stands in whole as the tool.
 */
export function stepStatus({ command, state, detail }: CommandRow): StepStatus {
  const [first = "", ...others] = command.split(SEPARATOR);
  const tool = first.trim().replace(SERVER_PREFIX, "") || command;
  const argument = others.join(SEPARATOR).trim() || undefined;
  if (state === "failed" || (state === "completed" && API_ERROR.test(detail ?? ""))) {
    // An error names other things, which could have been meant.
    const { done, icon } = toolStepLabel(tool, argument);
    return { text: done, icon, state: "failed", error: errorOf(detail) };
  }
  // An interrupted step counts as done, so its spinner stops. States not named here or above show
  // as running.
  const { done, running, icon } = toolStepLabel(tool, argument, detail);
  return state === "completed" || state === "interrupted"
    ? { text: done, icon, state: "done" }
    : { text: `${running}…`, icon, state: "running" };
}

/**
 * Prefers the JSON `message`, then the first line that is not blank, then a fixed sentence. The
 * limit includes the ellipsis: 250 characters become 199 and `…`.
 */
function errorOf(detail: string | undefined): string {
  const firstLine = detail?.split("\n").find((line) => line.trim() !== "");
  const error = textField(detail ?? "", "message") ?? firstLine ?? "The step failed.";
  return error.length > MAX_ERROR ? `${error.slice(0, MAX_ERROR - 1)}…` : error;
}
