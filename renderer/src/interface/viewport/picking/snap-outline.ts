/*
 * Turns an edge or a face of a body into SVG path text. `edgesOf` finds the edges, and
 * `snapOutline` projects their segments one by one under a common limit.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { SnapRef } from "#view/snapping/snap-target.ts";

/** More would slow the drag down, and show no more. */
const MAX_SEGMENTS = 4000;

/**
 * A missing body, an unknown key or an index without an edge gives no edges rather than an error.
 */
function edgesOf(body: ResultBody | undefined, ref: SnapRef): readonly ResultEdge[] {
  if (!body) return [];
  if ("edgeKey" in ref) return body.edges.filter(({ key }) => key === ref.edgeKey);
  const face = body.faces.find(({ key }) => key === ref.faceKey);
  return face?.edgeIndices.flatMap((index) => body.edges[index] ?? []) ?? [];
}

/** The SVG path along an edge, or around a face. */
export function snapOutline(
  bodies: readonly ResultBody[],
  ref: SnapRef,
  project: (point: Vec3) => Vec2 | null,
): string {
  const parts: string[] = [];
  // Counted over all edges together, not for each one.
  let left = MAX_SEGMENTS;
  const body = bodies.find(({ id }) => id === ref.bodyId);
  for (const { segments } of edgesOf(body, ref)) {
    // Six numbers make a segment: x, y, z of one end, then of the other.
    for (let at = 0; at < segments.length && left > 0; at += 6) {
      left -= 1;
      const [ax = 0, ay = 0, az = 0, bx = 0, by = 0, bz = 0] = segments.subarray(at, at + 6);
      const [from, to] = [project([ax, ay, az]), project([bx, by, bz])];
      // A segment with an end that can't be projected is left out whole.
      if (from && to) parts.push(`M${written(from)}L${written(to)}`);
    }
  }
  return parts.join("");
}

const written = ([x, y]: Vec2): string => `${x.toFixed(1)} ${y.toFixed(1)}`;
