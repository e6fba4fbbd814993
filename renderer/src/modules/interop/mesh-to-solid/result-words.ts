/*
 * Words the figures of a mesh-to-solid preparation as short English phrases. Each function builds
 * a list in which a phrase without anything to tell is false or empty, and `listOf` joins what is
 * left. `describeMeshSolidResult` gives the full sentence and takes in the repair phrases as one
 * of its remarks, while `describeCylinders` lists the diameters.
 */
import { countLabel, countText, formatCount } from "#foundation/basics/text/count-text.ts";

import type { MeshSolidCheck, MeshSolidPreparation, MeshSolidReport } from "./preparation/mesh-solid-preparation.ts";

/**
 * Dropping empty strings as well as false matters: `describeMeshRepair` answers "" for no repair,
 * which would otherwise leave a stray separator.
 */
const listOf = (phrases: readonly (string | false)[], separator = ", "): string =>
  phrases.filter(Boolean).join(separator);

/**
 * `digits` counts significant digits, not decimals, and the trip through Number strips trailing
 * zeros: with 3 digits, 12.345 gives "12.3 mm" and 5 gives "5 mm" rather than "5.00 mm".
 */
export const formatMillimetres = (mm: number, digits: number): string => `${Number(mm.toPrecision(digits))} mm`;

export const trianglesToFaces = ({ triangles, faces }: MeshSolidCheck): string =>
  `${formatCount(triangles)} triangles → ${formatCount(faces)} faces`;

/** Empty when nothing was repaired. */
export function describeMeshRepair(stats: MeshSolidReport["repair"]): string {
  if (!stats) return "";
  const { holesFilled, largestHole, duplicates, fins, debrisParts, debrisTriangles, holesLeft } = stats;
  return listOf([
    holesFilled > 0 && `filled ${countLabel(holesFilled, "hole")} (largest ${largestHole} edges)`,
    duplicates > 0 && `removed ${countLabel(duplicates, "duplicate triangle")}`,
    fins > 0 && `removed ${countLabel(fins, "zero-thickness fin")}`,
    debrisParts > 0 &&
      `dropped ${countLabel(debrisParts, "loose fragment")} (${countLabel(debrisTriangles, "triangle")})`,
    holesLeft > 0 && `${countLabel(holesLeft, "hole")} could not be filled`,
  ]);
}

export function describeMeshSolidResult({ check, report }: Pick<MeshSolidPreparation, "check" | "report">): string {
  const { snap, cylinders } = report;
  const remarks = listOf([
    check.flipped > 0 && `${countText(check.flipped, "flipped triangle")} re-oriented`,
    check.inverted && "inside-out mesh reversed",
    check.degenerate > 0 && `${countText(check.degenerate, "degenerate triangle")} dropped`,
    describeMeshRepair(report.repair),
    snap !== null &&
      snap.moved > 0 &&
      `${formatCount(snap.moved)} vertices snapped onto planes (≤ ${formatMillimetres(snap.maxMove, 2)})`,
  ]);
  const holes = cylinders.filter(({ kind }) => kind === "hole").length;
  const bosses = cylinders.length - holes;
  const exact = listOf(
    [holes > 0 && countText(holes, "round hole"), bosses > 0 && countText(bosses, "round boss", "round bosses")],
    " and ",
  );
  // An empty `exact` or `remarks` stays an empty string through `&&`, so its comma or brackets
  // vanish with it.
  return `${trianglesToFaces(check)}${exact && `, ${exact} made exact`}${remarks && ` (${remarks})`}`;
}

/** "2 round holes (Ø 3 mm, 5 mm), 1 boss (Ø 8 mm)"; empty without any. */
export function describeCylinders(cylinders: MeshSolidReport["cylinders"]): string {
  const part = (wanted: "hole" | "boss", one: string, many: string): string | false => {
    const radii = cylinders.filter(({ kind }) => kind === wanted).map(({ radius }) => radius);
    // Duplicates are removed after rounding: radii 1.5 and 1.5001 both read "3 mm" and show once,
    // though the count still says 2.
    const diameters = new Set(radii.map((radius) => formatMillimetres(2 * radius, 3)));
    return radii.length > 0 && `${countText(radii.length, one, many)} (Ø ${[...diameters].join(", ")})`;
  };
  return listOf([part("hole", "round hole", "round holes"), part("boss", "boss", "bosses")]);
}
