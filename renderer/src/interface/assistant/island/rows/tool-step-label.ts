/*
 * Words a tool call for the reader, once as finished and once as running, with an icon.
 * `toolStepLabel` knows the tools by name; `orvk_call` goes on to `apiCallLabel`, which words the
 * API method, and unknown tools fall back to `methodLabel` or their bare name. Names and picture
 * details are picked out of the detail text by patterns, since that text may be cut off and would
 * then not parse as JSON.
 */
import { methodLabel, type StepLabel } from "./method-labels.ts";

const MAX_NAME = 40;
/**
 * Matches only with `kind` as the first key of `annotations`, and captures which of the three
 * things were numbered.
 */
const ANNOTATED = /"annotations"\s*:\s*\{\s*"kind"\s*:\s*"(faces|edges|bodies)"/;

/**
 * The limit counts the ellipsis but not the quotes: a name of 45 characters keeps 39 and gets `…`.
 */
function quotedName(name: string): string {
  return `“${name.length > MAX_NAME ? `${name.slice(0, MAX_NAME - 1)}…` : name}”`;
}

/**
 * Each pattern takes the first such key at whatever depth it stands. The closing quote is
 * required, so a value cut off midway gives nothing rather than half a name. An escaped pair
 * counts as one character, and a `name` of more than 120 does not match. `textField` then restores
 * escaped quotes alone; other escapes stay as written.
 */
const FIELDS = {
  name: /"name"\s*:\s*"((?:[^"\\]|\\.){1,120})"/s,
  message: /"message"\s*:\s*"((?:[^"\\]|\\.)+)"/s,
};

/** A text in what a call was given or answered: JSON, of which the end may be missing. */
export const textField = (detail: string, key: keyof typeof FIELDS): string | undefined =>
  FIELDS[key].exec(detail)?.[1]?.replaceAll(String.raw`\"`, '"');

/** What a call of a tool does, in words; `argument` is what says most about it. */
export function toolStepLabel(tool: string, argument: string | undefined, detail = ""): StepLabel {
  switch (tool) {
    case "orvk_call":
      return argument === undefined
        ? { done: "Called the API", running: "Calling the API", icon: "api" }
        : apiCallLabel(argument, detail);
    case "view_render": {
      const view = argument === undefined ? "a view" : `the ${argument} view`;
      // Without a match `exec` gives null, and the empty array leaves `numbered` undefined. With
      // the argument `top` and the kind `faces` the result is "Rendered the top view with numbered
      // faces"; the running words leave the numbering out.
      const [, numbered] = ANNOTATED.exec(detail) ?? [];
      const labels = numbered === undefined ? "" : ` with numbered ${numbered}`;
      return { done: `Rendered ${view}${labels}`, running: `Rendering ${view}`, icon: "render" };
    }
    case "view_inspect":
      return { done: "Looked at the part from several sides", running: "Looking at the part", icon: "render" };
    case "skills_list":
      return { done: "Looked up skills", running: "Looking up skills", icon: "skill" };
    case "skills_read": {
      const skill = argument === undefined ? "a skill" : `the skill ${quotedName(argument)}`;
      return { done: `Read ${skill}`, running: `Reading ${skill}`, icon: "skill" };
    }
    case "orvk_methods": {
      const what = argument ?? "the API";
      return { done: `Looked up ${what}`, running: `Looking up ${what}`, icon: "api" };
    }
    case "user_pick":
      return { done: "Asked you to pick", running: "Waiting for your pick", icon: "read" };
    default:
      // A picture that the program itself files stands under the method's own name.
      return methodLabel(tool) ?? { done: tool, running: tool, icon: "other" };
  }
}

/**
 * Starts from the general label and puts in a name from the detail for two methods:
 * `feature.create` with the name `Rib` becomes "Added “Rib”", its running words unchanged, and
 * `view.render` has both wordings replaced. `stepStatus` passes no detail for a failed call, so
 * that one keeps the general label.
 */
function apiCallLabel(method: string, detail: string): StepLabel {
  const label = methodLabel(method) ?? { done: `Called ${method}`, running: `Calling ${method}`, icon: "api" };
  const name = textField(detail, "name");
  if (name === undefined) return label;
  if (method === "feature.create") return { ...label, done: `Added ${quotedName(name)}` };
  if (method !== "view.render") return label;
  return { ...label, done: `Rendered the ${name} view`, running: `Rendering the ${name} view` };
}
