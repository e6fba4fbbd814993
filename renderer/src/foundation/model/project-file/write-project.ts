import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import { PROJECT_FORMAT_ID, SCHEMA_VERSION } from "../document/project-document.ts";
import type { ProjectFileField } from "../document/project-file-fields.ts";
import { registeredProjectFileFields, VIEW_STATE_FIELD } from "../document/project-file-fields.ts";
import { isThumbnail } from "../document/thumbnail.ts";
import { orderViewState } from "../document/view-state-parts.ts";
import type { Parameter } from "../parameters/parameter.ts";

import { capabilitiesUsedBy, requiredCapabilities } from "./required-capabilities.ts";

/** A document to write, with the extension fields beside the core fields; the writer adds what says its format. */
export interface WritableProject {
  readonly appVersion: string;
  readonly projectName: string;
  readonly thumbnail?: string | null;
  readonly features: readonly FeatureRecord[];
  readonly parameters?: readonly Parameter[] | null;
  readonly createdAt: string;
  /** The time of writing when absent. */
  readonly modifiedAt?: string | null;
  readonly [extensionField: string]: unknown;
}

/** The text of a project file. It trusts the document: what it is given comes from the store. */
export function serializeProject(project: WritableProject): string {
  const written = registeredProjectFileFields().filter((field) => isWritten(field, project[field.key]));
  const extensionFields = written.map(({ key }) => [key, inWrittenOrder(key, project[key])] as const);
  const fieldCapabilities = written.flatMap((field) => field.formatCapabilities?.(project[field.key]) ?? []);
  const document = {
    format: PROJECT_FORMAT_ID,
    schemaVersion: SCHEMA_VERSION,
    requires: requiredCapabilities([...capabilitiesUsedBy(project.features), ...fieldCapabilities]),
    appVersion: project.appVersion,
    units: "mm",
    projectName: project.projectName.trim() === "" ? "Untitled" : project.projectName, // the reader refuses blanks
    thumbnail: isThumbnail(project.thumbnail) ? project.thumbnail : undefined,
    features: project.features,
    parameters: project.parameters ?? [],
    ...Object.fromEntries(extensionFields),
    createdAt: project.createdAt,
    modifiedAt: project.modifiedAt ?? new Date().toISOString(),
  };
  return JSON.stringify(document, null, 2);
}

/** The written text under another name. Only what says its format stands before the name, so the first one is it. */
export const withProjectName = (text: string, projectName: string): string =>
  text.replace(/"projectName": "(?:[^"\\]|\\.)*"/u, () => `"projectName": ${JSON.stringify(projectName)}`);

const isWritten = (field: ProjectFileField, value: unknown): boolean =>
  value !== undefined && value !== null && field.include?.(value) !== false;

const inWrittenOrder = (key: string, value: unknown): unknown =>
  key === VIEW_STATE_FIELD.key && isRecord(value) ? orderViewState(value) : value;
