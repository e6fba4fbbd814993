/*
 * Words a short label for a face or an edge in the chosen unit. A missing face or edge still gets
 * a label, just the bare word, so callers needn't check first.
 */
import { formatArea, formatLength, formatUnitNumber, type DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

const SURFACE_WORDS: Readonly<Record<ResultFace["surface"], string>> = {
  plane: "Planar",
  cylinder: "Cylindrical",
  cone: "Conical",
  sphere: "Spherical",
  torus: "Toroidal",
  other: "Curved",
};

export const faceReadout = (face: ResultFace | undefined, units: DisplayUnit): string =>
  face ? `Face · ${SURFACE_WORDS[face.surface]}, ${formatArea(face.area, units)}` : "Face";

/** Millimetres need no unit behind a Ø or an R. */
const size = (mm: number, units: DisplayUnit): string =>
  units === "mm" ? formatUnitNumber(mm, units, 0) : formatLength(mm, units);

export function edgeReadout(edge: ResultEdge | undefined, units: DisplayUnit): string {
  if (!edge) return "Edge";
  const { curve, radius, length } = edge;
  // A circle without a radius falls through to "Curve" with its length.
  if (curve === "circle" && radius !== null) {
    // Whole circles are told by diameter and arcs by radius, so a radius of 5 is passed on as 10
    // for the one and as 5 for the other.
    return isWholeCircleEdge(edge) ? `Edge · Circle Ø${size(2 * radius, units)}` : `Edge · Arc R${size(radius, units)}`;
  }
  const word = curve === "line" ? "Line" : curve === "ellipse" ? "Ellipse" : "Curve";
  return `Edge · ${word} ${formatLength(length, units)}`;
}
