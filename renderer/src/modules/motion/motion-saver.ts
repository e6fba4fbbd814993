import { MOTION_STUDIES_FIELD } from "#foundation/model/motion/studies-field.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

export const motionFileSaver = fieldSaver({
  id: "motion",
  order: 175,
  field: MOTION_STUDIES_FIELD,
  save: () => documentStore.getState().assemblyDocument.motionStudies,
  load: (motionStudies = []) =>
    documentStore.setState(({ assemblyDocument }) => ({ assemblyDocument: { ...assemblyDocument, motionStudies } })),
  subscribe: (onChange) =>
    documentStore.subscribe(({ assemblyDocument }, former) => {
      if (assemblyDocument.motionStudies !== former.assemblyDocument.motionStudies) onChange();
    }),
});
