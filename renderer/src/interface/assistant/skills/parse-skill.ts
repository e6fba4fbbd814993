/*
 * Turns the text of a skill file into a skill or a list of error messages. Line ends are
 * normalised first, as the length limit, the frontmatter markers and the stored text all build on
 * that form. A file that is too long or has no frontmatter is refused at once. After that one
 * errors array passes through the line reader and the field checks, and a skill comes back if it
 * is still empty.
 */
import { SKILL_MAX_CHARS } from "#foundation/model/assistant/skills-field.ts";

import type { Skill, SkillScope } from "./skill.ts";

export type ParsedSkill =
  | { readonly ok: true; readonly skill: Skill }
  | { readonly ok: false; readonly errors: readonly string[] };

type FieldValue = string | readonly string[];

const FIELDS = new Set(["id", "name", "description", "version", "scope", "tags"]);
const MAX_TAGS = 16;

const OPENING = "---\n";
const CLOSING = "\n---";
const FIELD_LINE = /^([a-z_]+):(.*)$/s;
/**
 * The back-reference asks for the same quote at both ends; text without such a pair is kept as it
 * stands.
 */
const QUOTED = /^(["'])(.*)\1$/s;
const SKILL_ID = /^[a-z0-9]+(?:-[a-z0-9]+)*$/;
const TAG = /^[a-z0-9][a-z0-9-]{0,31}$/;

/** Reads a skill file and reports everything that is wrong with it at once. */
export function parseSkill(file: string, scope: SkillScope): ParsedSkill {
  const text = file.replaceAll("\r\n", "\n");
  if (text.length > SKILL_MAX_CHARS) return refuse(`The skill is longer than ${SKILL_MAX_CHARS} characters.`);
  // The search starts behind the opening marker, so the closing one needs a line break of its own:
  // in "---\n---\nbody" the break at index 3 is passed over and the file is refused.
  const end = text.indexOf(CLOSING, OPENING.length);
  if (!text.startsWith(OPENING) || end < 0) return refuse("The file must start with a --- frontmatter block.");
  const errors: string[] = [];
  const fields = readFrontMatter(text.slice(OPENING.length, end), errors);
  const required = (name: string, limit: number): string => {
    const value = fields.get(name);
    if (typeof value !== "string" || value === "") {
      errors.push(`"${name}" is required.`);
      return "";
    }
    if (value.length > limit) errors.push(`"${name}" is longer than ${limit} characters.`);
    return value;
  };
  const id = required("id", 64);
  if (id !== "" && !SKILL_ID.test(id)) errors.push('"id" must be lower-case words joined by hyphens.');
  const name = required("name", 80);
  const description = required("description", 240);
  const written = fields.get("version");
  // A missing version or a list becomes 0, which the check below refuses just as it refuses 1.5.
  const version = typeof written === "string" ? Number(written) : 0;
  if (!Number.isInteger(version) || version < 1) errors.push('"version" must be a whole number ≥ 1.');
  if (fields.get("scope") !== scope) errors.push(`"scope" must be ${scope}.`);
  // Without the field there are no tags, and a bare word makes a list of one. An empty value, as
  // in "tags:", makes one empty tag, which TAG refuses.
  const tags = [fields.get("tags") ?? []].flat();
  if (tags.length > MAX_TAGS) errors.push(`At most ${MAX_TAGS} tags.`);
  for (const tag of tags) if (!TAG.test(tag)) errors.push(`Tag "${tag}" is not a lower-case word.`);
  const body = text.slice(end + CLOSING.length).trim();
  if (body === "") errors.push("The skill needs a Markdown body.");
  if (errors.length > 0) return { ok: false, errors };
  return { ok: true, skill: { id, name, description, version, scope, tags, body, text } };
}

const refuse = (error: string): ParsedSkill => ({ ok: false, errors: [error] });

function readFrontMatter(lines: string, errors: string[]): ReadonlyMap<string, FieldValue> {
  const fields = new Map<string, FieldValue>();
  for (const [index, line] of lines.split("\n").entries()) {
    if (line.trim() === "" || line.trimStart().startsWith("#")) continue;
    const [, key, value = ""] = FIELD_LINE.exec(line) ?? [];
    if (key === undefined) errors.push(`Frontmatter line ${index + 1}: expected "key: value".`);
    else if (!FIELDS.has(key)) errors.push(`Unknown field "${key}".`);
    else if (fields.has(key)) errors.push(`Field "${key}" appears twice.`);
    else fields.set(key, readValue(value.trim()));
  }
  return fields;
}

const unquote = (text: string): string => QUOTED.exec(text)?.[2] ?? text;

/**
 * The list is split at commas before quotes come off, so an item can't contain a comma. ["x", y2,
 * ] gives x and y2, since the empty last item is dropped.
 */
const readValue = (value: string): FieldValue =>
  value.startsWith("[") && value.endsWith("]")
    ? value
        .slice(1, -1)
        .split(",")
        .map((item) => unquote(item.trim()))
        .filter((item) => item !== "")
    : unquote(value);
