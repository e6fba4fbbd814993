import { mat4Multiply, transformPoint4, type Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boundsOfPoints } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { boxCorners, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";

import type { BodyTransforms, SceneContent } from "../scene-inputs.ts";

/** A body in its place. */
export interface ShownBody {
  readonly body: ResultBody;
  /** Whose mesh is drawn: copies of a body borrow that of their source. */
  readonly source: ResultBody;
  readonly model: Matrix4 | undefined;
  /** The box in the world. */
  readonly bounds: Bounds;
}

export function shownBodies(
  bodies: SceneContent["bodies"],
  hiddenBodyIds: SceneContent["hiddenBodyIds"],
  isolatedBodyIds: SceneContent["isolatedBodyIds"],
  transforms: BodyTransforms | null,
): readonly ShownBody[] {
  const hidden = new Set(hiddenBodyIds);
  const isolated = isolatedBodyIds && new Set(isolatedBodyIds);
  const byId = new Map(bodies.map((body) => [body.id, body]));
  return bodies
    .filter(({ id }) => !hidden.has(id) && isolated?.has(id) !== false)
    .map((body) => {
      const transform = transforms?.get(body.id);
      const source = sourceOfCopy(body, byId);
      return {
        body,
        source: source ?? body,
        model: source ? copyMatrix(body, transform) : transform,
        bounds: transform ? transformBounds(transform, body) : body,
      };
    });
}

/** Those whose own meshes are drawn. */
export function bodiesWithDrawnMesh(bodies: readonly ResultBody[]): readonly ResultBody[] {
  const byId = new Map(bodies.map((body) => [body.id, body]));
  return bodies.filter((body) => !sourceOfCopy(body, byId));
}

/** The box around a moved box. */
export const transformBounds = (matrix: Matrix4, box: Bounds): Bounds =>
  boundsOfPoints(
    boxCorners(box).map((corner): Vec3 => {
      const { x, y, z } = transformPoint4(matrix, corner);
      return [x, y, z];
    }),
  ) ?? box;

/** Null for a body that has to be drawn with its own mesh. */
function sourceOfCopy(body: ResultBody, byId: ReadonlyMap<string, ResultBody>): ResultBody | null {
  const { instance } = body;
  if (!instance || instance.placement.length !== 16 || body.faceStyles) return null;
  const source = byId.get(instance.sourceBodyId);
  return source && source !== body && !source.instance && hasSameMesh(source, body) ? source : null;
}

/** Later steps may have changed one of the two. */
const hasSameMesh = (a: ResultBody, b: ResultBody): boolean =>
  a.faces.length === b.faces.length &&
  a.edges.length === b.edges.length &&
  a.mesh.indices.length === b.mesh.indices.length &&
  a.faces.every(({ triangleCount }, index) => triangleCount === b.faces[index]?.triangleCount);

interface CopyMatrix {
  readonly transform: Matrix4 | undefined;
  readonly matrix: Matrix4;
}

/** The renderer recognises what it drew before by the very matrix. */
const copyMatrices = new WeakMap<object, CopyMatrix>();

function copyMatrix({ instance }: ResultBody, transform: Matrix4 | undefined): Matrix4 | undefined {
  if (!instance) return transform;
  const { placement } = instance;
  const known = copyMatrices.get(placement);
  if (known && known.transform === transform) return known.matrix;
  const matrix = transform ? mat4Multiply(transform, placement) : Float32Array.from(placement);
  copyMatrices.set(placement, { transform, matrix });
  return matrix;
}
