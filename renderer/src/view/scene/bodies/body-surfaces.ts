/*
 * Builds the lit surfaces of a body and merges those that differ only in their place. A body is
 * split by the styles of its faces, each part gets its colour, opacity and material from the look,
 * and litSurface adds the vertex arrays of the source mesh. joinCopies later compares arrays and
 * material records by identity, so it depends on copies sharing their source's arrays and on
 * surfaceMaterial returning the same record again.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";
import { materialColour, type Material } from "#foundation/model/materials/material.ts";
import { facesByStyle } from "#view/mesh/face-styles.ts";
import { vertexCurvature } from "#view/mesh/vertex-curvature.ts";
import { DEFAULT_MATERIAL, markStatic, type LitBatch, type SurfaceMaterial } from "#view/render/frame.ts";

import { rgbOfHex } from "../hex-colour.ts";

import type { BodyLook } from "./body-look.ts";
import type { Placed } from "./placed-batches.ts";
import type { ShownBody } from "./shown-bodies.ts";

/** How much of a clear material's surface still shows. */
const TRANSMISSION_EFFECT = 0.75;

/** The faces of a body: one batch, or one for each look that its faces have. */
export function bodySurfaces(
  { body, source, model }: ShownBody,
  look: BodyLook,
  alpha: number,
  materialId: string | undefined,
): readonly LitBatch[] {
  const { mesh } = source;
  // Without separate styles the mesh's own index array is used, which copies of one source share;
  // a new array for each body would keep them from being joined.
  const groups = facesByStyle(body) ?? [{ style: null, indices: mesh.indices }];
  return groups.map(({ style, indices }) => {
    // A face's own material goes before that of the body. In other modes there is none, so
    // transmission counts as 0.
    const worn = look.mode === "visualized" ? getMaterial(style?.material ?? materialId) : undefined;
    // With alpha 1 and a transmission of 0.8 this gives 1 - 0.75 * 0.8 = 0.4, so the surface is
    // blended and writes no depth.
    const opacity = alpha * (1 - TRANSMISSION_EFFECT * (worn?.transmission ?? 0));
    return litSurface(source, look, model, {
      indices,
      color: rgbOfHex(materialColour(style?.color ?? body.color, worn)),
      alpha: opacity,
      depthWrite: opacity >= 1,
      material: look.mode === "visualized" ? surfaceMaterial(worn ?? getMaterial("pla")) : undefined,
      emissive: worn?.emissive === undefined ? undefined : rgbOfHex(worn.emissive),
    });
  });
}

/** Shows nothing, and hides what lies behind it. */
export const bodyMask = ({ source, model }: ShownBody, look: BodyLook): LitBatch =>
  litSurface(source, look, model, { indices: source.mesh.indices, color: [0, 0, 0], alpha: 0, depthWrite: true });

type SurfaceLook = Pick<LitBatch, "indices" | "color" | "alpha" | "depthWrite" | "material" | "emissive">;

const litSurface = (
  source: ResultBody,
  { mode }: BodyLook,
  model: Matrix4 | undefined,
  appearance: SurfaceLook,
): LitBatch => ({
  positions: source.mesh.positions,
  normals: source.mesh.normals,
  curvature: mode === "curvature" ? vertexCurvature(source) : undefined,
  shading: mode === "zebra" || mode === "curvature" ? mode : "lit",
  depthTest: true,
  polygonOffset: true,
  model,
  ...appearance,
});

/**
 * Weak keys let a record go together with its material.
 */
const surfaceMaterials = new WeakMap<Material, SurfaceMaterial>();

/** The same record for the same material, by which equal surfaces are recognised. */
function surfaceMaterial(worn: Material | undefined): SurfaceMaterial {
  if (!worn) return DEFAULT_MATERIAL;
  const known = surfaceMaterials.get(worn);
  if (known) return known;
  const { roughness, specular, metallic: metalness, clearcoat, wrap } = worn;
  const material = { roughness, specular, metalness, clearcoat, wrap };
  surfaceMaterials.set(worn, material);
  return material;
}

/** Draws equal copies of a mesh together: much less work than one by one. */
export function joinCopies(surfaces: readonly Placed<LitBatch>[]): readonly Placed<LitBatch>[] {
  const groups = new Map<string, Placed<LitBatch>[]>();
  // Surfaces without a matrix are not joined; they pass through ahead of the copies.
  const singles = surfaces.filter(({ batch }) => !batch.model);
  const serials = new Map<object | undefined, number>();
  const serialOf = (part: object | undefined): number => {
    // A new object gets the next number, starting at 0, and a known one keeps its own. Undefined
    // is numbered like an object.
    const serial = serials.get(part) ?? serials.size;
    serials.set(part, serial);
    return serial;
  };
  for (const surface of surfaces) {
    const { positions, indices, material, color, alpha, depthWrite, model } = surface.batch;
    if (!model) continue;
    // The colour is flattened into the text: serials 0, 1 and 2, red, alpha 1 and depth writing
    // give "0,1,2,1,0,0,1,true".
    const key = [serialOf(positions), serialOf(indices), serialOf(material), color, alpha, depthWrite].join();
    addToList(groups, key, surface);
  }
  const copies = [...groups.values()].flatMap((group) => {
    const [first] = group;
    // A copy that is alone in its group keeps its model matrix and needs no instances.
    if (!first || group.length === 1) return group;
    // Each copy takes 16 floats, so three copies need 48 and the third matrix starts at 32.
    const instances = new Float32Array(16 * group.length);
    for (const [index, { batch }] of group.entries()) if (batch.model) instances.set(batch.model, 16 * index);
    const batch = { ...first.batch, model: undefined, instances: markStatic(instances) };
    // The joined box covers all the copies, so the batch isn't dropped from view while one of them
    // may still show.
    return [{ batch, box: joinBounds(group.map(({ box }) => box)) ?? first.box }];
  });
  return [...singles, ...copies];
}
