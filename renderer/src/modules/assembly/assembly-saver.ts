/*
 * Defines how the assembly is saved, as the field that `assemblyModule` lists under
 * `fileFormatFields`.
 */
import { ASSEMBLY_FIELD } from "#foundation/model/assembly/assembly-field.ts";
import { assemblyDocumentSaver } from "#store/assembly/assembly-document-saver.ts";

export const assemblySaver = assemblyDocumentSaver({
  id: "assembly",
  order: 170,
  part: "assembly",
  field: ASSEMBLY_FIELD,
});
