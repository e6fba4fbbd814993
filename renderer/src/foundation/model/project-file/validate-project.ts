/*
 * Turns raw data in the current schema's shape into a `ProjectDocument`, or refuses it at the
 * first fault. Core members are checked here, while feature kinds, `validateParameters` and the
 * registered extension fields check their own parts. The outcome thus depends on what is
 * registered when it runs: a step of an unregistered kind is refused, but an unregistered field is
 * merely dropped.
 */
import { isBoolean, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import type { FeatureRecord, ProjectDocument } from "../document/project-document.ts";
import { PROJECT_FORMAT_ID, SCHEMA_VERSION } from "../document/project-document.ts";
import { registeredProjectFileFields } from "../document/project-file-fields.ts";
import { isThumbnail } from "../document/thumbnail.ts";
import { FEATURE_CONTEXT, FIELD_CONTEXT, refuseAt } from "../document/validation-contexts.ts";

import type { RawDocument } from "./migrations.ts";
import { validateParameters } from "./validate-parameters.ts";

/**
 * Checks a document of the current schema version and rebuilds it in written order. Steps are kept as they were read;
 * top-level members that nobody registered are dropped.
 */
export function validateProjectData(data: RawDocument): ProjectDocument {
  const { appVersion, units, projectName, thumbnail } = data;
  if (!isString(appVersion)) refuseAt("appVersion", "expected a string");
  if (units !== "mm") refuseAt("units", 'expected "mm"');
  if (!isString(projectName) || projectName.trim() === "") refuseAt("projectName", "expected a non-empty string");
  const features = validateFeatures(data.features);
  const parameters = validateParameters(data.parameters);
  const createdAt = validateDate(data.createdAt, "createdAt");
  const modifiedAt = validateDate(data.modifiedAt, "modifiedAt");
  // Walking the registered fields, not the data, is what drops unknown members. A null counts as
  // present and goes to the field's own `validate`.
  const extensionFields = registeredProjectFileFields()
    .filter(({ key }) => data[key] !== undefined)
    .map((field) => [field.key, field.validate(data[field.key], FIELD_CONTEXT)] as const);
  // Format and version come from the constants, not from `data`. A thumbnail that fails its test
  // is left out without refusing the file. Extension fields are spread after `features` and
  // `parameters`, so their keys must differ from the core ones.
  return {
    format: PROJECT_FORMAT_ID,
    schemaVersion: SCHEMA_VERSION,
    appVersion,
    units,
    projectName,
    ...(isThumbnail(thumbnail) && { thumbnail }),
    features,
    parameters,
    ...Object.fromEntries(extensionFields),
    createdAt,
    modifiedAt,
  };
}

function validateFeatures(value: unknown): readonly FeatureRecord[] {
  if (!Array.isArray(value)) refuseAt("features", "expected an array");
  const features = value.map((feature: unknown, index) => validateFeature(feature, `features[${index}]`));
  const ids = new Set<string>();
  // Other steps refer to a step by its id, so a duplicate would make such references ambiguous.
  for (const { id } of features) {
    if (ids.has(id)) refuseAt("features", `duplicate feature id "${id}"`);
    ids.add(id);
  }
  return features;
}

function validateFeature(value: unknown, path: string): FeatureRecord {
  // This has to come first: it establishes that the value is a record with a registered kind,
  // which the lookup on the next line relies on.
  checkCommonFields(value, path);
  getFeatureKind(value.kind)?.validate(value, path, FEATURE_CONTEXT);
  // The object is handed on as it was read, so members that no check mentions stay in the
  // document.
  return value;
}

function checkCommonFields(value: unknown, path: string): asserts value is FeatureRecord {
  if (!isRecord(value)) refuseAt(path, "expected an object");
  const { id, name, suppressed, kind } = value;
  if (!isString(id) || id === "") refuseAt(`${path}.id`, "expected a non-empty string");
  if (!isString(name)) refuseAt(`${path}.name`, "expected a string");
  if (!isBoolean(suppressed)) refuseAt(`${path}.suppressed`, "expected a boolean");
  // A kind that is no string is reported by its type: the number 5 gives `unknown feature kind
  // "number"`.
  if (!isString(kind) || !getFeatureKind(kind)) {
    refuseAt(`${path}.kind`, `unknown feature kind "${isString(kind) ? kind : typeof kind}"`);
  }
}

function validateDate(value: unknown, path: string): string {
  // Parsing serves only as the test; the text is returned as written, with its own precision and
  // time zone. An empty string does not parse and is refused.
  if (!isString(value) || Number.isNaN(Date.parse(value))) refuseAt(path, "expected an ISO 8601 date string");
  return value;
}
