/*
 * Lays a plane on the flat region of a reference mesh around the clicked triangle. The click is
 * resolved to a triangle and that to a measured facet, which is kept in the draft and serves
 * unchanged as the definition.
 */
import { guideSquare } from "#store/tools/guide-square.ts";

import { meshFacetDatum } from "../mesh-datums/mesh-datums.ts";
import { pickMeshTriangle } from "../mesh-datums/mesh-picks.ts";

import type { PlaneMode } from "./draft.ts";

export const meshFacetPlane: PlaneMode = {
  label: "On mesh facet",
  alsoPicks: "meshes",
  prompt: ({ meshFacet }) =>
    meshFacet
      ? "Plane on the flat region of the mesh. Click another place on a mesh to change it."
      : "Click a flat side of an imported mesh (STL, OBJ, 3MF).",
  accept(pick) {
    const hit = pickMeshTriangle(pick);
    const meshFacet = hit && meshFacetDatum(hit.mesh, hit.triangle);
    return meshFacet && { meshFacet };
  },
  definition: ({ meshFacet }) => meshFacet,
  // The facet carries its own point, normal and size, so the guide needs no evaluation.
  guides: ({ meshFacet: facet }) => ({ planes: facet ? [guideSquare(facet.point, facet.normal, facet.size)] : [] }),
};
