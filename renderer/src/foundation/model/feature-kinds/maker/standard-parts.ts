import type { FeatureRecord } from "../../document/project-document.ts";
import { POCKET_FITS, type PocketFitId } from "../../maker/print-fits.ts";

import { makerKind } from "./maker-kind.ts";
import { checkGenerator, checkPlacement, type GeneratorFeature, type GeneratorPlacement } from "./placement.ts";

export const FASTENER_PARTS = ["nut", "screw", "washer"] as const;
export const FASTENER_THREADS = ["none", "cosmetic", "modelled"] as const;

/** A metric nut, washer or socket head cap screw. */
export interface FastenerFeature extends GeneratorFeature {
  readonly kind: "fastener";
  readonly part: (typeof FASTENER_PARTS)[number];
  readonly size: string;
  /** Of a screw, under its head. */
  readonly length?: number;
  /** "cosmetic" when absent. */
  readonly thread?: (typeof FASTENER_THREADS)[number];
}

export const isFastener = (step: FeatureRecord | undefined): step is FastenerFeature => step?.kind === "fastener";

export const fastenerKind = makerKind<FastenerFeature>({
  kind: "fastener",
  label: "Part",
  expressionFields: ["length"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    check.oneOf("part", FASTENER_PARTS);
    check.str("size");
    check.optionalNum("length");
    check.optionalOneOf("thread", FASTENER_THREADS);
  },
});

export const POCKET_TYPES = ["heatSetInsert", "magnet", "nutTrap", "screwClearance"] as const;

/** The room for a standard part, cut into a body. */
export interface PartPocketFeature extends FeatureRecord, GeneratorPlacement {
  readonly kind: "partPocket";
  readonly pocketType: (typeof POCKET_TYPES)[number];
  /** "M3", or for a magnet "6x3". */
  readonly size: string;
  readonly fit: PocketFitId;
  /** In place of the part's own. */
  readonly depth?: number;
  /** How deep the screw's hole goes, from the surface; without it, through the body. */
  readonly screwLength?: number;
  readonly targetBodyId: string;
}

export const partPocketKind = makerKind<PartPocketFeature>({
  kind: "partPocket",
  label: "Pocket",
  booleanResult: () => true,
  validate(feature, path, context) {
    const check = checkPlacement(feature, path, context);
    check.oneOf("pocketType", POCKET_TYPES);
    check.str("size");
    check.oneOf(
      "fit",
      POCKET_FITS.map(({ id }) => id),
    );
    check.optionalNum("depth");
    check.optionalNum("screwLength");
    check.str("targetBodyId");
  },
});
