import { roundTo } from "#foundation/basics/math/round-to.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";

import { sketchSolver } from "./sketch-solver.ts";
import { writtenSketch, type WrittenSketch } from "./written-sketch.ts";

/** Where the points of a drawing are once it is solved, with this dimension as well, to a thousandth of a millimetre. */
export async function resizedPlaces(drawn: WrittenSketch, size?: string) {
  const dimensions = { ...drawn.dimensions, ...(size !== undefined && { size }) };
  const { sketch } = await sketchSolver.solve({ sketch: writtenSketch({ ...drawn, dimensions }) });
  const places = Object.keys(drawn.points).map((id) => [
    id,
    pointOf(entityMap(sketch), id)?.map((value) => roundTo(value, 3)),
  ]);
  return Object.fromEntries(places);
}
