import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { MassProperties } from "#foundation/formats/robots/robot-model.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import {
  addIntegrals,
  meshVolumeIntegrals,
  robotMassProperties,
  scaleIntegrals,
  ZERO_INTEGRALS,
} from "../mass-properties.ts";

/** Null when the bodies weigh nothing. The densities are in g/cm³. */
export function linkMass(
  bodies: readonly ResultBody[],
  originMm: Vec3,
  densityOf: (body: ResultBody) => number,
): MassProperties | null {
  const weighted = bodies.map((body) => {
    const integrals = meshVolumeIntegrals(body.mesh, originMm);
    // The mesh of a round body lies within it, while the kernel knows its volume.
    const share = integrals.volume > 1e-9 && body.volume > 0 ? body.volume / integrals.volume : 1;
    return scaleIntegrals(integrals, share * densityOf(body));
  });
  return robotMassProperties(weighted.reduce(addIntegrals, ZERO_INTEGRALS));
}
