import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { withArena } from "../library/arena.ts";
import { pointToShapeDistance } from "../library/shape-distance.ts";
import type { BodyRecord } from "../model/evaluation-state.ts";
import type { KernelContext, ResolvedFace, Warn } from "../model/kernel-context.ts";
import { adjacentFaceIndices } from "../topology/adjacent-faces.ts";

import { facesMeantBy } from "./faces-by-key.ts";
import { acceptResolution, findReference, type ReferenceSearch } from "./find-reference.ts";
import { hasFaceMoved, keyAfterRebinding, rebindFaceByGeometry } from "./rebind-by-geometry.ts";

/** Finds the face that a step refers to on the body as it is now. */
export function resolveFace(
  { oc, topologyOf, diagonalOf, noteMoved }: Pick<KernelContext, "oc" | "topologyOf" | "diagonalOf" | "noteMoved">,
  body: BodyRecord,
  recorded: FaceRef,
  warn: Warn,
): ResolvedFace {
  const { key, signature } = recorded;
  const { shape, faces } = body;
  const topology = topologyOf(shape);
  const diagonal = diagonalOf(shape);
  const search: ReferenceSearch = {
    kind: "face",
    key,
    candidates: facesMeantBy(faces, key),
    keyOf: (index) => faces[index]?.key,
    distanceOf(index) {
      const face = topology.faces[index];
      return face ? withArena(() => pointToShapeDistance(oc, signature.centroid, face)) : Infinity;
    },
    diagonal,
    rebind: () => rebindFaceByGeometry(signature, faces, diagonal),
  };
  const index = acceptResolution(findReference(search), search, body, warn);
  const face = topology.faces[index];
  const geom = faces[index];
  if (!face || !geom) throw new Error(`Body "${body.name}" has no face ${index}`);
  const hasKey = search.candidates.includes(index);
  if (!hasKey || hasFaceMoved(geom, signature, diagonal)) {
    const { surface, normal, centroid, area } = geom;
    const present = { surface, normal, centroid, area, adjacentFaces: adjacentFaceIndices(topology, index).length };
    const presentKey = hasKey ? key : keyAfterRebinding(key, geom.key);
    noteMoved({ recorded, now: { ...recorded, key: presentKey, signature: present } });
  }
  return { face, geom, topology, index };
}
