import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../../document/project-document.ts";
import { countAsWritten } from "../../../references/follow-references.ts";
import type { PlaneRef } from "../../../references/plane-refs.ts";
import { bodyIdsOf } from "../listed-items.ts";
import { isSplit, type SplitElement, type SplitFeature } from "../split.ts";

import type { KnownPieces, RankedPieces } from "./known-pieces.ts";

/**
 * An edit of the elements leaves the pieces the sides of those that are still there. New copies of a body have the pieces
 * of the others.
 */
export function withPiecesOfFormer(
  present: FeatureRecord,
  edited: FeatureRecord,
  former: FeatureRecord | undefined,
  moved: readonly object[] | undefined,
  sourceOf: (bodyId: string) => string,
): FeatureRecord {
  if (!isSplit(edited) || !isSplit(former)) return present;
  const bodyIds = bodyIdsOf(edited);
  if (edited.elements === former.elements && sameContent(bodyIds, bodyIdsOf(former))) return present;
  const ranked = moved?.find((reference): reference is RankedPieces => "knownPieces" in reference);
  const { elements, knownPieces } = former.elements ? { ...former, ...ranked } : cutByOne(former);
  if (!knownPieces || !edited.elements) return present;
  const known = withSidesAt(knownPieces, presentPlaces(elements, edited.elements));
  const knownOf = (id: string) =>
    known[id] ?? Object.entries(known).find(([other]) => sourceOf(other) === sourceOf(id))?.[1];
  const pieces = bodyIds.flatMap((id) => {
    const found = knownOf(id);
    return found ? [[id, found] as const] : [];
  });
  const followed = { ...present, knownPieces: Object.fromEntries(pieces) };
  countAsWritten(followed, present);
  return followed;
}

/** A step without elements, as one that has them would have made its pieces: the new one is above a plane, or inside. */
function cutByOne(step: SplitFeature): Pick<SplitFeature, "elements" | "knownPieces"> {
  const { profile, surface, plane } = step;
  const alongFace = surface && ({ kind: "face", face: surface } as const);
  const element: SplitElement = profile ? { kind: "profile", profile } : (alongFace ?? { kind: "plane", plane });
  const sides = element.kind === "plane" ? ["0.0-", "0.0+"] : ["0.0+", "0.0-"];
  const pieces = sides.map((side, rank) => ({ rank, sides: [side], faces: [] }));
  return { elements: [element], knownPieces: Object.fromEntries(bodyIdsOf(step).map((id) => [id, pieces])) };
}

/** Where the former elements are now, by their places: the very same ones first, then those with other values. */
function presentPlaces(
  former: readonly SplitElement[] = [],
  elements: readonly SplitElement[] = [],
): ReadonlyMap<number, number> {
  const places = new Map<number, number>();
  const taken = new Set<number>();
  for (const nameOf of [(element: SplitElement): unknown => element, lastingPart]) {
    const names = elements.map((element) => nameOf(element));
    for (const [place, element] of former.entries()) {
      if (places.has(place)) continue;
      const found = names.findIndex((name, at) => !taken.has(at) && sameContent(name, nameOf(element)));
      if (found < 0) continue;
      places.set(place, found);
      taken.add(found);
    }
  }
  return places;
}

function lastingPart(element: SplitElement): unknown {
  switch (element.kind) {
    case "plane":
      return planeName(element.plane);
    case "image":
      return element.imageId;
    case "profile":
      return element.profile.kind === "sketch" ? element.profile.featureId : element.profile.face.key;
    case "face":
      return element.face.key;
    case "curves":
      return element.featureId;
    case "edges":
      return element.edges[0]?.bodyId;
  }
}

function planeName(plane: PlaneRef): string {
  if (plane.kind === "plane") return plane.plane;
  return plane.kind === "face" ? plane.face.key : plane.featureId;
}

/** With the sides of elements that are at other places of the list now; those of the others are forgotten. */
function withSidesAt(pieces: KnownPieces, places: ReadonlyMap<number, number>): KnownPieces {
  const follow = (side: string): readonly string[] => {
    const end = side.indexOf(".");
    const place = places.get(Number(side.slice(0, end)));
    return place === undefined ? [] : [`${place}${side.slice(end)}`];
  };
  return Object.fromEntries(
    Object.entries(pieces).map(([bodyId, known]) => [
      bodyId,
      known.map((piece) => ({ ...piece, sides: piece.sides.flatMap(follow) })),
    ]),
  );
}
