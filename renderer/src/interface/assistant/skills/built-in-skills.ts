/*
 * Loads the Markdown texts of the built-in skills into the bundle as plain strings, through Vite's
 * `?raw` imports, and parses them when the module is first loaded. The table of files sets both
 * the order of the list and the id that each text has to declare. To add a skill, import its text
 * and enter it in the table under that same id.
 */
import apiQuickstart from "./built-in/api-quickstart.md?raw";
import assemblyInstructions from "./built-in/assembly-instructions.md?raw";
import assemblyJoints from "./built-in/assembly-joints.md?raw";
import dfamReview from "./built-in/dfam-review.md?raw";
import fdmSnapFitEnclosures from "./built-in/fdm-snap-fit-enclosures.md?raw";
import fixPrintability from "./built-in/fix-printability.md?raw";
import makerParts from "./built-in/maker-parts.md?raw";
import modelFromImage from "./built-in/model-from-image.md?raw";
import motionCheck from "./built-in/motion-check.md?raw";
import ocumbraCloseRangeScan from "./built-in/ocumbra-close-range-scan.md?raw";
import parametricPart from "./built-in/parametric-part.md?raw";
import printablePart from "./built-in/printable-part.md?raw";
import remixImportedStep from "./built-in/remix-imported-step.md?raw";
import remixPart from "./built-in/remix-part.md?raw";
import reverseEngineering from "./built-in/reverse-engineering-scan-to-cad.md?raw";
import robotExport from "./built-in/robot-export.md?raw";
import sliceAndPrint from "./built-in/slice-and-print.md?raw";
import sourceParts from "./built-in/source-parts.md?raw";
import { parseSkill } from "./parse-skill.ts";
import type { Skill } from "./skill.ts";

/** By id, in the order in which they are listed. */
const SKILL_FILES: Readonly<Record<string, string>> = {
  "api-quickstart": apiQuickstart,
  "assembly-instructions": assemblyInstructions,
  "assembly-joints": assemblyJoints,
  "dfam-review": dfamReview,
  "fdm-snap-fit-enclosures": fdmSnapFitEnclosures,
  "fix-printability": fixPrintability,
  "maker-parts": makerParts,
  "model-from-image": modelFromImage,
  "motion-check": motionCheck,
  "parametric-part": parametricPart,
  "ocumbra-close-range-scan": ocumbraCloseRangeScan,
  "printable-part": printablePart,
  "remix-imported-step": remixImportedStep,
  "remix-part": remixPart,
  "reverse-engineering-scan-to-cad": reverseEngineering,
  "robot-export": robotExport,
  "slice-and-print": sliceAndPrint,
  "source-parts": sourceParts,
};

/** The skills that come with the program. */
export const builtInSkills: readonly Skill[] = Object.entries(SKILL_FILES).map(([key, text]) => {
  // A text that doesn't parse stops the module from loading, with all the parser's errors in the
  // message, so a broken skill can't go unnoticed.
  const parsed = parseSkill(text, "built-in");
  if (!parsed.ok) throw new Error(`Built-in skill ${key}: ${parsed.errors.join(" ")}`);
  // Lookups use the declared id, so it has to match the key in the table. As keys are unique, this
  // also rules out two built-in skills with the same id.
  if (parsed.skill.id !== key) throw new Error(`Built-in skill ${key} declares id ${parsed.skill.id}`);
  return parsed.skill;
});

/**
 * Compares the id alone, whatever the scope of the skill that the caller has in hand.
 */
export const isBuiltInSkill = (id: string): boolean => builtInSkills.some((skill) => skill.id === id);
