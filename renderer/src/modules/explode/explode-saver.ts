/*
 * Ties the explodeViews part of the assembly document to its field in the file.
 */
import { EXPLODE_VIEWS_FIELD } from "#foundation/model/explode/views-field.ts";
import { assemblyDocumentSaver } from "#store/assembly/assembly-document-saver.ts";

export const explodeFileSaver = assemblyDocumentSaver({
  id: "explode",
  order: 180,
  part: "explodeViews",
  field: EXPLODE_VIEWS_FIELD,
});
