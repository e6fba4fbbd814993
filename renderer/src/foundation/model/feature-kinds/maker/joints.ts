import type { FeatureRecord } from "../../document/project-document.ts";
import { MAKER_MATERIAL_IDS, type MakerMaterialId } from "../../maker/materials.ts";

import { makerKind } from "./maker-kind.ts";
import { checkGenerator, checkPlacement, type GeneratorFeature, type GeneratorPlacement } from "./placement.ts";

/** Two bodies that are printed in place: leaf A with the pin, and leaf B. The pin lies along the frame's v. */
export interface PinHingeFeature extends FeatureRecord, GeneratorPlacement {
  readonly kind: "pinHinge";
  readonly length: number;
  readonly leafWidth: number;
  readonly leafThickness: number;
  readonly knuckleDiameter: number;
  readonly pinDiameter: number;
  /** Odd: leaf A has both outer ones. */
  readonly knuckles: number;
  /** Radial and axial, between the parts that move. */
  readonly clearance: number;
}

export const pinHingeKind = makerKind<PinHingeFeature>({
  kind: "pinHinge",
  label: "Hinge",
  expressionFields: ["length", "leafWidth", "clearance"],
  validate(feature, path, context) {
    const check = checkPlacement(feature, path, context);
    for (const name of [
      "length",
      "leafWidth",
      "leafThickness",
      "knuckleDiameter",
      "pinDiameter",
      "knuckles",
      "clearance",
    ])
      check.num(name);
  },
});

/** Two plates joined by a strip that is thin enough to fold. */
export interface LivingHingeFeature extends GeneratorFeature {
  readonly kind: "livingHinge";
  /** Of each plate. */
  readonly plateLength: number;
  readonly width: number;
  readonly plateThickness: number;
  readonly hingeThickness: number;
  readonly hingeLength: number;
  /** For the strain checks; it doesn't change the shape. */
  readonly material: MakerMaterialId;
}

export const livingHingeKind = makerKind<LivingHingeFeature>({
  kind: "livingHinge",
  label: "Living Hinge",
  expressionFields: ["width", "hingeThickness", "hingeLength"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    for (const name of ["plateLength", "width", "plateThickness", "hingeThickness", "hingeLength"]) check.num(name);
    check.oneOf("material", MAKER_MATERIAL_IDS);
  },
});

/** An arm that stands on its plane, with a hook towards the frame's u. */
export interface SnapFitFeature extends GeneratorFeature {
  readonly kind: "snapFit";
  readonly length: number;
  readonly thickness: number;
  readonly width: number;
  /** The height of the hook. */
  readonly undercut: number;
  readonly insertionAngle: number;
  /** At 90 degrees the joint can't be pulled apart. */
  readonly retentionAngle: number;
  readonly material: MakerMaterialId;
}

export const snapFitKind = makerKind<SnapFitFeature>({
  kind: "snapFit",
  label: "Snap-Fit",
  expressionFields: ["length", "thickness", "width", "undercut"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    for (const name of ["length", "thickness", "width", "undercut", "insertionAngle", "retentionAngle"])
      check.num(name);
    check.oneOf("material", MAKER_MATERIAL_IDS);
  },
});

/** Guides a cable through a panel: the flange lies on the plane, and a lip snaps in below the panel. */
export interface GrommetFeature extends GeneratorFeature {
  readonly kind: "grommet";
  readonly cableDiameter: number;
  readonly holeDiameter: number;
  readonly panelThickness: number;
  readonly flangeDiameter: number;
  readonly flangeThickness: number;
  /** Of the tapered strain relief; 0 for none. */
  readonly reliefLength: number;
  readonly clearance: number;
  readonly slit: boolean;
}

export const grommetKind = makerKind<GrommetFeature>({
  kind: "grommet",
  label: "Grommet",
  expressionFields: ["cableDiameter", "holeDiameter", "panelThickness"],
  validate(feature, path, context) {
    const check = checkGenerator(feature, path, context);
    for (const name of [
      "cableDiameter",
      "holeDiameter",
      "panelThickness",
      "flangeDiameter",
      "flangeThickness",
      "reliefLength",
      "clearance",
    ])
      check.num(name);
    check.bool("slit");
  },
});
