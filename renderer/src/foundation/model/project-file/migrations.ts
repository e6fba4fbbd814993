import { SCHEMA_VERSION } from "../document/project-document.ts";
import { ProjectFileError } from "../document/validation-context.ts";

export type RawDocument = Readonly<Record<string, unknown>>;

/**
 * Turns a document of one schema version into one of the next. It runs before any validation, so it leaves alone what
 * it does not understand.
 */
export type Migration = (document: RawDocument) => RawDocument;

const migrations = new Map<number, Set<Migration>>();

/** Several migrations from one version run in the order in which they were registered. */
export function registerMigration(version: number, migrate: Migration): void {
  if (!Number.isInteger(version) || version < 1 || version >= SCHEMA_VERSION) {
    throw new Error(`No schema version ${version} to migrate from`);
  }
  const known = migrations.get(version) ?? new Set();
  migrations.set(version, known.add(migrate));
}

export function migrateToCurrent(version: number, document: RawDocument): RawDocument {
  if (!Number.isInteger(version) || version < 1) {
    throw new ProjectFileError(`Invalid project file: schemaVersion ${version} is not valid.`);
  }
  if (version > SCHEMA_VERSION) {
    throw new ProjectFileError(
      `This project file was saved by a newer version of VovaroVAD Korvath (schema version ${version}; this app understands up to ${SCHEMA_VERSION}). Update the app to open it.`,
    );
  }
  let migrated = document;
  for (let from = version; from < SCHEMA_VERSION; from += 1) {
    const steps = migrations.get(from);
    if (!steps) {
      throw new ProjectFileError(`Invalid project file: no migration registered from schema version ${from}.`);
    }
    for (const migrate of steps) migrated = migrate(migrated);
  }
  return migrated;
}
