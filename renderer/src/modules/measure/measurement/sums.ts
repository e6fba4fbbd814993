/*
 * Adds up a mixed selection. The items are split into edges, faces and solids, and a group yields
 * totals only from two items up, so a lone edge beside two faces gives just an area. The values
 * come out in a fixed order: length, area, volume, mass.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";

import { solidMass, volumeOf } from "./amounts.ts";
import { isSolidItem, type MeasuredItem } from "./measured-item.ts";
import type { MeasurementValue } from "./measurement.ts";
import { approxIf, areaValue, lengthValue, massValue, volumeValue } from "./values.ts";

/** The totals of each sort of which there are at least two. */
export function sumValues(items: readonly MeasuredItem[]): readonly MeasurementValue[] {
  const edges = items.filter((item) => item.kind === "edge");
  const faces = items.filter((item) => item.kind === "face");
  const solids = items.filter(isSolidItem);
  const values: MeasurementValue[] = [];
  if (edges.length > 1) {
    const length = sumOf(edges, ({ edge }) => edge.length);
    values.push(lengthValue(`Total length (${edges.length} edges)`, length));
  }
  if (faces.length > 1) {
    const area = sumOf(faces, ({ face }) => face.area);
    values.push(areaValue(`Total area (${faces.length} faces)`, area));
  }
  if (solids.length > 1) {
    // Each solid is weighed with its own materialId before adding, because the summed volume could
    // not give the mass once materials differ.
    const mass = sumOf(solids, (solid) => solidMass(volumeOf(solid), solid.materialId).value);
    const totals = [volumeValue("Total volume", sumOf(solids, volumeOf)), massValue("Total mass (solid)", mass)];
    // A single mesh makes both totals approximate, and measureAsCheck then proposes no check for
    // them.
    const hasMesh = solids.some(({ kind }) => kind === "mesh");
    values.push(...approxIf(hasMesh, totals));
  }
  return values;
}
