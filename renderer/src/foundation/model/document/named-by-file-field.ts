import type { ProjectFileField } from "./project-file-fields.ts";

/** True where nobody gave the project a name but its file: then a copy of the file, or a new name for it, renames it. */
export const NAMED_BY_FILE_FIELD: ProjectFileField<boolean> = {
  key: "namedByFile",
  module: "shell-ui",
  order: 500,
  validate: (value) => value === true,
  include: (isNamedByFile) => isNamedByFile,
};
