import { isClosedMesh } from "./is-closed-mesh.ts";
import { weldMesh, type WeldedMesh } from "./weld-mesh.ts";

/**
 * Triangles that share their corners. Those of a closed mesh are equal already, and others that lie as near belong to
 * another surface; an imported one may have its corners a hair apart.
 */
export const joinCorners = (mesh: Parameters<typeof isClosedMesh>[0]): WeldedMesh =>
  isClosedMesh(mesh) ? weldMesh(mesh, 0) : weldMesh(mesh);
