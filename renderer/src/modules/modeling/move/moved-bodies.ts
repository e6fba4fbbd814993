import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { composePlacements, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodyReplacement } from "#view/handles/tool-view.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { movementSteps, movingBodyIds, type MoveTool } from "./state.ts";

const matrixOf = ({ m, t }: RigidTransform): Matrix4 => {
  const [xx, xy, xz, yx, yy, yz, zx, zy, zz] = m;
  return Float32Array.of(xx, yx, zx, 0, xy, yy, zy, 0, xz, yz, zz, 0, t[0], t[1], t[2], 1);
};

const copies = new WeakMap<ResultBody, ResultBody>();

/** Shares everything with the body, so that it costs nothing; it stands there too until it is moved. */
function copyOf(body: ResultBody): ResultBody {
  const known = copies.get(body);
  if (known) return known;
  const copy = { ...body, id: copyId(body.id) };
  copies.set(body, copy);
  return copy;
}

const copyId = (bodyId: string): string => `${bodyId}::copy`;

const knownTransforms = new WeakMap<
  MoveTool["delta"],
  { readonly tool: MoveTool; readonly transforms: BodyTransforms }
>();

/** Where the tool puts bodies. The very same matrices are given until it moves on: the renderer goes by that. */
export function movedBodyTransforms(tool: MoveTool): BodyTransforms {
  const known = knownTransforms.get(tool.delta);
  const fields = ["rotation", "pivot", "axes", "copy", "bodyId", "bodyIds"] as const;
  if (known && fields.every((field) => known.tool[field] === tool[field])) return known.transforms;
  const matrix = matrixOf(composePlacements(movementSteps(tool)));
  const transforms = new Map(movingBodyIds(tool).map((id) => [tool.copy ? copyId(id) : id, matrix]));
  knownTransforms.set(tool.delta, { tool, transforms });
  return transforms;
}

/** The copies that the tool makes, or outlines of the bodies where they stood. */
export function bodiesWhileMoving(tool: MoveTool, shown: readonly ResultBody[]): BodyReplacement {
  const ids = movingBodyIds(tool);
  const moving = shown.filter(({ id }) => ids.includes(id));
  if (tool.copy) {
    const made = moving.map(copyOf);
    return { bodies: [...shown, ...made], newIds: made.map(({ id }) => id), ghosts: [] };
  }
  return { bodies: shown, newIds: [], ghosts: movementSteps(tool).length > 0 ? moving : [] };
}
