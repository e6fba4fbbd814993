/*
 * Turns the matches of a query into plain objects for the client, one shape for each kind of
 * match. Measures are rounded on the way out, and fields that do not apply are left out rather
 * than sent as null. Each match except a component also names the step that made it.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { circleCentre, isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import { edgeDisplayName, faceDisplayName, stepNameOf } from "../references/readable-names.ts";
import { roundDecimals, roundVec } from "../references/rounding.ts";

import { cylinderFaceAxis } from "./face-axis.ts";
import type { Match } from "./match.ts";

/**
 * An area of 314.159265 goes out as 314.159.
 */
const DECIMALS = 3;
const rounded = (value: number): number => roundDecimals(value, DECIMALS);
const roundedVec = (vector: Vec3): Vec3 => roundVec(vector, DECIMALS);

/** A match as the client gets it; `ref` can be used in every write. */
export function describeMatch(match: Match, features: readonly FeatureRecord[]): object {
  const createdBy = (featureId: string) => ({ featureId, name: stepNameOf(features, featureId) });
  switch (match.kind) {
    case "face":
      return {
        ...describeFace(match.body, match.face, faceDisplayName(match.face, features)),
        createdBy: createdBy(creatingFeatureOf(match.face.key)),
      };
    case "edge": {
      const { body, edge } = match;
      // An edge is credited to the maker of its first face. Without a face, the index -1 finds
      // nothing and the maker of the body stands in.
      const side = body.faces[edge.faceIndices[0] ?? -1];
      return {
        ...describeEdge(body, edge),
        createdBy: createdBy(side ? creatingFeatureOf(side.key) : body.createdBy),
      };
    }
    case "body": {
      // `position` comes from the match, while the volume and the box are the body's own.
      const { id: bodyId, name, volume, min, max } = match.body;
      return {
        kind: "body",
        bodyId,
        name,
        center: roundedVec(match.position),
        volume: rounded(volume),
        bbox: { min: roundedVec(min), max: roundedVec(max) },
        createdBy: createdBy(match.body.createdBy),
      };
    }
    case "component": {
      // Bodies and measures were gathered when the match was made; `grounded` appears only if
      // true.
      const { component, bodyIds, volume, position } = match;
      const { id: componentId, name, grounded } = component;
      return {
        kind: "component",
        componentId,
        name,
        ...(grounded === true && { grounded }),
        bodyIds,
        center: roundedVec(position),
        volume: rounded(volume),
      };
    }
  }
}

function describeFace(body: ResultBody, face: ResultFace, name: string): object {
  const { key, surface, normal, centroid, area } = face;
  // Only a face without a normal is asked for an axis. A radius of 0 is left out below, but `hole:
  // false` is sent, as only null means that it does not apply.
  const { axis, radius, hole } = normal ? { axis: null, radius: null, hole: null } : cylinderFaceAxis(body, face);
  return {
    kind: "face",
    ref: { bodyId: body.id, key },
    name,
    type: surface,
    ...(normal && { normal: roundedVec(normal) }),
    ...(axis && { axis: roundedVec(axis) }),
    ...(radius !== null && radius !== 0 && { radius: rounded(radius) }),
    ...(hole !== null && { hole }),
    centroid: roundedVec(centroid),
    area: rounded(area),
  };
}

/**
 * Faces are given by key, so the client can ask for them next; an index without a face shows as
 * "?".
 */
function describeEdge({ id: bodyId, faces }: ResultBody, edge: ResultEdge): object {
  const { key, curve, direction, radius, midpoint, length, faceIndices } = edge;
  // Arcs get no centre, only their radius and midpoint.
  const center = isWholeCircleEdge(edge) ? circleCentre(edge) : null;
  return {
    kind: "edge",
    ref: { bodyId, key },
    name: edgeDisplayName(edge),
    type: curve,
    ...(direction && { direction: roundedVec(direction) }),
    ...(radius !== null && { radius: rounded(radius) }),
    ...(center && { center: roundedVec(center) }),
    midpoint: roundedVec(midpoint),
    length: rounded(length),
    faces: faceIndices.map((index) => faces[index]?.key ?? "?"),
  };
}
