/*
 * Finds the skill or command being written at the caret, looks up what matches it, and puts the
 * chosen text in its place. composerTokenAt gives the query for the two match functions and the
 * range for insertToken, whose offsets hold only for the text they were taken from. Nothing is
 * kept between calls.
 */
import type { Skill } from "../skills/skill.ts";

export const SESSION_MENU_COMMANDS = [
  { id: "new", label: "New session" },
  { id: "rename", label: "Rename this session" },
  { id: "skills", label: "Manage skills" },
  { id: "settings", label: "Assistant settings" },
] as const;
export type SessionMenuCommand = (typeof SESSION_MENU_COMMANDS)[number];

/** A skill ("$") or a command ("/") that is being written in a message. */
export interface ComposerToken {
  readonly kind: "$" | "/";
  /** What stands between the sign and the caret, in lower case. */
  readonly query: string;
  readonly start: number;
  readonly end: number;
}

/**
 * The sign must open the text or follow whitespace, so the "$" in "costs 5$ab" starts nothing.
 */
const BEFORE_CARET = /(?:^|\s)([$/])([A-Za-z0-9-]*)$/;
const AFTER_CARET = /^[A-Za-z0-9-]*/;

export function composerTokenAt(text: string, caret: number): ComposerToken | null {
  const [, kind, written = ""] = BEFORE_CARET.exec(text.slice(0, caret)) ?? [];
  if (kind !== "$" && kind !== "/") return null;
  const start = caret - written.length - 1;
  // A command counts only with nothing but whitespace before it; a skill may stand anywhere.
  if (kind === "/" && text.slice(0, start).trim() !== "") return null;
  // The end takes in the rest of the word, though the query doesn't. In "$maker-parts now" with
  // the caret at 3, the query is "ma" and 9 more characters bring the end to 12, so an insertion
  // replaces the whole word.
  const rest = AFTER_CARET.exec(text.slice(caret))?.[0] ?? "";
  return { kind, query: written.toLowerCase(), start, end: caret + rest.length };
}

export function matchSessionCommands(query: string): readonly SessionMenuCommand[] {
  const wanted = query.toLowerCase();
  const byId = SESSION_MENU_COMMANDS.filter(({ id }) => id.startsWith(wanted));
  // Labels are searched only when no id begins with the query. An empty query matches every id.
  return byId.length > 0 ? byId : SESSION_MENU_COMMANDS.filter(({ label }) => label.toLowerCase().includes(wanted));
}

export function matchSkills<Match extends Pick<Skill, "id" | "name">>(
  query: string,
  skills: readonly Match[],
  limit = 8,
): readonly Match[] {
  const wanted = query.toLowerCase();
  const first = skills.filter(({ id }) => id.startsWith(wanted));
  const others = skills.filter(
    ({ id, name }) => !id.startsWith(wanted) && (id.includes(wanted) || name.toLowerCase().includes(wanted)),
  );
  return [...first, ...others].slice(0, limit);
}

/** Puts something in the token's place, with a blank before what follows. */
export function insertToken(
  text: string,
  { start, end }: Pick<ComposerToken, "start" | "end">,
  replacement: string,
): { readonly text: string; readonly caret: number } {
  const rest = text.slice(end);
  // An empty replacement or a blank that already follows needs no gap. The caret lands after an
  // added blank, but before one that was there.
  const gap = replacement === "" || rest.startsWith(" ") ? "" : " ";
  const head = text.slice(0, start) + replacement + gap;
  return { text: head + rest, caret: head.length };
}
