/*
 * Turns selected items into axis-aligned boxes by looking each one up among the bodies, sketches
 * and datums on show. An item that isn't found, or whose kind has no box, is dropped, so the
 * result can be shorter than the list of items and its positions need not match theirs.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { boundsOfCoordinates, faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import { findBody, findEdge, findFace, findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { outlineBounds } from "#foundation/model/evaluation/outline-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { sketchShapes } from "#foundation/model/evaluation/sketch-shapes.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { MESH_BODY_PREFIX } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

/** What is on show. */
export interface ShownItems {
  readonly bodies: readonly ResultBody[];
  readonly sketches: readonly EvaluatedSketch[];
  readonly datums: readonly Pick<Datum, "featureId" | "center" | "size">[];
  /** For steps that are shown by themselves, such as pictures. */
  readonly boundsOfStep?: (featureId: string) => Bounds | null;
}

/** The boxes around the items that are shown and have a place. */
export const itemBounds = (shown: ShownItems, items: readonly SelectionItem[]): readonly Bounds[] =>
  items.flatMap((item) => boundsOf(shown, item) ?? []);

function boundsOf(shown: ShownItems, item: SelectionItem): Bounds | null {
  switch (item.kind) {
    case "body":
      // A body has its own min and max, so it is returned as its box without any measuring.
      return findBody(shown, item.bodyId) ?? null;
    case "mesh":
      // Meshes are found among the bodies, under their id with the prefix in front.
      return findBody(shown, `${MESH_BODY_PREFIX}${item.meshId}`) ?? null;
    case "face": {
      const body = findBody(shown, item.bodyId);
      const face = body && findFace(body, item.faceKey);
      return face ? faceBounds(body.mesh, face) : null;
    }
    case "edge": {
      const body = findBody(shown, item.bodyId);
      const edge = body && findEdge(body, item.edgeKey);
      return edge ? boundsOfCoordinates(edge.segments) : null;
    }
    case "sketchProfile": {
      const sketch = findSketch(shown, item.featureId);
      // Without a region key the whole sketch is meant, open curves included; with one, only the
      // outline of that profile counts.
      if (item.regionKey === undefined) return sketch ? sketchShapes(sketch).bounds : null;
      const profile = sketch?.profiles.find(({ key }) => key === item.regionKey);
      return profile ? outlineBounds(profile) : null;
    }
    case "datum": {
      const datum = shown.datums.find(({ featureId }) => featureId === item.featureId);
      // The size is used as half the cube's edge: a datum at (1, 2, 3) with size 5 reaches from
      // (−4, −3, −2) to (6, 7, 8).
      return datum ? cube(datum.center, datum.size) : null;
    }
    case "feature":
      // Without the optional callback a feature has no box.
      return shown.boundsOfStep?.(item.featureId) ?? null;
    case "sketchCurve":
    case "worldAxis":
      return null;
  }
}

const cube = ([x, y, z]: Vec3, half: number): Bounds => ({
  min: [x - half, y - half, z - half],
  max: [x + half, y + half, z + half],
});
