import { toDegrees, toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";

import { fewestTeeth, gearGeometry, rollAt, type GearGeometry, type GearNumbers } from "./gear-geometry.ts";
import { roundTo4 } from "./round-to-4.ts";

/** How two gears mesh; lengths in millimetres, the angle in degrees. */
export interface GearPairDiagnostics {
  readonly compatible: boolean;
  /** Why they aren't. */
  readonly message?: string;
  readonly referenceCenterDistance: number;
  readonly workingCenterDistance: number;
  readonly workingPressureAngle: number;
  readonly contactRatio: number;
  readonly backlash: number;
  readonly ratio: number;
  /** Both only for gears that were placed. */
  readonly actualCenterDistance?: number;
  readonly actualBacklash?: number;
  readonly undercut: readonly [boolean, boolean];
  readonly notes: readonly string[];
}

const INCOMPATIBLE = "Different module or pressure angle: these gears do not mesh";

function tan(angle: number): number {
  const [cos, sin] = directionAt(angle);
  return sin / cos;
}

/** The angle a with tan a − a = y, by Newton's method. */
export function inverseInvolute(y: number): number {
  let angle = Math.cbrt(3 * y);
  for (let round = 0; round < 40; round++) {
    const slope = tan(angle) * tan(angle);
    if (slope < 1e-15) break;
    const step = (tan(angle) - angle - y) / slope;
    angle -= step;
    if (Math.abs(step) < 1e-14) break;
  }
  return angle;
}

/** The formulas take module and pressure angle from the first gear. The notes call the gears by `names`. */
export function gearPairDiagnostics(
  first: GearNumbers,
  second: GearNumbers,
  placed?: number,
  names: readonly [string, string] = ["Gear 1", "Gear 2"],
): GearPairDiagnostics {
  const compatible =
    Math.abs(first.module - second.module) <= 1e-9 && Math.abs(first.pressureAngle - second.pressureAngle) <= 1e-9;
  const [one, two] = [gearGeometry(first), gearGeometry(second)];
  const angle = toRadians(first.pressureAngle);
  const [cos] = directionAt(angle);
  const teeth = first.teeth + second.teeth;
  const reference = (first.module * teeth) / 2;
  const involute = (2 * tan(angle) * (first.profileShift + second.profileShift)) / teeth + tan(angle) - angle;
  // With shifts far below zero the base circles touch before the flanks do.
  const workingAngle = involute > 0 ? inverseInvolute(involute) : 0;
  const [workingCos, workingSin] = directionAt(workingAngle);
  const working = (reference * cos) / workingCos;
  const contactRatio = (tipReach(one) + tipReach(two) - working * workingSin) / (Math.PI * first.module * cos);
  const backlash = first.backlash + second.backlash;

  const distance = placed ?? working;
  const actualBacklash = roundTo4(backlash + 2 * (distance - working) * tan(workingAngle));
  const tipOnRoot = Math.max(one.tipRadius + two.rootRadius, two.tipRadius + one.rootRadius);
  // Gears that don't mesh have no working distance to be judged at.
  const isJudged = compatible || placed !== undefined;
  const interferes = isJudged && (involute <= 0 || actualBacklash < 0 || distance < tipOnRoot - 1e-9);
  const notes = [
    !compatible && INCOMPATIBLE,
    contactRatio < 1
      ? "Contact ratio below 1: the teeth lose contact"
      : contactRatio < 1.2 && "Contact ratio below 1.2: may run rough",
    ...[one, two].map(
      (geometry, index) =>
        geometry.undercut && `${names[index]} is undercut (fewer than ${fewestTeeth(geometry)} teeth)`,
    ),
    interferes
      ? "Placed too close: the teeth interfere"
      : Math.abs(distance - working) > 0.5 * first.module && "Placed far from the working centre distance",
  ];
  return {
    compatible,
    ...(!compatible && { message: INCOMPATIBLE }),
    referenceCenterDistance: roundTo4(reference),
    workingCenterDistance: roundTo4(working),
    workingPressureAngle: roundTo4(toDegrees(workingAngle)),
    contactRatio: roundTo4(contactRatio),
    backlash: roundTo4(backlash),
    ratio: roundTo4(second.teeth / first.teeth),
    ...(placed !== undefined && { actualCenterDistance: roundTo4(placed), actualBacklash }),
    undercut: [one.undercut, two.undercut],
    notes: notes.filter((note) => note !== false),
  };
}

/** Along the line of action, from the base circle to the tip circle. */
const tipReach = ({ baseRadius, tipRadius }: GearGeometry): number => baseRadius * rollAt(baseRadius, tipRadius);
