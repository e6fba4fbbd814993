/*
 * Describes the project file's field for motion studies: how it is validated, when it is included
 * and which format capability it calls for.
 */
import type { FormatCapability } from "../document/format-capabilities.ts";
import type { ProjectFileField } from "../document/project-file-fields.ts";

import type { MotionStudy } from "./motion-study.ts";
import { validateMotionStudies } from "./validate-studies.ts";

export const MOTION_CAPABILITY: FormatCapability = { id: "motion.studies", label: "Motion studies", module: "motion" };

export const MOTION_STUDIES_FIELD: ProjectFileField<readonly MotionStudy[]> = {
  key: "motionStudies",
  module: "motion",
  order: 150,
  validate: validateMotionStudies,
  // Same condition as for the capability below: a project without studies has neither.
  include: (studies) => studies.length > 0,
  formatCapabilities: (studies) => (studies.length > 0 ? [MOTION_CAPABILITY.id] : []),
};
