import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";

import type { ProjectFileSaver } from "./saver-registry.ts";

interface FieldSaver<Value> extends Pick<ProjectFileSaver, "id" | "order" | "whenLoaded" | "subscribe"> {
  readonly field: ProjectFileField<Value>;
  save(): Value;
  /** Undefined when the project has no such field, as a new one. */
  load(value: Value | undefined): void;
}

/** A saver whose part is a field of the file. The field has checked what the project holds, so the type is known here. */
export const fieldSaver = <Value>(saver: FieldSaver<Value>): ProjectFileSaver => toSaver(saver);

const toSaver = (saver: FieldSaver<unknown>): ProjectFileSaver => ({
  ...saver,
  save: () => ({ fields: { [saver.field.key]: saver.save() } }),
  load: (project) => saver.load(project?.[saver.field.key]),
});
