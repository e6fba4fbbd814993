/*
 * Lists the maker kinds and keeps apart those placed on a plane, by which withPartsOnFaces
 * recognises parts.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";

import { gearKind, knobKind } from "./gear-and-knob.ts";
import { grommetKind, livingHingeKind, pinHingeKind, snapFitKind } from "./joints.ts";
import { fastenerKind, partPocketKind } from "./standard-parts.ts";
import { screwOnKind, threadKind } from "./threads.ts";

/** The parts that stand on a plane. */
export const PLACED_MAKER_KINDS: readonly FeatureKindDefinition[] = [
  gearKind,
  knobKind,
  pinHingeKind,
  livingHingeKind,
  snapFitKind,
  grommetKind,
  fastenerKind,
  partPocketKind,
];

/**
 * The placed kinds are spread in, so one added above is listed here too.
 */
export const MAKER_KINDS: readonly FeatureKindDefinition[] = [threadKind, ...PLACED_MAKER_KINDS, screwOnKind];
