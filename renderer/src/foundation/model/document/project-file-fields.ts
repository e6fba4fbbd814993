import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";

import type { FieldValidationContext } from "./validation-context.ts";

/** A field that a module adds to the project document. */
export interface ProjectFileField<Value = unknown> {
  readonly key: string;
  readonly module: string;
  /** Smaller numbers come first in the file. */
  readonly order: number;
  /** Checks what the file held and returns what the document keeps. */
  validate(value: unknown, context: FieldValidationContext): Value;
  /** False leaves the value out of the written file. */
  include?(value: Value): boolean;
  /** Ids of the format capabilities that the written value uses. */
  formatCapabilities?(value: Value): readonly string[];
}

const CORE_PROJECT_FIELDS: ReadonlySet<string> = new Set([
  "format",
  "schemaVersion",
  "requires",
  "appVersion",
  "units",
  "projectName",
  "thumbnail",
  "features",
  "parameters",
  "viewState",
  "createdAt",
  "modifiedAt",
]);

/** How the project was looked at when it was saved: a record of parts, each owned by a module. */
export const VIEW_STATE_FIELD: ProjectFileField<Readonly<Record<string, unknown>>> = {
  key: "viewState",
  module: "document",
  order: 200,
  validate: (value, { fail, isRecord }) => (isRecord(value) ? value : fail("viewState", "expected an object")),
};

const fields = keyedRegistry<ProjectFileField>("Project-file field", (field) => field.key);

export function registerProjectFileField(field: ProjectFileField): void {
  if (CORE_PROJECT_FIELDS.has(field.key) && field !== VIEW_STATE_FIELD) {
    throw new Error(`"${field.key}" is a core project-file field`);
  }
  fields.register(field);
}

/** In the order in which they are written; equal orders keep the order of registration. */
export const registeredProjectFileFields = (): readonly ProjectFileField[] =>
  fields.all().toSorted((a, b) => a.order - b.order);
