/*
 * Describes how the assembly is kept in a project file: under which key, at which place, and with
 * which check.
 */
import type { FormatCapability } from "../document/format-capabilities.ts";
import type { ProjectFileField } from "../document/project-file-fields.ts";

import { isEmptyAssembly, type Assembly } from "./assembly-document.ts";
import { validateAssembly } from "./validate-assembly.ts";

export const ASSEMBLY_CAPABILITY: FormatCapability = {
  id: "assembly.components",
  label: "Assemblies (components, joints and poses)",
  module: "assembly",
};

export const ASSEMBLY_FIELD: ProjectFileField<Assembly> = {
  key: "assembly",
  module: "assembly",
  order: 140,
  validate: validateAssembly,
  // An empty assembly is left out and asks for no capability; both answers rest on the same test,
  // so they agree.
  include: (assembly) => !isEmptyAssembly(assembly),
  formatCapabilities: (assembly) => (isEmptyAssembly(assembly) ? [] : [ASSEMBLY_CAPABILITY.id]),
};
