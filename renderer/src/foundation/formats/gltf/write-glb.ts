/*
 * Writes bodies as a glTF scene in one binary file, with an optional animation. Each body becomes
 * a node, and its mesh is split into primitives by material. Geometry and keys go into one shared
 * GltfBuffer, while equal materials are shared across bodies. The document is put together only
 * after the meshes and the animation have filled these collections, and glbContainer then joins it
 * with the buffer's parts.
 */
import { srgbToLinear } from "../hex-colour.ts";
import type { BodyWithMaterials, ExportMaterial } from "../mesh-files/export-material.ts";
import { materialGroups, materialKey } from "../mesh-files/material-groups.ts";
import { PRODUCER } from "../producer.ts";

import { glbContainer } from "./glb-container.ts";
import { GltfBuffer } from "./gltf-buffer.ts";
import type { ExportAnimation } from "./node-animation.ts";

const TRIANGLES = 4;

/** A node for each body, in metres and with Y up. Members that are undefined stay out of the file. */
export function writeGlb(
  bodies: readonly BodyWithMaterials[],
  title: string,
  animation?: ExportAnimation,
): Uint8Array<ArrayBuffer> {
  if (bodies.length === 0) throw new Error("Nothing to export: no bodies");
  const buffer = new GltfBuffer();
  const materials: ReturnType<typeof gltfMaterial>[] = [];
  const materialIndices = new Map<string, number>();
  const materialIndex = (material: ExportMaterial): number => {
    const key = materialKey(material);
    // A material with a known key is used again; a new one is pushed, and its position becomes its
    // index.
    const index = materialIndices.get(key) ?? materials.push(gltfMaterial(material)) - 1;
    materialIndices.set(key, index);
    return index;
  };

  const meshes: object[] = [];
  const addMesh = (body: BodyWithMaterials): number => {
    const { positions, normals, indices } = body.mesh;
    const attributes = {
      POSITION: buffer.positions(inMetres(positions)),
      NORMAL: buffer.normals(ofUnitLength(normals)),
    };
    // Primitives of one body share its vertex accessors and differ in indices and material, so
    // splitting by material copies no vertices.
    const primitives = materialGroups(body).map(({ material, triangles }) => ({
      attributes,
      indices: buffer.indices(cornersOf(triangles, indices)),
      material: materialIndex(material),
      mode: TRIANGLES,
    }));
    return meshes.push({ name: body.name, primitives }) - 1;
  };
  // Nodes keep the order of the bodies and none is dropped, not even one without triangles,
  // because gltfAnimation takes a body's position in the list as its node index.
  const nodes = bodies.map((body) => {
    // The node stands at its first key, so a viewer that does not play the animation shows the
    // start pose. A pose that changes nothing is left out; for the rotation x, y and z decide, as
    // they are all zero when there is no turn.
    const rest = animation?.rest.get(body.id);
    return {
      name: body.name,
      // The format knows no empty mesh.
      mesh: body.mesh.indices.length > 0 ? addMesh(body) : undefined,
      translation: rest?.translation.some((value) => value !== 0) ? rest.translation : undefined,
      rotation: rest?.rotation.slice(0, 3).some((value) => value !== 0) ? rest.rotation : undefined,
    };
  });
  // Has to run before byteLength is read below: that is a plain number, and keys added later would
  // not be counted in it. Without channels the member is left out.
  const animations = animation?.channels.length ? [gltfAnimation(animation, bodies, buffer)] : undefined;
  // Read after the nodes are built, since addMesh is what fills the materials.
  const extensions = new Set(materials.flatMap((material) => Object.keys(material.extensions ?? {})));
  const { accessors, bufferViews, byteLength, parts } = buffer;
  const document = {
    asset: { version: "2.0", generator: PRODUCER },
    scene: 0,
    scenes: [{ name: title, nodes: [...nodes.keys()] }],
    nodes,
    meshes,
    materials,
    accessors,
    bufferViews,
    buffers: [{ byteLength }],
    animations,
    extensionsUsed: extensions.size > 0 ? [...extensions].toSorted() : undefined,
  };
  return glbContainer(document, parts);
}

/**
 * Turns Z up into Y up: (x, y, z) becomes (x, z, -y), so (0, 0, 1) turns into (0, 1, 0). This is a
 * rotation and not a mirroring, so triangles keep their winding. The input stays untouched.
 */
