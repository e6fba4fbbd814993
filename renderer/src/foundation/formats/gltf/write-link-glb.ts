import { hexToRgb01 } from "../hex-colour.ts";
import { PRODUCER } from "../producer.ts";
import type { LinkMeshPart } from "../robots/link-mesh.ts";

import { glbContainer } from "./glb-container.ts";
import { GltfBuffer } from "./gltf-buffer.ts";

/**
 * The parts of a robot's link as one mesh. Unlike the files for viewers it keeps Z up and the colours as written, since
 * robot programs take the numbers as they are.
 */
export function writeGlbMeshes(parts: readonly LinkMeshPart[], linkName: string): Uint8Array<ArrayBuffer> {
  const buffer = new GltfBuffer();
  const primitives = parts.map(({ mesh }, material) => ({
    attributes: { POSITION: buffer.positions(mesh.positions), NORMAL: buffer.normals(mesh.normals) },
    indices: buffer.indices(mesh.indices),
    material,
  }));
  const materials = parts.map(({ name, color }) => ({
    name,
    pbrMetallicRoughness: { baseColorFactor: [...hexToRgb01(color), 1], metallicFactor: 0, roughnessFactor: 0.6 },
  }));
  const { accessors, bufferViews, byteLength } = buffer;
  const document = {
    asset: { version: "2.0", generator: PRODUCER },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ name: linkName, mesh: 0 }],
    meshes: [{ name: linkName, primitives }],
    materials,
    accessors,
    bufferViews,
    buffers: [{ byteLength }],
  };
  return glbContainer(document, buffer.parts);
}
