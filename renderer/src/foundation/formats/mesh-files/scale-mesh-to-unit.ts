import { mmToUnit, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

/** The mesh with its numbers in that unit. */
export const scaleMeshToUnit = (mesh: BodyMesh, unit: DisplayUnit): BodyMesh =>
  unit === "mm" ? mesh : { ...mesh, positions: mesh.positions.map((value) => mmToUnit(value, unit)) };
