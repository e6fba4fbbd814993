import { allSkills } from "./find-skills.ts";

const MENTION = /(?<=^|\s)\$([a-z0-9][a-z0-9-]*)/gi;

/** The skills that a message names as "$id", each once. */
export function requestedSkillIds(message: string): readonly string[] {
  const known = new Set(allSkills().map(({ id }) => id));
  const mentioned = [...message.matchAll(MENTION)].map(([, id = ""]) => id.toLowerCase());
  return [...new Set(mentioned)].filter((id) => known.has(id));
}

/** The prompt with what the message asks for in words that an agent follows. */
export function withSkillRequest(prompt: string, message: string): string {
  const ids = requestedSkillIds(message);
  return ids.length === 0
    ? prompt
    : `${prompt}\n\nThe user asked for these skills: ${ids.join(", ")}. Read each with skills_read before you start.`;
}
