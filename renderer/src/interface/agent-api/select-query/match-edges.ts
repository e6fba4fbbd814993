/*
 * Finds the edges of the searched bodies that pass the filters given, leaving out seams. An edge
 * is turned away at the first filter it fails; the two filters that edges cannot answer throw, but
 * not before an edge has come that far.
 */
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { isSeam } from "#foundation/model/evaluation/seam.ts";

import { ApiError } from "../errors/api-error.ts";
import { edgeDisplayName } from "../references/readable-names.ts";

import { edgesAround } from "./around-face.ts";
import { isAcross, isAlong } from "./directions.ts";
import { isAtPlace, isCalled, isInRange, isMadeBy } from "./match-filters.ts";
import type { Match } from "./match.ts";
import type { Search } from "./prepare-search.ts";
import type { QueriedModel } from "./queried-model.ts";

export function matchEdges(search: Search, { evaluation }: QueriedModel): readonly Match[] {
  const { bodies, types, adjacentTo, makers, name, facing, along, across, radii, hole, tolerance } = search;
  const bounding = adjacentTo && edgesAround(adjacentTo, evaluation);

  const isMatch = ({ faces }: ResultBody, edge: ResultEdge): boolean => {
    const { curve, length, radius, midpoint, direction, faceIndices } = edge;
    if (types && !types.has(curve)) return false;
    if (bounding && !bounding.has(edge)) return false;
    if (!isInRange(length, search.length) || !isInRange(radius, radii) || !isAtPlace(midpoint, search)) return false;
    // An edge is not asked for a maker of its own: it passes when one of the steps made a face
    // beside it.
    const sides = faceIndices.flatMap((index) => faces[index] ?? []);
    if (makers && !sides.some((face) => isMadeBy(face, makers))) return false;
    if (name !== undefined && !isCalled(edgeDisplayName(edge), name)) return false;
    // Standing after other filters, this refuses only when an edge is left: `type: "ellipse"` on a
    // plate without ellipses gives an empty list.
    if (facing) {
      throw new ApiError("invalidParams", "Edges have no normal", {
        hint: "Use parallelTo / perpendicularTo for edge directions.",
      });
    }
    // The sign is dropped because an edge may run either way along its line. An edge without a
    // direction fails both this and the next filter.
    if (along && !(direction && isAlong(direction, { ...along, signed: false }, tolerance))) return false;
    if (across && !(direction && isAcross(direction, across, tolerance))) return false;
    if (hole !== undefined) {
      throw new ApiError("invalidParams", "`hole` applies to faces", {
        hint: "Query cylinder faces with hole: true, then their edges with adjacentTo.",
      });
    }
    return true;
  };
  return bodies.flatMap((body) =>
    body.edges
      .filter((edge) => !isSeam(body, edge) && isMatch(body, edge))
      .map((edge) => ({ kind: "edge", body, edge, position: edge.midpoint }) as const),
  );
}
