import { EXPLODE_VIEWS_FIELD } from "#foundation/model/explode/views-field.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { currentExplodeViews } from "./edits/commit-views.ts";

export const explodeFileSaver = fieldSaver({
  id: "explode",
  order: 180,
  field: EXPLODE_VIEWS_FIELD,
  save: currentExplodeViews,
  load: (explodeViews = []) =>
    documentStore.setState(({ assemblyDocument }) => ({ assemblyDocument: { ...assemblyDocument, explodeViews } })),
  subscribe: (onChange) =>
    documentStore.subscribe(({ assemblyDocument }, former) => {
      if (assemblyDocument.explodeViews !== former.assemblyDocument.explodeViews) onChange();
    }),
});
