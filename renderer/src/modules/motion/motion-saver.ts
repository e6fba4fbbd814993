/*
 * Keeps the assembly document's `motionStudies` part in the project file.
 */
import { MOTION_STUDIES_FIELD } from "#foundation/model/motion/studies-field.ts";
import { assemblyDocumentSaver } from "#store/assembly/assembly-document-saver.ts";

export const motionFileSaver = assemblyDocumentSaver({
  id: "motion",
  order: 175,
  part: "motionStudies",
  field: MOTION_STUDIES_FIELD,
});
