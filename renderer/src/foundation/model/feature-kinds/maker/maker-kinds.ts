import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";

import { gearKind, knobKind } from "./gear-and-knob.ts";
import { grommetKind, livingHingeKind, pinHingeKind, snapFitKind } from "./joints.ts";
import { fastenerKind, partPocketKind } from "./standard-parts.ts";
import { screwOnKind, threadKind } from "./threads.ts";

export const MAKER_KINDS: readonly FeatureKindDefinition[] = [
  threadKind,
  gearKind,
  knobKind,
  pinHingeKind,
  livingHingeKind,
  snapFitKind,
  grommetKind,
  fastenerKind,
  partPocketKind,
  screwOnKind,
];
