/*
 * Names the step types that belong to this module and narrows any feature record to them. Given a
 * kind, the guard compares just that. Without one it searches MAKER_KINDS, which must list the
 * same kinds as the MakerStep union, since the compiler doesn't check a type predicate against its
 * body.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { GearFeature, KnobFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import type {
  GrommetFeature,
  LivingHingeFeature,
  PinHingeFeature,
  SnapFitFeature,
} from "#foundation/model/feature-kinds/maker/joints.ts";
import { MAKER_KINDS } from "#foundation/model/feature-kinds/maker/maker-kinds.ts";
import type { FastenerFeature, PartPocketFeature } from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import type { ScrewOnFeature, ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";

/** A part that stands on a plane. */
export type PlacedStep =
  | GearFeature
  | KnobFeature
  | PinHingeFeature
  | LivingHingeFeature
  | SnapFitFeature
  | GrommetFeature
  | FastenerFeature
  | PartPocketFeature;

/**
 * The kind field tells the members apart: isMakerStep(step, "gear") narrows to GearFeature.
 */
export type MakerStep = PlacedStep | ThreadFeature | ScrewOnFeature;

/** Of that kind, or of any of this module's. */
export const isMakerStep = <Kind extends MakerStep["kind"] = MakerStep["kind"]>(
  step: FeatureRecord,
  kind?: Kind,
): step is Extract<MakerStep, { readonly kind: Kind }> =>
  kind === undefined ? MAKER_KINDS.some((each) => each.kind === step.kind) : step.kind === kind;
