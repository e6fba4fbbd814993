/*
 * Lists what can complete the token at the caret, and works out the prompt and caret once an entry
 * is taken. A "/" token is matched against session commands, any other against skills, and both
 * become entries of one shape that `kind` tells apart.
 */
import {
  insertToken,
  matchSessionCommands,
  matchSkills,
  type ComposerToken,
  type SessionMenuCommand,
} from "../../providers/composer-tokens.ts";
import type { Skill } from "../../skills/skill.ts";

interface Shown {
  /** With its sign. */
  readonly token: string;
  readonly label: string;
}

export type Completion = Shown &
  (
    | { readonly kind: "skill"; readonly isProject: boolean }
    | { readonly kind: "command"; readonly id: SessionMenuCommand["id"] }
  );

export const completionsOf = (token: ComposerToken, skills: readonly Skill[]): readonly Completion[] =>
  token.kind === "/"
    ? matchSessionCommands(token.query).map(({ id, label }) => ({ kind: "command", token: `/${id}`, label, id }))
    : matchSkills(token.query, skills).map(({ id, name, scope }) => ({
        kind: "skill",
        token: `$${id}`,
        label: name,
        isProject: scope === "project",
      }));

/** The prompt once the user has taken one. A command leaves nothing behind. */
export function completedPrompt(
  prompt: string,
  token: ComposerToken,
  completion: Completion,
): { readonly text: string; readonly caret: number } {
  if (completion.kind === "skill") return insertToken(prompt, token, completion.token);
  // The token is replaced by nothing and the rest trimmed, so the caret goes to the end of the
  // text, not to where the token stood.
  const text = insertToken(prompt, token, "").text.trim();
  return { text, caret: text.length };
}
