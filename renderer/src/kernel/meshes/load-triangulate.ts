import Manifold from "manifold-3d";

import type { Triangulate } from "./planar-face-mesh.ts";

/** In a browser the address of the library's file has to be given; Node finds it. */
export async function loadTriangulate(address?: string): Promise<Triangulate> {
  const manifold = await (address === undefined ? Manifold() : Manifold({ locateFile: () => address }));
  manifold.setup();
  return (...input) => manifold.triangulate(...input);
}
