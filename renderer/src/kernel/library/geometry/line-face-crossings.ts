import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Oc, TopoDS_Shape } from "../oc.ts";
import { compoundOf, facesOf, listOfShapes, straightEdge } from "../shapes.ts";

import { libraryBoxOf } from "./boxes.ts";
import { cornersOf } from "./edge-geometry.ts";

/** How near, in millimetres, a face's box has to come to the line for the face to be asked. */
const BOX_MARGIN = 0.001;
const SAME_CROSSING = 1e-9;

/** Where the straight line crosses the faces of the shape, from 0 at its start to 1 at its end, in ascending order. */
export function lineFaceCrossings(oc: Oc, shape: TopoDS_Shape, start: Vec3, end: Vec3): readonly number[] {
  const way = vecSub(end, start);
  const squaredLength = vecDot(way, way);
  if (squaredLength === 0) return [];
  const line = straightEdge(oc, start, end);
  const lineBox = libraryBoxOf(oc, line);
  lineBox.Enlarge(BOX_MARGIN);
  const faces = facesOf(oc, shape).filter((face) => !lineBox.IsOut(libraryBoxOf(oc, face)));
  if (faces.length === 0) return [];

  const section = new oc.BRepAlgoAPI_Section();
  // As one argument: of several, the section would also hold the edges that they share with each other.
  section.SetArguments(listOfShapes(oc, [compoundOf(oc, faces)]));
  section.SetTools(listOfShapes(oc, [line]));
  section.Build(new oc.Message_ProgressRange());
  const crossings = cornersOf(oc, section.Shape()).map((point) => vecDot(vecSub(point, start), way) / squaredLength);
  const distinct: number[] = [];
  for (const crossing of crossings.toSorted((a, b) => a - b)) {
    if (crossing - (distinct.at(-1) ?? -Infinity) > SAME_CROSSING) distinct.push(crossing);
  }
  return distinct;
}

/** The parts of the line between one crossing and the next, beginning with the first: inside a solid for a line from outside. */
export function crossingSegments(
  oc: Oc,
  shape: TopoDS_Shape,
  start: Vec3,
  end: Vec3,
): readonly (readonly [from: number, to: number])[] {
  const crossings = lineFaceCrossings(oc, shape, start, end);
  return Array.from({ length: crossings.length >> 1 }, (_, pair) => [
    crossings[2 * pair] ?? 0,
    crossings[2 * pair + 1] ?? 0,
  ]);
}
