import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { ProjectFileField } from "../document/project-file-fields.ts";

/** In UTF-16 code units, line ends counted as one. */
export const SKILL_MAX_CHARS = 64 * 1024;
export const MAX_PROJECT_SKILLS = 64;

/** A skill as the file holds it: its whole text. */
export interface SkillRecord {
  readonly text: string;
}

/** What the user wrote for agents about this project. */
export const ASSISTANT_SKILLS_FIELD: ProjectFileField<readonly SkillRecord[]> = {
  key: "assistantSkills",
  module: "assistant",
  order: 400,
  validate(value, { fail }) {
    const path = "assistantSkills";
    if (!Array.isArray(value)) return fail(path, "expected an array");
    if (value.length > MAX_PROJECT_SKILLS) return fail(path, `at most ${MAX_PROJECT_SKILLS} skills`);
    return value.map((skill: unknown, index) => {
      if (!isRecord(skill)) return fail(`${path}[${index}]`, "expected an object");
      const { text } = skill;
      const isSkillText = isString(text) && text !== "" && text.length <= SKILL_MAX_CHARS;
      return isSkillText ? { text } : fail(`${path}[${index}].text`, "expected the skill file text");
    });
  },
  include: (skills) => skills.length > 0,
};
