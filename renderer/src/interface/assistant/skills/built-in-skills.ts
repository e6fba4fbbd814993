import apiQuickstart from "./built-in/api-quickstart.md?raw";
import fixPrintability from "./built-in/fix-printability.md?raw";
import makerParts from "./built-in/maker-parts.md?raw";
import parametricPart from "./built-in/parametric-part.md?raw";
import printablePart from "./built-in/printable-part.md?raw";
import { parseSkill } from "./parse-skill.ts";
import type { Skill } from "./skill.ts";

/** By id, in the order in which they are listed. */
const SKILL_FILES: Readonly<Record<string, string>> = {
  "api-quickstart": apiQuickstart,
  "fix-printability": fixPrintability,
  "maker-parts": makerParts,
  "parametric-part": parametricPart,
  "printable-part": printablePart,
};

/** The skills that come with the program. */
export const builtInSkills: readonly Skill[] = Object.entries(SKILL_FILES).map(([key, text]) => {
  const parsed = parseSkill(text, "built-in");
  if (!parsed.ok) throw new Error(`Built-in skill ${key}: ${parsed.errors.join(" ")}`);
  if (parsed.skill.id !== key) throw new Error(`Built-in skill ${key} declares id ${parsed.skill.id}`);
  return parsed.skill;
});

export const isBuiltInSkill = (id: string): boolean => builtInSkills.some((skill) => skill.id === id);
