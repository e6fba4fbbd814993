import { errorText } from "#foundation/basics/text/error-text.ts";
import { MAX_NESTING_DEPTH, nestsDeeperThan } from "#foundation/basics/values/nesting.ts";
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

import type { ProjectDocument } from "../document/project-document.ts";
import { PROJECT_FORMAT_ID, SCHEMA_VERSION } from "../document/project-document.ts";
import { ProjectFileError } from "../document/validation-context.ts";
import { refuseAt } from "../document/validation-contexts.ts";

import type { RawDocument } from "./migrations.ts";
import { migrateToCurrent } from "./migrations.ts";
import { checkRequiredCapabilities } from "./required-capabilities.ts";
import { validateProjectData } from "./validate-project.ts";

/** Reads the text of a project file of any known schema version; refuses it with a `ProjectFileError`. */
export function parseProjectFile(text: string): ProjectDocument {
  const data = parseJson(text);
  if (!isRecord(data)) throw new ProjectFileError("This file is not a VovaroVAD Korvath project.");
  const { format, schemaVersion, requires } = data;
  if (format !== PROJECT_FORMAT_ID) {
    refuseDeepNesting(MAX_NESTING_DEPTH - 1, format); // writing it out would exhaust the stack
    throw new ProjectFileError(
      `This file is not a VovaroVAD Korvath project (expected format "${PROJECT_FORMAT_ID}", got ${JSON.stringify(format)}).`,
    );
  }
  if (!isFiniteNumber(schemaVersion)) {
    throw new ProjectFileError("Invalid project file: missing or invalid schemaVersion.");
  }
  refuseDeepNesting(MAX_NESTING_DEPTH, data);
  // A newer schema may list capabilities in its own way; its version alone says what to do.
  if (schemaVersion <= SCHEMA_VERSION) {
    const check = checkRequiredCapabilities(requires);
    if (check.kind === "malformed") refuseAt("requires", check.message);
    if (check.kind === "unknown") throw new ProjectFileError(check.message);
  }
  return migrateProject(schemaVersion, data);
}

/** Brings a document of the given schema version up to the current one and validates it. */
export const migrateProject = (version: number, data: RawDocument): ProjectDocument =>
  validateProjectData(migrateToCurrent(version, data));

function parseJson(text: string): unknown {
  try {
    // Some editors put a byte-order mark before what they save.
    return JSON.parse(text.startsWith("\uFEFF") ? text.slice(1) : text);
  } catch (error) {
    const reason = errorText(error);
    throw new ProjectFileError(`This file is not valid JSON (${reason}).`, { cause: error });
  }
}

function refuseDeepNesting(levels: number, value: unknown): void {
  if (nestsDeeperThan(levels, value)) {
    throw new ProjectFileError(`Invalid project file: data is nested more than ${MAX_NESTING_DEPTH} levels deep.`);
  }
}
