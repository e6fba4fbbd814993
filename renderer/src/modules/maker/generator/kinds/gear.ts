/*
 * Describes the spur gear: its defaults, handles and fields. The tip radius sets the width, the
 * arc of the rotation and where the chips stand, so they move outwards as module or teeth grow.
 */
import { numberField, type NumberOf, type PartKind } from "../part-kind.ts";

/**
 * The handle and the draft of a mating gear share these limits.
 */
export const MIN_TEETH = 6;
export const MAX_TEETH = 400;

/**
 * One module beyond the pitch radius, with no profile shift counted: 1.5 × (20 / 2 + 1) = 16.5.
 */
const tipRadius = (value: NumberOf): number => value("module") * (value("teeth") / 2 + 1);

export const gearPart: PartKind = {
  defaults: { module: 1.5, teeth: 20, pressureAngle: 20, profileShift: 0, faceWidth: 6, backlash: 0.1, bore: 5 },
  toolLabel: () => "Spur Gear",
  namePrefix: () => "Gear",
  onFace: "new",
  width: (value) => 2 * tipRadius(value),
  bore: (value) => value("bore"),
  handles(value) {
    // The chips for teeth, module and bore stand 6 outside the tip circle, level with the top
    // face.
    const [tip, top] = [tipRadius(value), value("faceWidth")];
    return [
      {
        key: "teeth",
        label: "Teeth",
        prefix: "z",
        at: [tip + 6, 0, top],
        min: MIN_TEETH,
        max: MAX_TEETH,
        isCount: true,
      },
      { key: "module", label: "Module", prefix: "m", at: [-tip - 6, 0, top], min: 0.2, max: 50 },
      { key: "faceWidth", label: "Face width", prefix: "W", at: [0, 0.6 * tip, top], along: "n", min: 0.2 },
      { key: "bore", label: "Bore", prefix: "Ø", at: [0, -tip - 6, top], min: 0 },
    ];
  },
  arcRadius: (value) => tipRadius(value) + 3,
  fields: () => [
    numberField("module", "Module"),
    numberField("teeth", "Teeth", ""),
    numberField("pressureAngle", "Pressure angle", "°"),
    numberField("profileShift", "Profile shift", "x"),
    numberField("faceWidth", "Face width"),
    numberField("backlash", "Backlash"),
    numberField("bore", "Bore Ø"),
    numberField("hubDiameter", "Hub Ø"),
    numberField("hubLength", "Hub length"),
  ],
};
