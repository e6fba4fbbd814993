/*
 * Finds the faces of the searched bodies that pass the filters given. Comparisons on stored values
 * come first; the axis, radius and hollowness estimated from mesh and edges are fetched last, and
 * only for filters that need them.
 */
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";

import { faceDisplayName } from "../references/readable-names.ts";

import { facesAround } from "./around-face.ts";
import { isAcross, isAlong } from "./directions.ts";
import { cylinderFaceAxis } from "./face-axis.ts";
import { isAtPlace, isCalled, isInRange, isMadeBy } from "./match-filters.ts";
import type { Match } from "./match.ts";
import type { Search } from "./prepare-search.ts";
import type { QueriedModel } from "./queried-model.ts";

export function matchFaces(search: Search, { evaluation, features }: QueriedModel): readonly Match[] {
  const { bodies, types, adjacentTo, makers, name, facing, along, across, radii, hole, tolerance } = search;
  const neighbours = adjacentTo && facesAround(adjacentTo, evaluation);
  const needsAxis = [along, across, radii, hole].some((filter) => filter !== undefined);

  const isMatch = (body: ResultBody, face: ResultFace): boolean => {
    const { surface, normal, area, centroid } = face;
    if (types && !types.has(surface)) return false;
    if (neighbours && !neighbours.has(face)) return false;
    if (!isInRange(area, search.area) || !isMadeBy(face, makers) || !isAtPlace(centroid, search)) return false;
    if (name !== undefined && !isCalled(faceDisplayName(face, features), name)) return false;
    // Needs a normal of the face itself, so a face whose `normal` is null fails here whatever its
    // axis.
    if (facing && !(normal && isAlong(normal, facing, tolerance))) return false;
    if (!needsAxis) return true;

    const round = cylinderFaceAxis(body, face);
    // A face with a normal answers by it, others by their estimated axis; with neither, both
    // direction filters fail.
    const direction = normal ?? round.axis;
    if (along && !(direction && isAlong(direction, { ...along, signed: false }, tolerance))) return false;
    if (across && !(direction && isAcross(direction, across, tolerance))) return false;
    // Flat faces can have a radius as well, from the circles that bound them, but their `hole` is
    // null and so equals neither true nor false.
    return isInRange(round.radius, radii) && (hole === undefined || round.hole === hole);
  };
  return bodies.flatMap((body) =>
    body.faces
      .filter((face) => isMatch(body, face))
      .map((face) => ({ kind: "face", body, face, position: face.centroid }) as const),
  );
}
