/*
 * Finds the diameter of round cylinder faces and tells holes from pins. The radius comes from a
 * face's circular edges. The side the material lies on comes from the face's triangles, whose
 * areas and normals are read from the facets by triangle number. A face drops out when it has no
 * circle that is long enough, or no area.
 */
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { PrintThresholds } from "../settings/print-processes.ts";

import type { Facets } from "./facets.ts";
import type { PrintBodyInput, PrintFace } from "./print-body-input.ts";
import type { RoundFace } from "./print-report.ts";

/** The cylinders that have about half a circle for an edge, or more; fillets have less. */
export function measureHolesAndPins(
  { mesh, faces, edges }: PrintBodyInput,
  facets: Facets,
  { minHoleMm, minPinMm }: PrintThresholds,
): readonly RoundFace[] {
  return faces.flatMap((face): RoundFace | [] => {
    if (face.surface !== "cylinder") return [];
    const circles = face.edgeIndices.flatMap((index) => edges[index] ?? []).filter(({ curve }) => curve === "circle");
    const radius = Math.max(0, ...circles.map((circle) => circle.radius ?? 0));
    // Only circles of the largest radius count. For a radius of 3 mm half a circle is 9.42 mm, and
    // an edge from 9.24 mm on passes, which leaves room for rounding.
    const isRound = circles.some(
      (circle) => (circle.radius ?? 0) > radius - 1e-9 && circle.length >= 0.98 * Math.PI * radius,
    );
    const flux = radius > 0 && isRound ? outwardFlux(mesh, facets, face) : null;
    if (flux === null) return [];
    // A diameter of exactly the limit is not flagged; the 1e-9 keeps rounding from doing so.
    const flagged = 2 * radius < (flux < 0 ? minHoleMm : minPinMm) - 1e-9;
    return { faceKey: face.key, kind: flux < 0 ? "hole" : "pin", diameterMm: 2 * radius, flagged };
  });
}

/** Negative when the normals point towards the face's centre; null without an area. */
function outwardFlux({ positions, indices }: IndexedMesh, { areas, normals }: Facets, face: PrintFace): number | null {
  let flux = 0;
  for (let axis = 0; axis < 3; axis++) {
    let [area, moment, normalSum] = [0, 0, 0];
    for (let at = 3 * face.triangleStart; at < 3 * (face.triangleStart + face.triangleCount); at += 3) {
      let middle = 0;
      for (let corner = 0; corner < 3; corner++) middle += (positions[3 * (indices[at + corner] ?? 0) + axis] ?? 0) / 3;
      const part = areas[at / 3] ?? 0;
      area += part;
      moment += part * middle;
      normalSum += part * (normals[at + axis] ?? 0);
      flux += part * (normals[at + axis] ?? 0) * middle;
    }
    if (area === 0) return null;
    // Measures the positions from the face's mean point instead of the origin. Without this an
    // open half cylinder would change its result, and perhaps its sign, with the place of the
    // body, since its normals don't cancel out.
    flux -= (normalSum * moment) / area;
  }
  return flux;
}
