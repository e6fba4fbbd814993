/*
 * Derives the sizes that a primitive starts with, and names them for the user. One base radius
 * yields a full set for whichever shape is chosen; on a planar face that base can be measured from
 * the face, so the proposal suits it.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { boxAround, boxSize } from "#foundation/geometry/box3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { edgePoints } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { PrimitiveShape, PrimitiveSize } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { frameFromNormal, planeCoordinates } from "#foundation/model/references/plane-frame.ts";

/** All of them, whatever the shape: the radius is the measure when the shape changes. */
export type PrimitiveSizes = Readonly<Record<PrimitiveSize, number>>;

/**
 * Gives a box of 20 mm, and stands in wherever a face cannot be measured.
 */
export const DEFAULT_PRIMITIVE_RADIUS = 10;

/** Between these every shape can be built, down to the tube of a torus. */
const BASE_RANGE = [4 * MIN_FEATURE_SIZE, 50_000] as const;

export function defaultPrimitiveSizes(shape: PrimitiveShape, base: number): PrimitiveSizes {
  // Clamped before the other sizes are derived, so they stay in proportion. A base of 10 gives a
  // box of 20, a cone with a top radius of 5 and a torus with a tube of 2.5.
  const radius = round3(clamp(base, ...BASE_RANGE));
  const across = 2 * radius;
  return { width: across, depth: across, height: across, radius, radius2: round3(radius / (shape === "cone" ? 2 : 4)) };
}

export function primitiveSizeLabel(shape: PrimitiveShape, size: PrimitiveSize): string {
  // Handled before the table below, which has no entry for radius2.
  if (size === "radius2") return shape === "cone" ? "Top radius" : "Tube radius";
  if (size === "radius" && shape === "cone") return "Base radius";
  if (size === "radius" && shape === "torus") return "Ring radius";
  return { width: "Width", depth: "Depth", height: "Height", radius: "Radius" }[size];
}

/** A quarter of the face's narrower side: a shape of this radius leaves room around it. */
export function faceQuarterSize(evaluation: EvaluationResult, { bodyId, key }: FaceRef): number {
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key, "withoutCounter");
  // Covers a missing body, a missing face and a face without a normal to lay a frame on.
  if (!face?.normal) return DEFAULT_PRIMITIVE_RADIUS;
  const frame = frameFromNormal(face.normal, face.centroid);
  const points = face.edgeIndices
    .flatMap((index) => body?.edges[index] ?? [])
    .flatMap(({ segments }) => edgePoints(segments));
  // Measured in the face's own plane, so a slanted face is not foreshortened. A face of 40 by 20
  // gives 20 / 4 = 5.
  const flat = points.map((point) => planeCoordinates(frame, point));
  const [width, depth] = boxSize(boxAround(flat.map(({ u, v }) => [u, v, 0])));
  const quarter = Math.min(width, depth) / 4;
  return quarter > 0 && Number.isFinite(quarter) ? quarter : DEFAULT_PRIMITIVE_RADIUS;
}
