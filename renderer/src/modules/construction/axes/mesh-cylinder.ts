/*
 * Axis mode for round holes and shafts in imported meshes, measured from a single clicked
 * triangle.
 */
import { crosshairLines } from "#store/tools/crosshair-lines.ts";

import { meshCylinderDatum } from "../mesh-datums/mesh-datums.ts";
import { pickMeshTriangle } from "../mesh-datums/mesh-picks.ts";

import type { AxisMode } from "./draft.ts";

export const meshCylinderAxis: AxisMode = {
  label: "Mesh cylinder axis",
  alsoPicks: "meshes",
  prompt: ({ meshCylinder }) =>
    meshCylinder
      ? "The axis of the faceted cylinder. Click another hole or shaft of a mesh to change it."
      : "Click a round hole or shaft of an imported mesh (a full faceted cylinder).",
  accept(pick) {
    const hit = pickMeshTriangle(pick);
    // Stays empty if no triangle was hit or if the hit one isn't on a full faceted cylinder.
    const meshCylinder = hit && meshCylinderDatum(hit.mesh, hit.triangle);
    return meshCylinder && { meshCylinder };
  },
  // The measured datum already has the form of a definition and needs no wrapping, unlike the
  // inputs of the other modes.
  definition: ({ meshCylinder }) => meshCylinder,
  guides: ({ meshCylinder: axis }) => ({ lines: axis ? crosshairLines(axis.point, axis.size, [axis.dir]) : [] }),
};
