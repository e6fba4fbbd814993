import { vecAdd, vecDot, vecLength, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import type { AxisHandle } from "#view/handles/tool-view.ts";
import type { DragAxis } from "#view/snapping/snap-index.ts";

import type { ShellTool } from "../shell/state.ts";

import { blendValues, filletRadii, flatNeighbours } from "./snap-values.ts";
import type { BlendTool } from "./state.ts";

/** Smaller sizes can't be printed, nor made reliably. */
export const MIN_SIZE_MM = 0.1;
/** So the arrow can be grabbed however small the size is. */
const ARROW_BASE_MM = 8;

const centreOf = ({ min, max }: ResultBody): Vec3 => vecScale(vecAdd(min, max), 0.5);

function sizeArrow(
  handle: string,
  base: Vec3,
  dir: Vec3,
  value: number,
  values: (() => NonNullable<DragAxis["values"]>) | null,
): AxisHandle {
  const arrow = { handle, base, dir, length: ARROW_BASE_MM + Math.max(0, value), dragDir: dir, value };
  if (!values) return arrow;
  return {
    ...arrow,
    snap: () => ({ zero: base, dir, bodies: false, start: false, min: MIN_SIZE_MM, values: values() }),
  };
}

/** An arrow out of the first edge; null while the tool has none. */
export function blendHandle(tool: BlendTool, bodies: readonly ResultBody[]): AxisHandle | null {
  const body = findBody({ bodies }, tool.bodyId);
  const [first] = tool.edges;
  const edge = body && first && findEdge(body, first.key);
  if (!edge) return null;
  // What these sizes measure isn't the distance along a face.
  const isPlainSize = tool.sizeMode !== "chord" && tool.continuity !== "g2";
  const values = isPlainSize ? () => blendValues(tool, body) : null;
  return sizeArrow("blend", edge.midpoint, outOfEdge(body, edge), tool.size, values);
}

/** Midway between the faces beside the edge, or else away from the middle of the body. */
function outOfEdge(body: ResultBody, edge: ResultEdge): Vec3 {
  const sides = flatNeighbours(body, edge);
  const between = sides ? vecAdd(sides[0].normal, sides[1].normal) : ([0, 0, 0] as const);
  if (vecLength(between) > 1e-6) return vecNormalize(between);
  const away = vecSub(edge.midpoint, centreOf(body));
  const { direction } = edge;
  const across = direction ? vecSub(away, vecScale(direction, vecDot(away, direction))) : away;
  return vecLength(across) > 1e-6 ? vecNormalize(across) : [0, 0, 1];
}

/** An arrow into the body from its first open face. */
export function shellHandle(tool: ShellTool, bodies: readonly ResultBody[]): AxisHandle | null {
  const body = findBody({ bodies }, tool.bodyId);
  const [first] = tool.faces;
  const face = body && first && findFace(body, first.key);
  if (!face) return null;
  const { normal, centroid } = face;
  const dir = normal ? vecScale(normal, -1) : vecNormalize(vecSub(centreOf(body), centroid));
  return sizeArrow("shell", centroid, dir, tool.thickness, () => filletRadii(body));
}
