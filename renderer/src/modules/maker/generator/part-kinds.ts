/*
 * Maps the kind of each placed step to the one PartKind that describes it, so that code such as
 * the tool looks up labels, choices and handles by kind instead of branching on it.
 */
import type { PlacedStep } from "../maker-step.ts";

import { fastenerPart } from "./kinds/fastener.ts";
import { gearPart } from "./kinds/gear.ts";
import { grommetPart } from "./kinds/grommet.ts";
import { knobPart } from "./kinds/knob.ts";
import { livingHingePart } from "./kinds/living-hinge.ts";
import { pinHingePart } from "./kinds/pin-hinge.ts";
import { pocketPart } from "./kinds/pocket.ts";
import { snapFitPart } from "./kinds/snap-fit.ts";
import type { PartKind } from "./part-kind.ts";

export type PlacedKind = PlacedStep["kind"];

/**
 * Being a Record over PlacedKind, it stops compiling when a step type joins PlacedStep without an
 * entry here.
 */
export const PART_KINDS: Readonly<Record<PlacedKind, PartKind>> = {
  gear: gearPart,
  knob: knobPart,
  pinHinge: pinHingePart,
  livingHinge: livingHingePart,
  snapFit: snapFitPart,
  grommet: grommetPart,
  fastener: fastenerPart,
  partPocket: pocketPart,
};

/** Those that are no standard parts. */
export const GENERATOR_KINDS = ["gear", "knob", "pinHinge", "livingHinge", "snapFit", "grommet"] as const;

/**
 * No type checks that this list is complete: a kind left out still compiles, but gets neither the
 * draft tool nor a History card.
 */
export const PLACED_KINDS: readonly PlacedKind[] = [...GENERATOR_KINDS, "fastener", "partPocket"];
