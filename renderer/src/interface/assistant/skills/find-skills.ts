import { clamp } from "#foundation/basics/math/clamp.ts";

import { builtInSkills } from "./built-in-skills.ts";
import { projectSkillStore } from "./project-skills.ts";
import type { Skill } from "./skill.ts";

export const SKILL_PAGE_CHARS = 4096;
export const SKILL_PAGE_MAX_CHARS = 16 * 1024;

/** What a list says of a skill; `chars` is the length of its body. */
export type SkillSummary = Pick<Skill, "id" | "name" | "description" | "scope" | "version" | "tags"> & {
  readonly chars: number;
};

export interface SkillPage {
  readonly text: string;
  readonly offset: number;
  readonly total: number;
  /** Null after the last page. */
  readonly nextOffset: number | null;
}

/** The built-in ones first. */
export const allSkills = (): readonly Skill[] => [...builtInSkills, ...projectSkillStore.getState().skills];

export const findSkill = (id: string): Skill | undefined => allSkills().find((skill) => skill.id === id);

export const skillSummary = ({ id, name, description, scope, version, tags, body }: Skill): SkillSummary => ({
  id,
  name,
  description,
  scope,
  version,
  tags,
  chars: body.length,
});

/** Those in which every word of the query occurs; all without one. */
export function searchSkills(query: string | undefined, list = allSkills()): readonly Skill[] {
  const words = (query ?? "").toLowerCase().split(/\s+/);
  return list.filter(({ id, name, description, tags }) => {
    const described = [id, name, description, ...tags].join(" ").toLowerCase();
    return words.every((word) => described.includes(word));
  });
}

export function readSkillPage({ body }: Skill, offset = 0, maxChars = SKILL_PAGE_CHARS): SkillPage {
  const start = clamp(offset, 0, body.length);
  const end = Math.min(body.length, start + clamp(maxChars, 1, SKILL_PAGE_MAX_CHARS));
  return {
    text: body.slice(start, end),
    offset: start,
    total: body.length,
    nextOffset: end < body.length ? end : null,
  };
}
