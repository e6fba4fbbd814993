import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { ASSEMBLY_FIELD } from "#foundation/model/assembly/assembly-field.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

export const assemblySaver = fieldSaver({
  id: "assembly",
  order: 170,
  field: ASSEMBLY_FIELD,
  save: currentAssembly,
  load: (assembly = EMPTY_ASSEMBLY) =>
    documentStore.setState(({ assemblyDocument }) => ({ assemblyDocument: { ...assemblyDocument, assembly } })),
  subscribe: (onChange) =>
    documentStore.subscribe(({ assemblyDocument }, former) => {
      if (assemblyDocument.assembly !== former.assemblyDocument.assembly) onChange();
    }),
});
