/*
 * Supplies the volume, surface area and mass behind the measured values. Bodies bring their volume
 * with them, whereas a mesh has its volume summed from triangles once and remembered. Mass is
 * derived from a volume and the density that `weighedAs` settles on.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import type { BodyMesh, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";

import type { SolidItem } from "./measured-item.ts";
import type { MeasurementValue } from "./measurement.ts";
import { massValue } from "./values.ts";

export const DEFAULT_MATERIAL_ID = "pla";

const meshVolumes = new WeakMap<BodyMesh, number>();

export function volumeOf({ kind, body: { volume, mesh } }: SolidItem): number {
  if (kind === "body") return volume;
  // The sign depends on which way the triangles are wound, hence the absolute value. `??` lets a
  // remembered volume of 0 count as known.
  const known = meshVolumes.get(mesh) ?? Math.abs(signedVolume(mesh));
  meshVolumes.set(mesh, known);
  return known;
}

export const surfaceAreaOf = ({ faces }: ResultBody): number => sumOf(faces, ({ area }) => area);

/** What a body is weighed as: its own material, unless the catalogue has no density for that. In g/cm³. */
export function weighedAs(materialId: string | undefined): { readonly name: string; readonly density: number } {
  const { name = "", density } = getMaterial(materialId) ?? {};
  // The second call ends the search only if the default material has a density in the catalogue.
  return density === undefined ? weighedAs(DEFAULT_MATERIAL_ID) : { name, density };
}

export function solidMass(volume: number, materialId: string | undefined): MeasurementValue {
  const { name, density } = weighedAs(materialId);
  // Dividing by 1000 turns mm³ into cm³: 1000 mm³ at 1.24 g/cm³ weighs 1.24 g. Only the first word
  // of the material's name goes into the label.
  return massValue(`Mass (${name.split(" ")[0]}, solid)`, (volume * density) / 1000);
}
