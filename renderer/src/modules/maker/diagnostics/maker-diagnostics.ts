/*
 * Works out what is worth telling about a maker step: derived dimensions and short warnings. The
 * step's kind picks the function, and each works from the step's own numbers, except that threads
 * and screw-ons also need the evaluation. Nothing is changed or stored, so the results can be
 * recomputed at any time.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { formatLength, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { PinHingeFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import type { ScrewOnFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { fewestTeeth, gearGeometry, type GearNumbers } from "#foundation/model/maker/gear-geometry.ts";

import type { MakerStep } from "../maker-step.ts";
import { threadDiagnostics } from "../thread/diagnostics.ts";

import { livingHingeStrain, snapFitStrain } from "./strains.ts";

export type MakerDiagnostics = { readonly note: string } | { readonly notes: readonly string[] };

/** What an engineer would want to know of the step; the other fields depend on its kind. */
export function makerDiagnostics(step: MakerStep, evaluation: EvaluationResult): MakerDiagnostics {
  // There is no default branch, so a new kind of step fails to compile here until it is handled.
  switch (step.kind) {
    case "thread":
      // The fallback covers a step whose thread yields no diagnostics.
      return threadDiagnostics(step, evaluation) ?? { notes: ["Unknown thread size"] };
    case "gear":
      return gearDiagnostics(step);
    case "snapFit":
      return snapFitStrain(step);
    case "livingHinge":
      return livingHingeStrain(step);
    case "pinHinge":
      return pinHingeDiagnostics(step);
    case "screwOn":
      return screwOnDiagnostics(step, evaluation);
    // These kinds still return an empty list, so a caller can read `notes` without a check.
    case "knob":
    case "grommet":
    case "fastener":
    case "partPocket":
      return { notes: [] };
  }
}

/** Only the noise of binary fractions is taken off. */
const diameterOf = (radius: number): number => roundTo(2 * radius, 9);

/**
 * The base diameter is rounded more coarsely because it involves a cosine: a pitch radius of 20 at
 * a 20° pressure angle gives 37.5877…, shown as 37.588, while the pitch diameter stays 40.
 */
export function gearDiagnostics(gear: GearNumbers) {
  const geometry = gearGeometry(gear);
  const { pitchRadius, tipRadius, rootRadius, baseRadius, undercut } = geometry;
  const fewest = fewestTeeth(geometry);
  return {
    pitchDiameter: diameterOf(pitchRadius),
    tipDiameter: diameterOf(tipRadius),
    rootDiameter: diameterOf(rootRadius),
    baseDiameter: round3(2 * baseRadius),
    undercut,
    minTeethNoUndercut: fewest,
    notes: undercut ? [`Undercut: fewer than ${fewest} teeth at this profile shift`] : [],
  };
}

function pinHingeDiagnostics({ knuckleDiameter, pinDiameter, clearance }: PinHingeFeature) {
  // The clearance comes off one side only, as this is a wall and not a diameter: knuckle 6, pin 4
  // and clearance 0.25 leave 1 − 0.25 = 0.75. That brings the wall note but not the clearance
  // note, since both limits are strict. Rounding first keeps binary noise from tipping a wall of
  // exactly 0.8.
  const knuckleWall = round3((knuckleDiameter - pinDiameter) / 2 - clearance);
  const notes = [
    ...(knuckleWall < 0.8 ? ["Knuckle wall under 0.8 mm: two perimeters may not fit"] : []),
    ...(clearance < 0.25 ? ["Clearance under 0.25 mm may fuse on FDM printers"] : []),
  ];
  // The hinge has a single clearance, which is reported for both directions.
  return { radialClearance: clearance, axialClearance: clearance, knuckleWall, notes };
}

export function screwOnDiagnostics(
  { face, target, advance }: ScrewOnFeature,
  evaluation: EvaluationResult,
  unit: DisplayUnit = "mm",
) {
  // Falls back to the id when the evaluation has no such body, so the note can still be written.
  const nameOf = (id: string): string => findBody(evaluation, id)?.name ?? id;
  // Millimetres are printed as stored, without rounding; other units go through formatLength.
  const note = `${nameOf(face.bodyId)} on ${nameOf(target.bodyId)}, ${unit === "mm" ? `${advance} mm` : formatLength(advance, unit)} engaged`;
  return { part: face.bodyId, target: target.bodyId, notes: [note] };
}
