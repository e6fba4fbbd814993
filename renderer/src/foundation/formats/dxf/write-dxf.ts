/*
 * Assembles a whole DXF text from drawing entities. The extents come first, since the tables and
 * the flattening tolerance depend on them; then the tables, whose model space handle each entity
 * record needs; then the records and the header. One dialect object is shared throughout and hands
 * out the handles, so the order of these calls decides the numbering.
 */
import { dist2, type Box2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";

import { sampleDrawingCurve } from "../drawings/curve-points.ts";
import type { DrawingEntity } from "../drawings/drawing-entity.ts";
import type { DxfVersion } from "../drawings/drawing-formats.ts";
import { insunitsCodes } from "../drawings/drawing-units.ts";
import { drawingEntityExtentPoints } from "../drawings/extent-points.ts";

import { DxfDialect, group, point, section } from "./dxf-groups.ts";
import { writeEntity } from "./write-entity.ts";
import { writeTables } from "./write-tables.ts";

/** The entities are in the unit already; only the newer version can declare it. */
export function writeDxf(entities: readonly DrawingEntity[], version: DxfVersion, unitCode: number): string {
  const dxf = new DxfDialect(version === "R2000");
  const extents = dxfExtents(entities);
  const [min, max] = [
    [extents[0], extents[1]],
    [extents[2], extents[3]],
  ] as const;
  // Layer "0" comes first even if nothing is on it, and entities without a layer go there. The set
  // keeps each name to one table record.
  const layers = new Set(["0", ...entities.map(({ layer = "0" }) => layer)]);
  const { tables, blocks, objects, modelSpace } = writeTables(dxf, [...layers], extents);
  // A hundred-thousandth of the diagonal, but at least 0.001: a diagonal of 50 gives 0.001, one of
  // 1000 gives 0.01.
  const tolerance = Math.max(0.001, 1e-5 * dist2(min, max));
  const records = entities.map((entity) => writeEntity(dxf, entity, modelSpace, tolerance));
  const isImperial = unitCode === insunitsCodes.in || unitCode === insunitsCodes.ft;
  // Built after the tables and records although it is written before them, so that the handle seed
  // is drawn once they have taken theirs.
  const header = section("HEADER", [
    group(9, "$ACADVER") + group(1, dxf.isModern ? "AC1015" : "AC1009"),
    dxf.modern(group(9, "$HANDSEED"), group(5, dxf.nextHandle())),
    group(9, "$INSBASE") + point(10, [0, 0]),
    group(9, "$EXTMIN") + point(10, min),
    group(9, "$EXTMAX") + point(10, max),
    dxf.modern(group(9, "$INSUNITS"), group(70, unitCode), group(9, "$MEASUREMENT"), group(70, isImperial ? 0 : 1)),
  ]);
  const classes = dxf.modern(section("CLASSES", []));
  return header + classes + tables + blocks + section("ENTITIES", records) + objects + group(0, "EOF");
}

function dxfExtents(entities: readonly DrawingEntity[]): Box2 {
  // The box of an ellipse or spline rests on points sampled along it; other kinds give their
  // extent points directly.
  const points = entities.flatMap((entity) =>
    entity.kind === "ellipse" || entity.kind === "spline"
      ? sampleDrawingCurve(entity, 32)
      : drawingEntityExtentPoints(entity),
  );
  // An empty drawing gets a box of zeros, as there are no points to measure.
  return points.length === 0 ? [0, 0, 0, 0] : controlPointBox([points]);
}
