/*
 * Checks a single step with the validation for project files, by wrapping it in an otherwise empty
 * document, and words a refusal for API clients.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { validateProjectData } from "#foundation/model/project-file/validate-project.ts";
import { apiFeatureKindSchemas } from "#store/api/api-registry.ts";

import { ApiError } from "../errors/api-error.ts";

const DATE = "2000-01-01T00:00:00.000Z";
/**
 * Only the step under test varies, so these fixed values merely have to pass the validation
 * themselves.
 */
const DOCUMENT = {
  appVersion: "agent-api",
  units: "mm",
  projectName: "validation",
  parameters: [],
  createdAt: DATE,
  modifiedAt: DATE,
};

/** Refuses a step that a project file could not be opened with. */
export function validateStored(feature: FeatureRecord): FeatureRecord {
  try {
    validateProjectData({ ...DOCUMENT, features: [feature] });
    return feature;
  } catch (error) {
    // Other errors are faults of the program and mustn't look like bad input.
    if (!(error instanceof ProjectFileError)) throw error;
    const { kind } = feature;
    // The step is the only one in the document, so features[0].taper becomes params.taper.
    throw new ApiError("invalidParams", error.message.replace("features[0]", "params"), {
      hint: apiFeatureKindSchemas()[kind]
        ? kindHint(kind)
        : `"${kind}" is not a known feature kind; see featureKinds in api.describe.`,
    });
  }
}

export const kindHint = (kind: string): string => `See featureKinds.${kind} in api.describe.`;
