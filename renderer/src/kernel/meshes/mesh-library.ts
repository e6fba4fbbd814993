import Manifold, { type ManifoldToplevel } from "manifold-3d";

import type { Triangles } from "./face-mesh.ts";
import type { Triangulate } from "./planar-face-mesh.ts";

type Surface = Pick<Triangles, "positions" | "indices">;

/** What the kernel asks of the library for plain triangles. */
export interface MeshLibrary {
  /** Splits outlines in a plane into triangles. */
  readonly triangulate: Triangulate;
  /** The volume that two meshes share; null unless both are closed. */
  readonly commonVolume: (a: Surface, b: Surface) => number | null;
}

/** In a browser the address of the library's file has to be given; Node finds it. */
export async function loadMeshLibrary(address?: string): Promise<MeshLibrary> {
  const manifold = await (address === undefined ? Manifold() : Manifold({ locateFile: () => address }));
  manifold.setup();
  return {
    triangulate: (...input) => manifold.triangulate(...input),
    commonVolume(a, b) {
      const [first, second] = [solidOf(manifold, a), solidOf(manifold, b)];
      const common = first && second && first.intersect(second);
      const volume = common?.volume() ?? null;
      for (const solid of [first, second, common]) solid?.delete();
      return volume;
    },
  };
}

function solidOf(manifold: ManifoldToplevel, { positions, indices }: Surface) {
  const mesh = new manifold.Mesh({ numProp: 3, vertProperties: positions, triVerts: indices });
  // Each face brings its own vertices.
  mesh.merge();
  try {
    return new manifold.Manifold(mesh);
  } catch {
    return null;
  }
}
