import { toRadians } from "#foundation/basics/math/angles.ts";
import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";

/** What decides the shape of a spur gear's teeth. */
export interface GearNumbers {
  readonly module: number;
  readonly teeth: number;
  /** In degrees. */
  readonly pressureAngle: number;
  /** In modules. */
  readonly profileShift: number;
  /** Taken off the thickness of each tooth, in millimetres. */
  readonly backlash: number;
}

export interface GearGeometry {
  readonly pitchRadius: number;
  readonly baseRadius: number;
  readonly tipRadius: number;
  readonly rootRadius: number;
  /** Along the pitch circle. */
  readonly toothThickness: number;
  readonly tipThickness: number;
  readonly minTeethNoUndercut: number;
  readonly undercut: boolean;
  readonly pointed: boolean;
}

/** For the basic rack of ISO 53. */
export function gearGeometry({ module, teeth, pressureAngle, profileShift, backlash }: GearNumbers): GearGeometry {
  const [cos, sin] = directionAt(toRadians(pressureAngle));
  const pitchRadius = (module * teeth) / 2;
  const tooth = {
    pitchRadius,
    baseRadius: pitchRadius * cos,
    toothThickness: module * (Math.PI / 2 + (2 * profileShift * sin) / cos) - backlash,
  };
  const tipRadius = pitchRadius + module * (1 + profileShift);
  const tipThickness = 2 * tipRadius * toothHalfAngle(tooth, tipRadius);
  const minTeethNoUndercut = (2 * (1 - profileShift)) / (sin * sin);
  return {
    ...tooth,
    tipRadius,
    rootRadius: pitchRadius - module * (1.25 - profileShift),
    tipThickness,
    minTeethNoUndercut,
    undercut: teeth < minTeethNoUndercut - 1e-9,
    pointed: tipThickness <= 1e-6,
  };
}

/** That are not undercut. The noise of binary fractions must not ask for one more. */
export const fewestTeeth = ({ minTeethNoUndercut }: GearGeometry): number => Math.ceil(minTeethNoUndercut - 1e-9);

/** The angle through which a line has rolled on the base circle when its end is at the radius; 0 inside the circle. */
export const rollAt = (baseRadius: number, radius: number): number =>
  Math.sqrt(Math.max(0, (radius * radius) / (baseRadius * baseRadius) - 1));

/** From the middle of a tooth to its flank at the radius; inside the base circle the flank is radial. */
export function toothHalfAngle(
  { pitchRadius, baseRadius, toothThickness }: Pick<GearGeometry, "pitchRadius" | "baseRadius" | "toothThickness">,
  radius: number,
): number {
  const unwound = (at: number): number => rollAt(baseRadius, at) - angleOf([1, rollAt(baseRadius, at)]);
  return toothThickness / (2 * pitchRadius) + unwound(pitchRadius) - unwound(radius);
}

/** The angle of the root circle's arc between two teeth. */
export function rootGapAngle(gear: GearNumbers): number {
  const geometry = gearGeometry(gear);
  return (2 * Math.PI) / gear.teeth - 2 * toothHalfAngle(geometry, geometry.rootRadius);
}

/** The first reason why there can be no such gear. */
export function gearProblem(gear: GearNumbers): string | null {
  const { module, teeth, pressureAngle, profileShift, backlash } = gear;
  if (!(module >= 0.2 && module <= 50)) return "The module must be between 0.2 and 50 mm";
  if (!(Number.isInteger(teeth) && teeth >= 6 && teeth <= 400)) {
    return "The number of teeth must be a whole number between 6 and 400";
  }
  if (!(pressureAngle >= 10 && pressureAngle <= 35)) return "The pressure angle must be between 10° and 35°";
  if (!(profileShift >= -1 && profileShift <= 1.5)) return "The profile shift must be between −1 and 1.5";
  if (!(backlash >= 0 && backlash < module)) return "The backlash must be at least 0 and less than the module";
  const { rootRadius, pointed } = gearGeometry(gear);
  if (rootRadius <= 0.5 * module) return "The root circle is too small (too few teeth)";
  if (pointed) return "The teeth come to a point: reduce the profile shift or the backlash";
  return rootGapAngle(gear) > 1e-6 ? null : "The teeth overlap at the root: increase the teeth or the module";
}
