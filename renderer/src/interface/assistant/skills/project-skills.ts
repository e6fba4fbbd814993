import {
  ASSISTANT_SKILLS_FIELD,
  MAX_PROJECT_SKILLS,
  type SkillRecord,
} from "#foundation/model/assistant/skills-field.ts";
import { createStore } from "#store/observable.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { isBuiltInSkill } from "./built-in-skills.ts";
import { parseSkill } from "./parse-skill.ts";
import type { Skill } from "./skill.ts";

/** What the user wrote for this project, in the user's order. */
export const projectSkillStore = createStore<{ readonly skills: readonly Skill[] }>(() => ({ skills: [] }));

export const projectSkillActions = {
  /** With `previousId` the text takes the place of that skill, also under a new id. Throws what the user should mend. */
  save(text: string, previousId?: string): Skill {
    const parsed = parseSkill(text, "project");
    if (!parsed.ok) throw new Error(parsed.errors.join(" "));
    const { skill } = parsed;
    const { skills } = projectSkillStore.getState();
    const slot = previousId ?? skill.id;
    const others = skills.filter(({ id }) => id !== slot);
    if (isBuiltInSkill(skill.id)) throw new Error(`"${skill.id}" is a built-in skill; choose another id.`);
    if (others.some(({ id }) => id === skill.id)) throw new Error(`A skill "${skill.id}" exists already.`);
    if (others.length >= MAX_PROJECT_SKILLS) throw new Error(`At most ${MAX_PROJECT_SKILLS} skills.`);
    const isEdit = others.length < skills.length;
    projectSkillStore.setState({
      skills: isEdit ? skills.map((former) => (former.id === slot ? skill : former)) : [...skills, skill],
    });
    return skill;
  },

  remove(id: string): void {
    const { skills } = projectSkillStore.getState();
    if (skills.some((skill) => skill.id === id)) {
      projectSkillStore.setState({ skills: skills.filter((skill) => skill.id !== id) });
    }
  },

  replaceAll(skills: readonly Skill[]): void {
    projectSkillStore.setState({ skills });
  },
};

/** A skill that can't be read, or whose id is taken, must not keep the project from being opened. */
export function loadProjectSkills(records: readonly SkillRecord[]): readonly Skill[] {
  const skills = new Map<string, Skill>();
  for (const { text } of records) {
    const parsed = parseSkill(text, "project");
    if (!parsed.ok) continue;
    const { skill } = parsed;
    if (!isBuiltInSkill(skill.id) && !skills.has(skill.id)) skills.set(skill.id, skill);
  }
  return [...skills.values()];
}

export const projectSkillsSaver = fieldSaver({
  id: "assistant.skills",
  order: 400,
  field: ASSISTANT_SKILLS_FIELD,
  save: () => projectSkillStore.getState().skills.map(({ text }) => ({ text })),
  load: (records = []) => projectSkillActions.replaceAll(loadProjectSkills(records)),
  subscribe: (onChange) => projectSkillStore.subscribe(() => onChange()),
});
