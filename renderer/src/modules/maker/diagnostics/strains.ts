/*
 * Estimates how far a snap-fit arm or a living hinge is stretched, and puts the verdict into
 * words. Both entry points look up the material, compute the strain and compare it unrounded with
 * the material's limit. Rounding happens only in the returned fields and the text, so a value just
 * over a limit can't round its way to a pass.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { LivingHingeFeature, SnapFitFeature } from "#foundation/model/feature-kinds/maker/joints.ts";
import { MAKER_MATERIALS, type MakerMaterial } from "#foundation/model/maker/materials.ts";
import { roundTo4 } from "#foundation/model/maker/round-to-4.ts";

const FOLD_DEGREES = 180;

/**
 * An unknown id falls back to the first material, so the callers still get figures.
 */
const materialOf = (id: string): MakerMaterial => MAKER_MATERIALS.find((each) => each.id === id) ?? MAKER_MATERIALS[0];
/** An arm or a hinge without length would have to stretch without end. */
const percent = (strain: number): string => (Number.isFinite(strain) ? `${roundTo(100 * strain, 1)}%` : "∞%");

type Arm = Pick<
  SnapFitFeature,
  "length" | "thickness" | "width" | "undercut" | "insertionAngle" | "retentionAngle" | "material"
>;

/** Of a straight cantilever; forces in newtons, infinite where the hook doesn't slide. */
export function snapFitStrain({ length, thickness, width, undercut, insertionAngle, retentionAngle, material }: Arm) {
  const { label, modulus, snapStrain, friction } = materialOf(material);
  const strain = (1.5 * thickness * undercut) / length ** 2;
  const deflection = (width * thickness ** 2 * modulus * strain) / (6 * length);
  // The hook's ramp is a wedge with friction: with friction 0.5 at 30° the factor is (0.5 + 0.577)
  // / (1 − 0.289) = 1.515. Retention angles from 89.9° don't come here, as past 90° the tangent is
  // negative and would give a finite force.
  const forceThrough = (degrees: number): number => {
    const slope = Math.tan(toRadians(degrees));
    const ease = 1 - friction * slope;
    // With friction 0.5 this is reached at about 63.4°, where the ramp locks; beyond it the
    // quotient would turn negative.
    return ease <= 1e-9 ? Infinity : roundTo4((deflection * (friction + slope)) / ease);
  };
  const ok = strain / snapStrain <= 1;
  return {
    strain: roundTo4(strain),
    permissible: snapStrain,
    utilisation: roundTo4(strain / snapStrain),
    deflectionForce: roundTo4(deflection),
    matingForce: forceThrough(insertionAngle),
    separationForce: retentionAngle >= 89.9 ? Infinity : forceThrough(retentionAngle),
    ok,
    note: ok
      ? `Strain ${percent(strain)} of ${percent(snapStrain)} allowed for ${label}`
      : `Strain ${percent(strain)} exceeds the ${percent(snapStrain)} ${label} allows: make the arm longer or thinner, or the hook shallower`,
  };
}

/** Folded flat. */
export function livingHingeStrain(hinge: Pick<LivingHingeFeature, "hingeThickness" | "hingeLength" | "material">) {
  const material = materialOf(hinge.material);
  // Half the thickness times the fold angle in radians, over the length: 0.45 · π / (2 · 3) =
  // 0.236.
  const strain = (hinge.hingeThickness * FOLD_DEGREES * Math.PI) / 180 / (2 * hinge.hingeLength);
  return {
    strain: roundTo4(strain),
    yieldStrain: material.yieldStrain,
    thicknessRange: material.hingeThickness,
    note: foldNote(material, hinge.hingeThickness, strain),
  };
}

function foldNote({ label, hingeThickness, yieldStrain }: MakerMaterial, thickness: number, strain: number): string {
  // Has to come first: without a range there is nothing to take apart below.
  if (!hingeThickness) return `${label} is not suited for living hinges (breaks after a few folds)`;
  const [min, max] = hingeThickness;
  if (thickness < min - 1e-9 || thickness > max + 1e-9) return `${label} hinges are usually ${min}–${max} mm thick`;
  const folded = `Strain ${percent(strain)} at ${FOLD_DEGREES}°`;
  return strain > yieldStrain
    ? `${folded} is above the ${label} yield (${percent(yieldStrain)}): fine for PP, fatigue for others`
    : `${folded} (${label} yield ${percent(yieldStrain)})`;
}
