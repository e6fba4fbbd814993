/*
 * Reduces a result body to the fields that the print analysis works with. Faces and edges are
 * rebuilt one by one, so that whatever else they carry stays behind, while the mesh is handed over
 * as it is.
 */
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

/** What the analysis reads of a body; all of it is copied to the worker. */
export interface PrintBodyInput extends Pick<ResultBody, "id" | "name" | "valid" | "volume" | "min" | "max" | "mesh"> {
  readonly faces: readonly PrintFace[];
  readonly edges: readonly Pick<ResultEdge, "curve" | "radius" | "length">[];
}

export type PrintFace = Pick<
  ResultFace,
  "key" | "surface" | "area" | "triangleStart" | "triangleCount" | "edgeIndices"
>;

/**
 * Both lists must keep their order and length: `edgeIndices` points into `edges`, and the mesh's
 * `triangleFaces` into `faces`.
 */
export const toPrintBodyInput = (body: ResultBody): PrintBodyInput => ({
  id: body.id,
  name: body.name,
  valid: body.valid,
  volume: body.volume,
  min: body.min,
  max: body.max,
  mesh: body.mesh,
  faces: body.faces.map(({ key, surface, area, triangleStart, triangleCount, edgeIndices }) => ({
    key,
    surface,
    area,
    triangleStart,
    triangleCount,
    edgeIndices,
  })),
  edges: body.edges.map(({ curve, radius, length }) => ({ curve, radius, length })),
});
