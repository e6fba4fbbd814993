import { mat4Multiply, type Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { extensionRegistry } from "./extension-registry.ts";

/** Shows bodies elsewhere than the document has them, as a pose or an exploded view does. */
export interface SceneTransformSource {
  readonly id: string;
  /** A later source moves what an earlier one has placed. */
  readonly order: number;
  /** The very same map until a place changes; null when all bodies stay. */
  transforms(): BodyTransforms | null;
  subscribe?(onChange: () => void): () => void;
}

const sources = extensionRegistry<SceneTransformSource>("Scene transform source");

export const registerSceneTransformSource = sources.register;
export const subscribeBodyTransforms = sources.subscribe;

const joined = rememberLast(joinTransforms);

/** By body id; the matrices stay the same objects until a source changes. */
export const currentBodyTransforms = (): BodyTransforms | null =>
  joined(...sources.all().map((source) => source.transforms()));

function joinTransforms(...maps: readonly (BodyTransforms | null)[]): BodyTransforms | null {
  const all = new Map<string, Matrix4>();
  for (const map of maps) {
    for (const [bodyId, matrix] of map ?? []) {
      const before = all.get(bodyId);
      all.set(bodyId, before ? joinedMatrix(matrix, before) : matrix);
    }
  }
  return all.size === 0 ? null : all;
}

const products = new WeakMap<Matrix4, { readonly before: Matrix4; readonly product: Matrix4 }>();

/** The very same matrix while neither of the two changes: most bodies rest while others move. */
function joinedMatrix(matrix: Matrix4, before: Matrix4): Matrix4 {
  let known = products.get(matrix);
  if (known?.before !== before) {
    known = { before, product: mat4Multiply(matrix, before) };
    products.set(matrix, known);
  }
  return known.product;
}
