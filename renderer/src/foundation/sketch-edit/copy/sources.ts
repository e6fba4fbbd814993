/*
 * Turns a list of selected ids into the geometry that mirroring and patterns copy. Ids that repeat
 * or no longer exist drop out, and a point shared by several curves is given once, in the order of
 * first appearance. That order matters, as a linear pattern takes the first point as its base.
 */
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID, type CurveEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { movablePointIds } from "../movable-points.ts";
import { sketchIndex } from "../sketch-index.ts";

import type { CopiedCurve } from "./copy-entity.ts";

interface SelectedGeometry {
  /**
   * Texts are among these, so callers that copy curves leave them out themselves.
   */
  readonly curves: readonly CurveEntity[];
  /** The listed points and those of the listed curves, each once. */
  readonly points: readonly string[];
}

export function selectionCurvesAndPoints(sketch: Sketch, ids: readonly string[]): SelectedGeometry {
  const { entities } = sketchIndex(sketch);
  const listed = [...new Set(ids)].flatMap((id) => entities.get(id) ?? []);
  return { curves: listed.filter(isCurveEntity), points: [...new Set(listed.flatMap(movablePointIds))] };
}

/** What a pattern repeats; of a text only its anchor. */
export interface PatternSources {
  readonly curves: readonly CopiedCurve[];
  readonly pointIds: readonly string[];
}

/**
 * A text's anchor stays among the points although the text goes. The origin is never repeated as a
 * point.
 */
export function patternSources(sketch: Sketch, ids: readonly string[]): PatternSources {
  const { curves, points } = selectionCurvesAndPoints(sketch, ids);
  return {
    curves: curves.filter((curve) => curve.kind !== "text"),
    pointIds: points.filter((id) => id !== ORIGIN_POINT_ID),
  };
}

/** Of the listed ids, those of curves. */
export function curveIdsOnly(sketch: Sketch, ids: readonly string[]): readonly string[] {
  const { entities } = sketchIndex(sketch);
  return ids.filter((id) => isCurveEntity(entities.get(id)));
}