function turnedYUp(vectors: Float32Array, scaleOf: (x: number, y: number, z: number) => number): Float32Array {
  const turned = new Float32Array(vectors.length);
  for (let at = 0; at < vectors.length; at += 3) {
    const x = vectors[at] ?? 0;
    const y = vectors[at + 1] ?? 0;
    const z = vectors[at + 2] ?? 0;
    const scale = scaleOf(x, y, z);
    turned[at] = x * scale;
    turned[at + 1] = z * scale;
    turned[at + 2] = -y * scale;
  }
  return turned;
}

const inMetres = (positions: Float32Array): Float32Array => turnedYUp(positions, () => 0.001);

/** The format allows no other; a triangle without area, as scans have them, has no normal at all and points up. */
function ofUnitLength(normals: Float32Array): Float32Array {
  // A normal of length zero gets an infinite scale, and zero times infinity is NaN in all three
  // parts, so the loop below need only look at the first.
  const turned = turnedYUp(normals, (x, y, z) => 1 / Math.sqrt(x * x + y * y + z * z));
  for (let at = 0; at < turned.length; at += 3) if (!Number.isFinite(turned[at])) turned.set([0, 1, 0], at);
  return turned;
}

/**
 * Triangle numbers become corner indices: triangle 2 takes entries 6, 7 and 8. A group as large as
 * the whole mesh gets the index list itself, without a copy.
 */
const cornersOf = (triangles: readonly number[], indices: Uint32Array): Uint32Array =>
  3 * triangles.length === indices.length
    ? indices
    : new Uint32Array(3 * triangles.length).map(
        (_, at) => indices[3 * (triangles[Math.floor(at / 3)] ?? 0) + (at % 3)] ?? 0,
      );

function gltfMaterial(material: ExportMaterial) {
  const { name, color, opacity, metallic, roughness, transmission, ior, clearcoat, emissive } = material;
  // A property that is undefined spreads nothing, so the object names just the extensions this
  // material uses; writeGlb gathers their names from here.
  const extensions = {
    ...(transmission !== undefined && { KHR_materials_transmission: { transmissionFactor: transmission } }),
    ...(ior !== undefined && { KHR_materials_ior: { ior } }),
    ...(clearcoat !== undefined && {
      KHR_materials_clearcoat: { clearcoatFactor: clearcoat, clearcoatRoughnessFactor: 0.05 },
    }),
  };
  // The format takes colour factors as linear light, hence the conversion; opacity is no colour
  // and goes in as it is. Below 1 it also needs the blend mode, without which viewers ignore it.
  return {
    name,
    pbrMetallicRoughness: {
      baseColorFactor: [...srgbToLinear(color), opacity],
      metallicFactor: metallic,
      roughnessFactor: roughness,
    },
    emissiveFactor: emissive === undefined ? undefined : srgbToLinear(emissive),
    alphaMode: opacity < 1 ? "BLEND" : undefined,
    doubleSided: false,
    extensions: Object.keys(extensions).length > 0 ? extensions : undefined,
  };
}

function gltfAnimation(animation: ExportAnimation, bodies: readonly BodyWithMaterials[], buffer: GltfBuffer) {
  const nodes = new Map(bodies.map(({ id }, node) => [id, node]));
  // A channel must point at a node, so a moved body that is not exported stops the export and is
  // named in the message.
  const missing = animation.channels.map(({ bodyId }) => bodyId).filter((bodyId) => !nodes.has(bodyId));
  if (missing.length > 0) throw new Error(`The animation moves ${missing.join(", ")}, which the export leaves out`);
  // One list of times serves every sampler.
  const input = buffer.times(animation.times);
  const moves = animation.channels.flatMap((channel) =>
    (["translation", "rotation"] as const).flatMap((path) => {
      // A path that does not change has no keys and gets no channel. A body that moves and turns
      // yields two entries in moves.
      const keys = channel[path];
      const target = { node: nodes.get(channel.bodyId), path };
      return keys ? [{ target, output: buffer.add(keys, path === "rotation" ? "VEC4" : "VEC3") }] : [];
    }),
  );
  // Samplers and channels are both mapped from moves, so the position of a channel is also the
  // index of its sampler.
  return {
    name: animation.name,
    samplers: moves.map(({ output }) => ({ input, output, interpolation: "LINEAR" })),
    channels: moves.map(({ target }, sampler) => ({ sampler, target })),
  };
}
